/*
 * Follows one order and its tour for the driver and sends what he reports about them. Two queries
 * feed driverNextAction, and its result decides what the large button does. Nearly every report
 * goes through one shared runner, which refuses a second step while one is pending, reads order
 * and tour again afterwards, and shows a failure only as long as the order stands at the same
 * place. Proof is the detour: confirm opens the capture, and afterProof reads everything again
 * before it completes the stop. Requests carry the etag of the order or tour as last read, so a
 * step built on old data can be told apart.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery as useCallQuery } from "@connectrpc/connect-query";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback, useState } from "react";
import { useDriverRecovery } from "#app/fleet/drivers";
import {
  invalidateOrderQueries,
  orderQueryKeys,
  scheduleOrderMutationSync,
  stopActivityOf,
  useReportOrderIssue,
} from "#app/orders";
import { orderTransport as transport } from "#app/runtime";
import { isGone } from "#app/runtime/queries";
import { useUnsavedChanges } from "#app/runtime/records";
import { invalidateTourQueries, tourOrderIds } from "#app/tours";
import {
  ArrivalExceptionKind,
  type CashCollectionOutcome,
  DriverUnassignReason,
  OrderCancellationKind,
  OrderIssueType,
  OrderService,
  StopActivity,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { StopFailureReason } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { type Tour, TourService, type TourStop } from "#sdk/gen/orders/v1/tour_pb";
import {
  type DriverExecutionSnapshot,
  driverNextAction,
  isArrivalChecked,
  isReported,
  isSameWaypoint,
  stopRequirements,
  type WaypointReference,
  waypointKey,
} from "../rules/driver-execution";
import { loadDriverExecutionSnapshot } from "./execution-snapshot";
import { reportNoShow } from "./report-no-show";
import { uploadStopAttemptPhotos } from "./upload-stop-attempt-photos";
import { useActionRunner } from "./use-action-runner";

/**
 * The values are also step names and the keys under which `support` looks up what to send.
 */
export type SupportAction = "issue" | "release" | "noShow";
export type StopNotPossibleReport = { reason: StopFailureReason; note: string; photos: File[] };
/** The stop that a report is about. The tour may lead on while it is written. */
export type ReportedStop = { stop: TourStop; waypoint: WaypointReference; activity: StopActivity };
export type CashOutcome = { outcome: CashCollectionOutcome; amountCents: bigint; reason: string };

const orders = createClient(OrderService, transport);
const tours = createClient(TourService, transport);
const meta = { silent: true };
/**
 * "always" reads again on focus and reconnect even if the cached data still counts as fresh.
 */
const fresh = { refetchOnWindowFocus: "always", refetchOnReconnect: "always", meta } as const;

type DriverExecutionOptions = { orderId: string; organizationId: string; userId: string; onBack: () => void };

/**
 * Names the step in a failure, so that its text can be shown next to the control it belongs to.
 */
type StepName = "acknowledge" | "arrived" | "complete" | "takeover" | "cash" | "notPossible" | SupportAction;
/** Nothing once somebody else drives the order. */
type Now = { snapshot: DriverExecutionSnapshot; tour: Tour | undefined } | undefined;

/** Where an order stands, for comparison. */
const placeOf = ({ action, next, tourStep }: ReturnType<typeof driverNextAction>) =>
  [action, next && waypointKey(next), tourStep?.kind].join();

/** A driver's order: what comes next, and everything that he can report about it. */
export function useDriverExecution({ orderId, organizationId, userId, onBack }: DriverExecutionOptions) {
  const queryClient = useQueryClient();
  const reading = useQuery({
    queryKey: orderQueryKeys.driverExecution(organizationId, userId, orderId),
    // The signal cancels the calls when the query is no longer needed.
    queryFn: ({ signal }) => loadDriverExecutionSnapshot(orderId, signal),
    ...fresh,
  });
  // Somebody else drives the order now: what was read of it no longer counts.
  const isLost = isGone(reading.error);
  // After a failed refetch the query still holds its last data, so it has to be dropped here by
  // hand.
  const snapshot = isLost ? undefined : reading.data;
  const order = snapshot?.order;
  // An order without a tour has an empty id, which switches the tour query off.
  const tourId = order?.tourId.trim() ?? "";
  const tourReading = useCallQuery(
    TourService.method.getTour,
    { id: tourId },
    { transport, enabled: tourId !== "", ...fresh },
  );
  const tour = tourReading.data?.tour;
  // A manual refetch ignores `enabled`, so without this check an order without a tour would ask
  // for one with an empty id.
  const readAgain = () => Promise.all([reading.refetch(), tourId ? tourReading.refetch() : undefined]);
  useDriverRecovery(organizationId, userId, readAgain, {
    id: orderId,
    ...(order && { organizationId: order.organizationId, tourId }),
  });
  const step = driverNextAction(snapshot, tour);
  const { next, action } = step;
  // Undefined while nothing is loaded or no stop is left.
  const requirements = snapshot && next ? stopRequirements(snapshot, next) : undefined;

  // Answers the query results themselves. A failed refetch does not throw here; it shows in the
  // `error` of its result, and callers have to look there.
  const refresh = async () => {
    const [latest, latestTour] = await readAgain();
    // Lists and the drawer show the order too.
    scheduleOrderMutationSync({ queryClient, orderId });
    // The order has been read already, so a failure in renewing the lists must not fail the step.
    if (tourId) invalidateTourQueries(queryClient).catch(() => {});
    return { latest, latestTour };
  };
  // Calls the services directly instead of refetching: a failure must throw here, because old
  // cached data would pass for the present state and give a wrong answer on whether a step was
  // done.
  const readNow = async (): Promise<Now> => {
    try {
      const [latest, { tour: latestTour }] = await Promise.all([
        loadDriverExecutionSnapshot(orderId),
        tourId ? tours.getTour({ id: tourId }) : { tour: undefined },
      ]);
      return { snapshot: latest, tour: latestTour };
    } catch (error) {
      // An order that is gone is an answer, not a failure, and each step decides what it means.
      if (isGone(error)) return undefined;
      throw error;
    }
  };
  const { run, isBusy, failure } = useActionRunner<StepName, Now>({
    read: readNow,
    // Works out the place from what was just read, since `step` in this closure still belongs to
    // the render before.
    refresh: async () => {
      const { latest, latestTour } = await refresh();
      return placeOf(driverNextAction(latest.data, latestTour?.data?.tour));
    },
    place: placeOf(step),
  });
  useUnsavedChanges(false, isBusy);
  // The runner keeps a single failure; this gives its text to the group that contains the step and
  // an empty string to the others.
  const failureOf = (...names: StepName[]) => (failure && names.includes(failure.name) ? failure.text : "");
  const report = useReportOrderIssue();
  // Survives leaving the capture, so that opening it again for the same stop goes on with the same
  // reference.
  const [captured, setCaptured] = useState<WaypointReference>();
  const [isCapturing, setCapturing] = useState(false);
  const leaveCapture = useCallback(() => setCapturing(false), []);
  // Names the last report that went through; the next press of the large button clears it.
  const [sent, setSent] = useState<"issue" | "notPossible">();

  // The etag defaults to that of the rendered order. A caller that has just read a newer order
  // must pass its etag along.
  const recordEvent = (waypoint: WaypointReference, kind: WaypointEventKind, etag = order?.etag) =>
    run({
      name: kind === WaypointEventKind.ARRIVED ? "arrived" : "complete",
      what: waypointKey(waypoint),
      send: (requestId) =>
        orders.driverRecordWaypointEvent({
          orderId,
          requestId,
          etag,
          waypoint,
          kind,
          arrivalException: exceptionOf(kind),
        }),
      // If the order is gone, the event counts as not recorded.
      isDone: (now) => now !== undefined && isReported(now.snapshot, waypoint, kind),
    });
  /** A desktop does not know where it is; the dispatcher sees that nobody has checked the place. */
  const exceptionOf = (kind: WaypointEventKind) =>
    kind === WaypointEventKind.ARRIVED && snapshot && isArrivalChecked(snapshot)
      ? ArrivalExceptionKind.POSITION_UNAVAILABLE
      : ArrivalExceptionKind.UNSPECIFIED;

  /** What the large button at the bottom does. */
  const confirm = () => {
    if (!order || isBusy) return;
    // The thanks for an earlier report do not belong to the next step.
    setSent(undefined);
    if (action === "acknowledge") {
      run({
        name: "acknowledge",
        what: orderId,
        send: () => orders.driverAcknowledgeOrder({ id: orderId, etag: order.etag }),
        // Any other next action shows that the acknowledgment has arrived.
        isDone: (now) => now !== undefined && driverNextAction(now.snapshot, now.tour).action !== "acknowledge",
      });
    } else if (action === "arrived" && next) {
      recordEvent(next, WaypointEventKind.ARRIVED);
    } else if (action === "complete" && next && !requirements?.cashRequired) {
      // A required proof opens the capture instead of sending the event; afterProof completes the
      // stop later. With cash still to be recorded, this branch is not reached and the press does
      // nothing.
      if (requirements?.podRequired) {
        if (!isSameWaypoint(captured, next)) setCaptured(next);
        setCapturing(true);
      } else recordEvent(next, WaypointEventKind.COMPLETED);
    }
  };

  /** Completes the stop, unless something else is left to do there. */
  const afterProof = async (waypoint: WaypointReference) => {
    // Uses the results of this reading from here on, because the values of the surrounding render
    // date from before the proof.
    const { latest, latestTour } = await refresh();
    setCaptured(undefined);
    setCapturing(false);
    // Without a reliable reading nothing is completed on its own; the driver can still press the
    // button.
    if (latest.error || latestTour?.error || !latest.data) return;
    const now = driverNextAction(latest.data, latestTour?.data?.tour);
    // The order may meanwhile stand at another stop or want another action first.
    if (now.action !== "complete" || !isSameWaypoint(now.next, waypoint)) return;
    const { cashRequired, podRequired } = stopRequirements(latest.data, waypoint);
    // Passes the etag just read, since handing in the proof may have changed the order.
    if (!cashRequired && !podRequired) await recordEvent(waypoint, WaypointEventKind.COMPLETED, latest.data.order.etag);
  };

  const takeOverTour = async () => {
    if (!tour) return;
    // Taken once before sending, so that the request and the later check speak of the same
    // revision.
    const { id, etag, releasedRevision: revision } = tour;
    const isDone = await run({
      name: "takeover",
      what: [id, revision],
      send: (requestId) => tours.driverAcknowledgeTour({ id, etag, revision, requestId }),
      // A later revision includes this one: for revision 3, a stored 3 or 4 counts as done and a
      // stored 2 does not.
      isDone: (now) => now?.tour !== undefined && now.tour.acknowledgedRevision >= revision,
    });
    // With the tour he has confirmed all its orders.
    if (isDone) invalidateOrderQueries(queryClient, tourOrderIds(tour)).catch(() => {});
  };

  const recordCash = ({ outcome, amountCents, reason }: CashOutcome) => {
    if (!order || !next) return Promise.resolve(false);
    // Falls back to euros if the order states no expected amount.
    const reportedAmount = { amountCents, currency: order.cashCollection?.expectedAmount?.currency ?? "EUR" };
    // The same values identify the change and are sent with it, so a corrected amount is a new
    // change and not a repeat.
    const collected = { waypoint: next, outcome, reportedAmount, reason };
    return run({
      name: "cash",
      what: collected,
      send: (requestId) => orders.driverRecordCashCollection({ orderId, requestId, etag: order.etag, ...collected }),
      // The first try may have arrived with another amount.
      isDone: (now) => {
        const stored = now?.snapshot.order.cashCollection;
        // A missing stored amount counts as zero. If 5000n was stored and the retry says 4500n,
        // the step is not done.
        return stored?.outcome === outcome && (stored.reportedAmount?.amountCents ?? 0n) === amountCents;
      },
    });
  };

  const support = async (kind: SupportAction, typed: string): Promise<boolean> => {
    if (!order) return false;
    const note = typed.trim();
    const { etag } = order;
    // All three entries are built on each call, but only the `send` of the chosen kind runs.
    const steps = {
      release: {
        send: () => orders.driverReleaseOrder({ id: orderId, etag, reason: DriverUnassignReason.OTHER, note }),
        // Also true once the order is gone: then there is no driver id to compare, and the release
        // has had its effect.
        isDone: (now: Now) => now?.snapshot.order.assignment?.driverUserId !== userId,
      },
      noShow: {
        send: () => reportNoShow({ id: orderId, etag, reason: note }),
        // The customer may have cancelled it himself meanwhile.
        isDone: (now: Now) => now?.snapshot.order.cancellation?.kind === OrderCancellationKind.CUSTOMER_NO_SHOW,
      },
      issue: {
        // It finds out itself whether it has arrived.
        send: () =>
          report.mutateAsync({ orderId, waypoint: next, issueType: OrderIssueType.OTHER, note, from: "driver" }),
        // An issue report cannot be recognised in the order here, so a lost answer is never taken
        // for success.
        isDone: () => false,
      },
    };
    const isDone = await run({ name: kind, what: [next, note], ...steps[kind] });
    if (isDone && kind === "issue") setSent("issue");
    // A released order is no longer his, so the page is left.
    if (isDone && kind === "release") onBack();
    return isDone;
  };

  // Unload stands in while no order or next stop is known.
  const activity = order && next ? stopActivityOf(order, next) : StopActivity.UNLOAD;
  const reportNotPossible = async (
    { stop, waypoint, activity: stopActivity }: ReportedStop,
    { reason, note, photos }: StopNotPossibleReport,
  ): Promise<boolean> => {
    // Follows the activity of the reported stop, not `activity` above, which belongs to the stop
    // that is next now.
    const target = { orderId, waypoint, isLoadingStop: stopActivity === StopActivity.LOAD };
    const isDone = await run({
      name: "notPossible",
      what: { waypoint, reason, note, photos },
      async send(requestId) {
        // The report refers to the photos by their ids, so they have to be uploaded first. If one
        // fails, nothing is reported.
        const photoUploadIds = await uploadStopAttemptPhotos(target, photos);
        return tours.driverReportStopNotPossible({ orderId, waypoint, reason, note, photoUploadIds, requestId });
      },
      isDone(now) {
        const attempt = now?.tour?.stops.find(({ stopId }) => stopId === stop.stopId)?.latestAttempt;
        // Only an attempt other than the one known when the report was opened counts. If "a1" was
        // known, finding "a1" again means not done, while "a2" with the same reason means done.
        return attempt !== undefined && attempt.id !== stop.latestAttempt?.id && attempt.reason === reason;
      },
    });
    if (isDone) setSent("notPossible");
    return isDone;
  };

  // Each group of failures belongs to one part of the screen, so a failed support action does not
  // show up at the large button.
  return {
    ...{ snapshot, tour, step, requirements, activity, isBusy, sent, captured },
    failures: {
      step: failureOf("arrived", "complete", "acknowledge", "takeover", "cash"),
      support: failureOf("issue", "release", "noShow"),
      notPossible: failureOf("notPossible"),
    },
    isLost,
    hasFailed: [reading, tourReading].some(({ error }) => error !== null),
    isRefreshing: reading.isFetching || tourReading.isFetching,
    ...{ refresh, confirm, afterProof, takeOverTour, recordCash, support, reportNotPossible },
    isCapturing: isCapturing && !isLost,
    leaveCapture,
  };
}

export type DriverExecution = ReturnType<typeof useDriverExecution>;
