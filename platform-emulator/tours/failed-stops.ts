/*
 * Takes a stop that could not be served from the driver's report to the dispatcher's decision. The
 * report marks the tour stop as failed and hangs an attempt with a fresh id on it; the photo
 * lookup and the decision both find the attempt by that id. A decision is made on the draft inside
 * changeTour, and the order's own route follows only once the tour is saved. Tour stops and the
 * order's route progress are separate records, so a retry or a return has to touch both.
 */
import { randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, WaypointExecutionSchema, WaypointStatus } from "#sdk/gen/orders/v1/order_pb";
import { StopAttemptResolution, StopFailureReason } from "#sdk/gen/orders/v1/stop_attempt_pb";
import {
  type StopAttempt,
  StopAttemptSchema,
  type Tour,
  TourSchema,
  type TourService,
  type TourStop,
  TourStopSchema,
  TourStopStatus,
} from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { notifyDispatchers } from "../notifications/order-notices";
import { byCaller, changeOrder, findOrder, type Happening } from "../orders/order-changes";
import { findWaypoint, isLoadingStop, routeWaypoints } from "../orders/order-route";
import { stageOfProgress, takeBackArrival } from "../orders/route-progress";
import { callerOf, callerWith } from "../rpc/caller-context";
import { notFound, refusal } from "../rpc/refusal";
import { changeTour, findTour } from "./tour-changes";
import { isReleased, saveTour } from "./tour-progress";
import { arrangeStops, isOnBoard } from "./tour-stops";

const { RECIPIENT_ABSENT, REFUSED, NO_ACCESS, OTHER } = StopFailureReason;
const refused = (reason: RefusalReason, message: string) => refusal(Code.FailedPrecondition, reason, message);

/** Stops that were not possible: what the driver reports, and how the dispatcher lets them go on. */
export function failedStopMethods(backend: Backend): Partial<ServiceImpl<typeof TourService>> {
  const { store, clock, storage } = backend;
  // The attempt itself carries only the number of photos. Their upload ids lie under this key,
  // written by the report and read again by getStopAttemptPhotos, so both must build it the same
  // way.
  const photosKey = (attemptId: string) => `stop-attempt-photos/${attemptId}`;

  return {
    driverReportStopNotPossible: ({ orderId, waypoint, reason, note, photoUploadIds }, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, orderId);
      const held = store.tours.get(order.tourId);
      if (!held) throw refused("STOP_ATTEMPT_REQUIRES_TOUR", "the order is on no tour");
      if (!isReleased(held)) throw refused("TOUR_NOT_ACTIVE", "the tour is not under way");
      // A request without a reason carries the enum's zero value, which is falsy and ends here.
      if (!reason) throw refused("STOP_ATTEMPT_REASON_INVALID", "say what is wrong");
      // These three reasons need a photo, while OTHER needs a note instead. So REFUSED with no
      // upload ids is turned down, and OTHER without a photo passes as long as its note is more
      // than spaces.
      if ([RECIPIENT_ABSENT, REFUSED, NO_ACCESS].includes(reason) && photoUploadIds.length === 0) {
        throw refused("STOP_ATTEMPT_PHOTO_REQUIRED", "add a photo of the place");
      }
      if (reason === OTHER && !note.trim()) throw refused("STOP_ATTEMPT_NOTE_REQUIRED", "say what has happened");

      // Work happens on a copy, so when no stop is found below, the stored tour is still as it
      // was.
      const tour = clone(TourSchema, held);
      const place = findWaypoint(order, waypoint);
      // An order has several stops on a tour, for loading and unloading, so the order id alone is
      // not enough and the waypoint index has to match too.
      const stop = tour.stops.find((entry) => entry.orderId === orderId && entry.waypoint?.index === place?.index);
      if (!stop) throw notFound("stop");
      const id = randomUUID();
      stop.status = TourStopStatus.FAILED;
      // A further report at the same stop replaces the attempt, and with it the id that a decision
      // has to name.
      stop.latestAttempt = create(StopAttemptSchema, {
        ...{ id, reason, note, photoCount: photoUploadIds.length, distanceToStopM: 40 },
        occurredAt: timestampFromDate(clock.now()),
      });
      store.values.set(photosKey(id), photoUploadIds);
      // Who follows the order hears no arrival time any more.
      const saved = saveTour(backend, tour);
      // The exception travels with the order change that puts the driver back on his way, so the
      // order changes once and not twice.
      driveOn(backend, order, [
        { kind: DispatchEventType.EXCEPTION_RAISED, actor: byCaller(caller), reason: note, waypoint: place },
      ]);
      notifyDispatchers(backend, "tour.stop_not_possible", order);
      return { tour: saved };
    },

    getStopAttemptPhotos: ({ tourId, attemptId }, context) => {
      const tour = findTour(backend, callerOf(context), tourId);
      // The attempt is looked up only among the stops of a tour that findTour lets the caller see;
      // knowing an attempt id is not enough to get at its photos.
      const attempt = tour.stops.find(({ latestAttempt }) => latestAttempt?.id === attemptId)?.latestAttempt;
      const uploadIds = (store.values.get(photosKey(attemptId)) ?? []) as string[];
      // An unknown attempt or an upload that storage no longer hands out gives an empty entry,
      // which flatMap drops. The answer is then a shorter or empty list, not an error.
      const photos = uploadIds.flatMap((id) => {
        const file = attempt && storage.download(id);
        if (!file) return [];
        const { url: downloadUrl, contentType, expiresAt } = file;
        const capturedAt = attempt.occurredAt;
        return { id, downloadUrl, contentType, capturedAt, downloadUrlExpiresAt: timestampFromDate(expiresAt) };
      });
      return { photos };
    },

    resolveFailedStop: ({ id, etag, stopId, attemptId, resolution, afterStopId }, context) => {
      const caller = callerWith(context, "fleetControl");
      // These two carry the decision out of the callback. The order's route may change only after
      // changeTour has gone through, since a refusal there must leave the order alone.
      let returning: { order: Order; waypointId: string } | undefined;
      let retriedOrder: Order | undefined;
      const tour = changeTour(backend, caller, { id, etag }, (draft) => {
        const stop = draft.stops.find((entry) => entry.stopId === stopId);
        const attempt = stop?.latestAttempt;
        const order = store.orders.get(stop?.orderId ?? "");
        // Only the stop's latest attempt can be decided, and only once: a second decision finds a
        // resolution already set, or a stop that is no longer failed.
        const isOpen = attempt?.id === attemptId && !attempt.resolution && stop?.status === TourStopStatus.FAILED;
        if (!stop || !order || !isOpen) throw refused("FAILED_STOP_NOT_FOUND", "the stop is decided");
        const notAllowed = () => refused("STOP_RESOLUTION_NOT_ALLOWED", "this does not fit the stop");
        // Asked before the branches below change the stops. A return needs goods on board, a
        // removal needs that there are none.
        const hasGoods = isOnBoard(draft, order);
        // Set before the branches have checked whether it fits. A refusal further down throws out
        // of changeTour before anything is saved, and the draft is dropped with it.
        attempt.resolution = resolution;

        if (resolution === StopAttemptResolution.RETRY_ON_TOUR) {
          stop.status = TourStopStatus.PLANNED;
          stop.arrivedAt = undefined;
          retriedOrder = order;
          moveBehind(draft, stop, afterStopId);
        } else if (resolution === StopAttemptResolution.RETURN_TO_SENDER) {
          if (!hasGoods) throw notAllowed();
          returning = { order, waypointId: bringBack(draft, attempt, order, afterStopId) };
        } else if (resolution === StopAttemptResolution.REMOVED_FROM_TOUR) {
          if (hasGoods) throw notAllowed();
          // The whole order leaves, not just the failed stop. changeTour then sees that its id is
          // gone from the stops and clears the order's tourId.
          arrangeStops(
            draft,
            draft.stops.filter(({ orderId }) => orderId !== order.id),
          );
        } else {
          throw notAllowed();
        }
      });
      if (returning) leadBack(backend, tour, returning.order, stopId, returning.waypointId);
      if (retriedOrder) driveOn(backend, retriedOrder);
      return { tour };
    },
  };
}

/** Puts a stop where the dispatcher wants it; without a place, at the end. What is loaded later is unloaded after that. */
function moveBehind(draft: Tour, stop: TourStop, afterStopId: string): void {
  const others = draft.stops.filter((entry) => entry !== stop);
  const place = others.findIndex((entry) => entry.stopId === afterStopId);
  // An unknown or empty afterStopId gives -1, and everything else comes before the stop.
  const before = place === -1 ? others : others.slice(0, place + 1);
  const indexOf = ({ waypoint }: TourStop) => waypoint?.index ?? 0;
  // Planned stops of the same order with a higher waypoint index must not come before this one.
  // With B0, A1 on the tour and A0 wanted behind A1, A1 is too early and the result is B0, A0, A1.
  const tooEarly = before.filter(
    (entry) =>
      entry.orderId === stop.orderId && entry.status === TourStopStatus.PLANNED && indexOf(entry) > indexOf(stop),
  );
  const kept = before.filter((entry) => !tooEarly.includes(entry));
  // The part before is a prefix of the others, so its length marks where the untouched rest
  // begins.
  arrangeStops(draft, [...kept, stop, ...tooEarly, ...others.slice(before.length)]);
}

/** The delivery is dropped, and the tour gets a stop at the sender. */
function bringBack(draft: Tour, attempt: StopAttempt, order: Order, afterStopId: string): string {
  // Numbered by the returns the order already has: the first one ends in 1. leadBack adds this id
  // to the list afterwards, which moves the count on.
  const waypointId = `${order.id}-return-${order.returnWaypointIds.length + 1}`;
  attempt.returnWaypointId = waypointId;
  // All unloading stops of the order that are not completed are skipped, the failed one included,
  // because the goods now go back.
  for (const own of draft.stops) {
    const isOpenDelivery = own.orderId === order.id && own.waypoint && !isLoadingStop(order, own.waypoint);
    if (isOpenDelivery && own.status !== TourStopStatus.COMPLETED) own.status = TourStopStatus.SKIPPED;
  }
  // Counts one stop more than the order has now, because leadBack will push the old dropoff into
  // the stops. With two stops both places ask for a route of three, and the return waypoint gets
  // the same index in tour and order.
  const last = routeWaypoints(order.id, order.stops.length + 1).at(-1);
  const back = create(TourStopSchema, {
    stopId: waypointId,
    orderId: order.id,
    waypoint: last && { ...last, waypointId },
    status: TourStopStatus.PLANNED,
    resolvedLocation: order.pickup,
  });
  draft.stops.push(back);
  moveBehind(draft, back, afterStopId);
  return waypointId;
}

/** The driver is not at the stop any more, but on his way. */
function driveOn(backend: Backend, { id }: Order, happenings: Happening[] = []): void {
  const { store } = backend;
  takeBackArrival(store, id);
  // Read afresh, because the order handed in may be older than the tour save and the arrival just
  // taken back.
  const order = store.orders.get(id);
  const progress = store.routeProgress.get(id);
  // Without route progress there is no stage to work out, and the happenings are not recorded
  // either.
  if (!order || !progress) return;
  changeOrder(backend, order, "", (draft) => {
    Object.assign(draft, stageOfProgress(progress));
    return happenings;
  });
}

/** The order's own route ends at its sender now. */
function leadBack(backend: Backend, tour: Tour, { id }: Order, failedStopId: string, waypointId: string): void {
  const { store } = backend;
  const order = store.orders.get(id);
  const progress = store.routeProgress.get(id);
  if (!order?.dropoff || !progress) return;
  const failed = tour.stops.find(({ stopId }) => stopId === failedStopId)?.waypoint;
  const leadToSender = (draft: Order) => {
    const knownIds = [...draft.routeWaypoints.map((waypoint) => waypoint.waypointId), waypointId];
    // The old dropoff has to move into the stops before the pickup takes its place, and the new
    // route below counts on the longer list.
    if (draft.dropoff) draft.stops.push(draft.dropoff);
    draft.dropoff = draft.pickup;
    draft.routeWaypoints = routeWaypoints(id, draft.stops.length, knownIds);
    draft.returnWaypointIds.push(waypointId);
    for (const entry of progress.waypoints) {
      const { waypoint, status } = entry;
      // The failed waypoint is marked as such, and other open unloading waypoints are cancelled.
      // Loading waypoints and those already finished keep their status.
      if (waypoint?.waypointId === failed?.waypointId) entry.status = WaypointStatus.FAILED;
      // Everything that is on board goes back.
      else if (status === WaypointStatus.OPEN && waypoint && !isLoadingStop(order, waypoint)) {
        entry.status = WaypointStatus.CANCELLED;
      }
    }
    const back = draft.routeWaypoints.at(-1);
    // The return goes to the place of waypoint 0, so its details are copied under the new id and
    // index.
    const sender = draft.waypointDetails.find(({ waypointIndex }) => waypointIndex === 0);
    if (sender && back) draft.waypointDetails.push({ ...sender, waypointId, waypointIndex: back.index });
    // The progress needs its own entry for the return, and the total grows with it; otherwise the
    // route would count as shorter than it is.
    progress.waypoints.push(create(WaypointExecutionSchema, { waypoint: back, status: WaypointStatus.OPEN }));
    progress.totalWaypoints += 1;
    progress.nextWaypoint = back;
    return [{ kind: DispatchEventType.ROUTE_REVISED }];
  };
  changeOrder(backend, order, "", leadToSender, tour);
}
