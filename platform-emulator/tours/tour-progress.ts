import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { buildFleetToursDispatcherTopic, buildFleetToursDriverTopic } from "#sdk/gateway";
import { type Order, type OrderWaypoint, WaypointEventKind } from "#sdk/gen/orders/v1/order_pb";
import {
  type Tour,
  TourProgressSchema,
  TourSchema,
  TourStatus,
  type TourStop,
  TourStopStatus,
} from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { refusal } from "../rpc/refusal";

const isDone = ({ status }: TourStop) => status === TourStopStatus.COMPLETED || status === TourStopStatus.SKIPPED;

/** The stops that a dispatcher has to decide about, and all that can only follow them: what isn't loaded isn't delivered. */
function waitingStops({ stops, stopDependencies }: Tour): Set<TourStop> {
  const waiting = new Set(stops.filter(({ status }) => status === TourStopStatus.FAILED));
  const find = (orderId: string, waypointId: string) =>
    stops.find((stop) => stop.orderId === orderId && stop.waypoint?.waypointId === waypointId);
  // A set hands out what is added while it is read, so that whole chains wait.
  for (const before of waiting) {
    for (const { orderId, beforeWaypointId, afterWaypointId } of stopDependencies) {
      if (orderId !== before.orderId || beforeWaypointId !== before.waypoint?.waypointId) continue;
      const after = find(orderId, afterWaypointId);
      if (after && !isDone(after)) waiting.add(after);
    }
  }
  return waiting;
}

export const isReleased = ({ status }: Tour): boolean =>
  status === TourStatus.DISPATCHED || status === TourStatus.IN_PROGRESS;

/** Drivers see a tour, and the orders on it, only once it is sent to them. */
export const isWithDriver = ({ status }: Tour): boolean => status !== TourStatus.DRAFT && status !== TourStatus.PLANNED;

/** Counts what is done, and names the stop that comes next. */
export function withProgress(tour: Tour): Tour {
  const { stops } = tour;
  const waiting = waitingStops(tour);
  tour.nextStopId = stops.find((stop) => !isDone(stop) && !waiting.has(stop))?.stopId ?? "";
  tour.progress = create(TourProgressSchema, {
    completed: stops.filter(({ status }) => status === TourStopStatus.COMPLETED).length,
    total: stops.length,
    skipped: stops.filter(({ status }) => status === TourStopStatus.SKIPPED).length,
  });
  return tour;
}

/** Files a new state of a tour and tells its driver and dispatchers. One that was sent ends with its last open stop. */
export function saveTour(backend: Backend, tour: Tour): Tour {
  if (isReleased(tour) && tour.stops.every(isDone)) tour.status = TourStatus.COMPLETED;
  tour.etag = String(Number(tour.etag || 0) + 1);
  tour.updatedAt = timestampFromDate(backend.clock.now());
  backend.store.tours.put(tour.id, withProgress(tour), tour.organizationId);
  publishTour(backend, tour);
  return tour;
}

/** Takes back a tour as if it had never been there. */
export function removeTour(backend: Backend, tour: Tour): void {
  backend.store.tours.delete(tour.id);
  publishTour(backend, tour);
}

function publishTour({ events }: Backend, tour: Tour): void {
  const payload = { tourId: tour.id, etag: tour.etag };
  events.publish(buildFleetToursDispatcherTopic(tour.organizationId), payload);
  if (tour.assignedDriverUserId) {
    events.publish(buildFleetToursDriverTopic(tour.organizationId, tour.assignedDriverUserId), payload);
  }
}

/** A driver works the stops of his tour in its order, and takes a changed tour over first. */
export function assertStopTurn({ store }: Backend, order: Order, waypoint: OrderWaypoint): void {
  const tour = store.tours.get(order.tourId);
  if (!tour || !isReleased(tour)) return;
  if (tour.releasedRevision > tour.acknowledgedRevision) {
    throw refusal(Code.FailedPrecondition, "TOUR_ACKNOWLEDGEMENT_REQUIRED", "the tour has changed");
  }
  const stop = tour.stops.find((entry) => entry.orderId === order.id && entry.waypoint?.index === waypoint.index);
  const next = tour.stops.find(({ stopId }) => stopId === tour.nextStopId);
  if (!stop || stop === next) return;
  const isNextToo = !next || (stop.groupId !== "" && stop.groupId === next.groupId);
  if (isNextToo && !waitingStops(tour).has(stop)) return;
  const expected = next && {
    expected_stop_id: next.stopId,
    expected_order_id: next.orderId,
    expected_waypoint_id: next.waypoint?.waypointId ?? "",
    expected_sequence: String(next.sequence),
  };
  throw refusal(Code.FailedPrecondition, "TOUR_STOP_OUT_OF_SEQUENCE", "another stop comes first", expected);
}

/** A tour moves with the stops of its orders. */
export function followOnTour(
  backend: Backend,
  tourId: string,
  orderId: string,
  waypoint: OrderWaypoint,
  kind: WaypointEventKind,
): void {
  const held = backend.store.tours.get(tourId);
  if (!held) return;
  const tour = clone(TourSchema, held);
  const stop = tour.stops.find((entry) => entry.orderId === orderId && entry.waypoint?.index === waypoint.index);
  if (!stop) return;
  const now = timestampFromDate(backend.clock.now());
  stop.arrivedAt ??= now;
  stop.status = TourStopStatus.ARRIVED;
  if (kind === WaypointEventKind.COMPLETED) {
    stop.status = TourStopStatus.COMPLETED;
    stop.completedAt = now;
  }
  tour.status = TourStatus.IN_PROGRESS;
  saveTour(backend, tour);
}
