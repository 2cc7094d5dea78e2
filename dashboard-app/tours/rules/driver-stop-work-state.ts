/*
 * Decides what the driver's screen offers for one order, from the tour and the outcomes that are
 * still pending. The checks run from the general to the particular: a tour that is not running, a
 * takeover, the order's own turn, a wait for a decision, and last another stop that comes first.
 * Pending outcomes count as reported, so the driver moves on before the server's tour shows them.
 */
import { StopAttemptResolution } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type Tour, TourStatus, type TourStop, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { decisionNeededStops } from "./tour-decisions";
import { tourTakeoverKind } from "./tour-state";
import {
  effectiveNextTourStop,
  isStopTurn,
  type PendingOutcomes,
  stopOutcomeKey,
  stopTurnForOrder,
} from "./tour-stops";

/** What a driver can do about an order of his tour. */
export type DriverStopWorkState =
  | { kind: "ended" | "waiting" }
  | { kind: "takeover"; changed: boolean }
  | { kind: "work" | "other_stop"; stop: TourStop };

export type DriverStopWorkOptions = PendingOutcomes & { stopId?: string };

const NONE: ReadonlySet<string> = new Set();

export function driverStopWorkState(
  tour: Tour,
  orderId: string,
  {
    stopId,
    pendingFailedStopKeys: failed = NONE,
    pendingCompletedStopKeys: completed = NONE,
  }: DriverStopWorkOptions = {},
): DriverStopWorkState {
  if (tour.status !== TourStatus.DISPATCHED && tour.status !== TourStatus.IN_PROGRESS) return { kind: "ended" };
  const takeover = tourTakeoverKind(tour);
  if (takeover) return { kind: "takeover", changed: takeover === "changed" };

  const next = effectiveNextTourStop(tour, failed, completed);
  // The tour as it stands with the pending outcomes applied; turns are judged against this next
  // stop.
  const ahead = { stops: tour.stops, nextStopId: next?.stopId ?? "" };
  const own = tour.stops.filter((stop) => stop.orderId === orderId);
  const asked = stopId ? own.find((stop) => stop.stopId === stopId) : undefined;
  // A `stopId` that is not among the order's stops gives no candidate, rather than falling back to
  // another stop.
  const candidate = stopId ? asked : stopTurnForOrder(ahead, orderId);
  const isReported = (stop: TourStop) => failed.has(stopOutcomeKey(stop)) || completed.has(stopOutcomeKey(stop));
  if (candidate && !isReported(candidate) && isStopTurn(ahead, candidate.stopId)) {
    return { kind: "work", stop: candidate };
  }

  // A failed stop waits while its report is pending or its latest attempt has no resolution yet; a
  // missing resolution counts as unspecified.
  const isWaiting = (stop: TourStop) =>
    failed.has(stopOutcomeKey(stop)) ||
    (stop.status === TourStopStatus.FAILED &&
      (stop.latestAttempt?.resolution ?? StopAttemptResolution.UNSPECIFIED) === StopAttemptResolution.UNSPECIFIED);
  if (asked ? isWaiting(asked) : own.some(isWaiting)) return { kind: "waiting" };
  if (next) return { kind: "other_stop", stop: next };
  // With no next stop, a failure still open anywhere on the tour means waiting, not the end.
  return { kind: failed.size > 0 || decisionNeededStops(tour).length > 0 ? "waiting" : "ended" };
}
