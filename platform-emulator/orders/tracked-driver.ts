import type { Location } from "#sdk/gen/common/v1/types_pb";
import type { DriverState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import { TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Store } from "../store/store";
import { orderPlaces } from "./order-route";

const { DRIVER_EN_ROUTE_TO_PICKUP, AT_PICKUP, EN_ROUTE, AT_WAYPOINT } = OrderTrackingStage;
/** Whoever stands at a stop finishes there first, and goods on board come before others. */
const TRACKED = [AT_PICKUP, AT_WAYPOINT, EN_ROUTE, DRIVER_EN_ROUTE_TO_PICKUP];

/** Whether an order may show where its driver is: from setting off for the pickup to the last stop. */
export const isTracked = ({ trackingStage }: Order): boolean => TRACKED.includes(trackingStage);

/** The driver of an order, as long as the order may show where he is. */
export function trackedDriver(store: Store, order: Order): DriverState | undefined {
  if (!isTracked(order)) return undefined;
  const state = store.driverStates.get(order.assignment?.driverUserId ?? "");
  return state?.locationRedacted ? undefined : state;
}

/** A stop that a driver is heading for. */
export type StopAhead = {
  order: Order;
  waypointIndex: number;
  place: Location;
  /** Where he comes from, if the route says so. */
  from: Location | undefined;
};

/** Where a driver goes, stop by stop: along his tour, then to whatever else he has begun. */
export function stopsAhead(store: Store, driverId: string, begun = store.orders.list().filter(isTracked)): StopAhead[] {
  const tour = store.tours
    .list()
    .find(({ assignedDriverUserId, status }) => assignedDriverUserId === driverId && status === TourStatus.IN_PROGRESS);
  const next = tour?.stops.findIndex(({ stopId }) => stopId === tour.nextStopId) ?? -1;
  const onTour = (next < 0 ? [] : (tour?.stops.slice(next) ?? [])).flatMap((stop, index): StopAhead[] => {
    const order = store.orders.get(stop.orderId);
    const from = tour?.stops[next + index - 1]?.resolvedLocation;
    const { waypoint, resolvedLocation: place } = stop;
    return order && waypoint && place ? [{ order, waypointIndex: waypoint.index, place, from }] : [];
  });
  const others = begun
    .filter(({ assignment, tourId }) => assignment?.driverUserId === driverId && (!tour || tourId !== tour.id))
    .sort((one, other) => TRACKED.indexOf(one.trackingStage) - TRACKED.indexOf(other.trackingStage))
    .flatMap((order): StopAhead[] => {
      const waypointIndex = store.routeProgress.get(order.id)?.nextWaypoint?.index ?? 0;
      const places = orderPlaces(order);
      const place = places[waypointIndex];
      return place ? [{ order, waypointIndex, place, from: places[waypointIndex - 1] }] : [];
    });
  return [...onTour, ...others];
}
