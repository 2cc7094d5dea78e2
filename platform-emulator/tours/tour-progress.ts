import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { buildFleetToursDispatcherTopic, buildFleetToursDriverTopic } from "#sdk/gateway";
import { type OrderWaypoint, WaypointEventKind } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourProgressSchema, TourSchema, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";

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
