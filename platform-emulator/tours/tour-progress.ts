import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { buildFleetToursDispatcherTopic, buildFleetToursDriverTopic } from "#sdk/gateway";
import { type Order, type OrderWaypoint, WaypointEventKind } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourProgressSchema, TourSchema, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { refusal } from "../rpc/refusal";

const isDone = ({ status }: Tour["stops"][number]) =>
  [TourStopStatus.COMPLETED, TourStopStatus.SKIPPED, TourStopStatus.FAILED].includes(status);

/** Counts what is done, and names the stop that comes next. */
export function withProgress(tour: Tour): Tour {
  const { stops } = tour;
  tour.nextStopId = stops.find((stop) => !isDone(stop))?.stopId ?? "";
  tour.progress = create(TourProgressSchema, {
    completed: stops.filter(({ status }) => status === TourStopStatus.COMPLETED).length,
    total: stops.length,
    skipped: stops.filter(({ status }) => status === TourStopStatus.SKIPPED).length,
  });
  return tour;
}

/** Files a new state of a tour and tells its driver and dispatchers. */
export function saveTour({ store, clock, events }: Backend, tour: Tour): Tour {
  tour.etag = String(Number(tour.etag || 0) + 1);
  tour.updatedAt = timestampFromDate(clock.now());
  store.tours.put(tour.id, withProgress(tour), tour.organizationId);
  const payload = { tourId: tour.id, etag: tour.etag };
  events.publish(buildFleetToursDispatcherTopic(tour.organizationId), payload);
  if (tour.assignedDriverUserId) {
    events.publish(buildFleetToursDriverTopic(tour.organizationId, tour.assignedDriverUserId), payload);
  }
  return tour;
}

/** A driver works the stops of his tour in its order, and takes a changed tour over first. */
export function assertStopTurn({ store }: Backend, order: Order, waypoint: OrderWaypoint): void {
  const tour = store.tours.get(order.tourId);
  if (!tour || ![TourStatus.DISPATCHED, TourStatus.IN_PROGRESS].includes(tour.status)) return;
  if (tour.releasedRevision > tour.acknowledgedRevision) {
    throw refusal(Code.FailedPrecondition, "TOUR_ACKNOWLEDGEMENT_REQUIRED", "the tour has changed");
  }
  const stop = tour.stops.find((entry) => entry.orderId === order.id && entry.waypoint?.index === waypoint.index);
  const next = tour.stops.find(({ stopId }) => stopId === tour.nextStopId);
  if (!stop || !next || stop === next || (stop.groupId && stop.groupId === next.groupId)) return;
  throw refusal(Code.FailedPrecondition, "TOUR_STOP_OUT_OF_SEQUENCE", "another stop comes first", {
    expected_stop_id: next.stopId,
    expected_order_id: next.orderId,
    expected_waypoint_id: next.waypoint?.waypointId ?? "",
    expected_sequence: String(next.sequence),
  });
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
  tour.status = tour.stops.every(isDone) ? TourStatus.COMPLETED : TourStatus.IN_PROGRESS;
  saveTour(backend, tour);
}
