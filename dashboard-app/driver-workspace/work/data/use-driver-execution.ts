import { createClient } from "@connectrpc/connect";
import { useQuery as useCallQuery } from "@connectrpc/connect-query";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useCallback, useState } from "react";
import { useDriverRecovery } from "#app/fleet/drivers";
import { orderQueryKeys, scheduleOrderMutationSync, stopActivityOf } from "#app/orders";
import { orderTransport as transport } from "#app/runtime";
import { isGone } from "#app/runtime/queries";
import { invalidateTourQueries } from "#app/tours";
import {
  ArrivalExceptionKind,
  type CashCollectionOutcome,
  DriverUnassignReason,
  OrderIssueType,
  OrderService,
  StopActivity,
  WaypointEventKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { StopFailureReason } from "#sdk/gen/orders/v1/stop_attempt_pb";
import { TourService } from "#sdk/gen/orders/v1/tour_pb";
import {
  driverNextAction,
  isArrivalChecked,
  isSameWaypoint,
  stopRequirements,
  type WaypointReference,
  waypointKey,
} from "../rules/driver-execution";
import { loadDriverExecutionSnapshot } from "./execution-snapshot";
import { uploadStopAttemptPhotos } from "./upload-stop-attempt-photos";
import { useActionRunner } from "./use-action-runner";

export type SupportAction = "issue" | "release" | "noShow";
export type StopNotPossibleReport = { reason: StopFailureReason; note: string; photos: File[] };
export type CashOutcome = { outcome: CashCollectionOutcome; amountCents: bigint; reason: string };

const orders = createClient(OrderService, transport);
const tours = createClient(TourService, transport);
const meta = { silent: true };
const fresh = { refetchOnWindowFocus: "always", refetchOnReconnect: "always", meta } as const;

type DriverExecutionOptions = { orderId: string; organizationId: string; userId: string; onBack: () => void };

/** Where an order stands, for comparison. */
const placeOf = ({ action, next, tourStep }: ReturnType<typeof driverNextAction>) =>
  [action, next && waypointKey(next), tourStep?.kind].join();

/** A driver's order: what comes next, and everything that he can report about it. */
export function useDriverExecution({ orderId, organizationId, userId, onBack }: DriverExecutionOptions) {
  const queryClient = useQueryClient();
  const reading = useQuery({
    queryKey: orderQueryKeys.driverExecution(organizationId, userId, orderId),
    queryFn: ({ signal }) => loadDriverExecutionSnapshot(orderId, signal),
    ...fresh,
  });
  // Somebody else drives the order now: what was read of it no longer counts.
  const isLost = isGone(reading.error);
  const snapshot = isLost ? undefined : reading.data;
  const order = snapshot?.order;
  const tourId = order?.tourId.trim() ?? "";
  const tourReading = useCallQuery(
    TourService.method.getTour,
    { id: tourId },
    { transport, enabled: tourId !== "", ...fresh },
  );
  const tour = tourReading.data?.tour;
  const readAgain = () => Promise.all([reading.refetch(), tourId ? tourReading.refetch() : undefined]);
  useDriverRecovery(organizationId, userId, readAgain, {
    id: orderId,
    ...(order && { organizationId: order.organizationId, tourId }),
  });
  const step = driverNextAction(snapshot, tour);
  const { next, action } = step;
  const requirements = snapshot && next ? stopRequirements(snapshot, next) : undefined;

  const refresh = async () => {
    const [latest, latestTour] = await readAgain();
    // Lists and the drawer show the order too.
    scheduleOrderMutationSync({ queryClient, orderId });
    if (tourId) invalidateTourQueries(queryClient).catch(() => {});
    return { latest, latestTour };
  };
  const { run, isBusy, failure } = useActionRunner(refresh, placeOf(step));
  const place = placeOf(step);
  /** Something else comes next, so what was tried has been done. */
  const hasMovedOn = ({ latest, latestTour }: Awaited<ReturnType<typeof refresh>>) =>
    !latest.error &&
    latest.data !== undefined &&
    placeOf(driverNextAction(latest.data, latestTour?.data?.tour)) !== place;
  /** Why one of these actions did not work, as long as the order stands where it stood. */
  const failureOf = (...actions: string[]) =>
    failure?.place === place && actions.includes(failure.key.split(":")[0] ?? "") ? failure.text : "";
  const [captured, setCaptured] = useState<WaypointReference>();
  const [isCapturing, setCapturing] = useState(false);
  const leaveCapture = useCallback(() => setCapturing(false), []);
  const [sent, setSent] = useState<"issue" | "notPossible">();

  const recordEvent = (waypoint: WaypointReference, kind: WaypointEventKind, etag = order?.etag) =>
    run(
      `${kind === WaypointEventKind.ARRIVED ? "arrived" : "complete"}:${waypointKey(waypoint)}`,
      (requestId) =>
        orders.driverRecordWaypointEvent({
          orderId,
          requestId,
          etag,
          waypoint,
          kind,
          arrivalException: exceptionOf(kind),
        }),
      hasMovedOn,
    );
  /** A desktop does not know where it is; the dispatcher sees that nobody has checked the place. */
  const exceptionOf = (kind: WaypointEventKind) =>
    kind === WaypointEventKind.ARRIVED && snapshot && isArrivalChecked(snapshot)
      ? ArrivalExceptionKind.POSITION_UNAVAILABLE
      : ArrivalExceptionKind.UNSPECIFIED;

  /** What the large button at the bottom does. */
  const confirm = () => {
    if (!order || isBusy) return;
    setSent(undefined);
    if (action === "acknowledge") {
      run("acknowledge", () => orders.driverAcknowledgeOrder({ id: orderId, etag: order.etag }), hasMovedOn);
    } else if (action === "arrived" && next) {
      recordEvent(next, WaypointEventKind.ARRIVED);
    } else if (action === "complete" && next && !requirements?.cashRequired) {
      if (requirements?.podRequired) {
        if (!isSameWaypoint(captured, next)) setCaptured(next);
        setCapturing(true);
      } else recordEvent(next, WaypointEventKind.COMPLETED);
    }
  };

  /** Completes the stop, unless something else is left to do there. */
  const afterProof = async (waypoint: WaypointReference) => {
    const { latest, latestTour } = await refresh();
    setCaptured(undefined);
    setCapturing(false);
    if (latest.error || latestTour?.error || !latest.data) return;
    const now = driverNextAction(latest.data, latestTour?.data?.tour);
    if (now.action !== "complete" || !isSameWaypoint(now.next, waypoint)) return;
    const { cashRequired, podRequired } = stopRequirements(latest.data, waypoint);
    if (!cashRequired && !podRequired) await recordEvent(waypoint, WaypointEventKind.COMPLETED, latest.data.order.etag);
  };

  const takeOverTour = () => {
    if (!tour) return;
    const { id, etag, releasedRevision: revision } = tour;
    return run(
      `takeover:${id}:${revision}`,
      (requestId) => tours.driverAcknowledgeTour({ id, etag, revision, requestId }),
      hasMovedOn,
    );
  };

  const recordCash = ({ outcome, amountCents, reason }: CashOutcome) => {
    if (!order || !next) return Promise.resolve(false);
    const reportedAmount = { amountCents, currency: order.cashCollection?.expectedAmount?.currency ?? "EUR" };
    return run(`cash:${waypointKey(next)}:${outcome}:${amountCents}:${reason}`, (requestId) =>
      orders.driverRecordCashCollection({
        orderId,
        requestId,
        etag: order.etag,
        waypoint: next,
        outcome,
        reportedAmount,
        reason,
      }),
    );
  };

  const support = async (kind: SupportAction, typed: string): Promise<boolean> => {
    if (!order) return false;
    const note = typed.trim();
    const { etag } = order;
    const place = next ? waypointKey(next) : "";
    const isDone = await run(`${kind}:${place}:${typed}`, (requestId) => {
      if (kind === "release") {
        return orders.driverReleaseOrder({ id: orderId, etag, reason: DriverUnassignReason.OTHER, note });
      }
      if (kind === "noShow") return orders.driverMarkOrderNoShow({ id: orderId, etag, reason: note });
      return orders.reportOrderIssue({ orderId, requestId, waypoint: next, issueType: OrderIssueType.OTHER, note });
    });
    if (isDone && kind === "issue") setSent("issue");
    if (isDone && kind === "release") onBack();
    return isDone;
  };

  const activity = order && next ? stopActivityOf(order, next) : StopActivity.UNLOAD;
  const reportNotPossible = async ({ reason, note, photos }: StopNotPossibleReport): Promise<boolean> => {
    if (!order || !next) return false;
    const target = { orderId, waypoint: next, isLoadingStop: activity === StopActivity.LOAD };
    const pictures = photos.map(({ name, size, lastModified }) => `${name}/${size}/${lastModified}`).join();
    const isDone = await run(`notPossible:${waypointKey(next)}:${reason}:${note}:${pictures}`, async (requestId) => {
      const photoUploadIds = await uploadStopAttemptPhotos(target, photos);
      return tours.driverReportStopNotPossible({ orderId, waypoint: next, reason, note, photoUploadIds, requestId });
    });
    if (isDone) setSent("notPossible");
    return isDone;
  };

  return {
    ...{ snapshot, tour, step, requirements, activity, isBusy, sent, captured },
    failures: {
      step: failureOf("arrived", "complete", "acknowledge", "takeover", "cash"),
      support: failureOf("issue", "release", "noShow"),
      notPossible: failureOf("notPossible"),
    },
    isLost,
    hasFailed: reading.error !== null,
    isRefreshing: reading.isFetching,
    ...{ refresh, confirm, afterProof, takeOverTour, recordCash, support, reportNotPossible },
    isCapturing: isCapturing && !isLost,
    leaveCapture,
  };
}

export type DriverExecution = ReturnType<typeof useDriverExecution>;
