import { cashCollectionStopIndex, type OrderStop, toStopActivity } from "#app/order-creation";
import { isFleetInternalOrder } from "#app/orders";
import { laidOver } from "#app/runtime/records";
import {
  type Order,
  type OrderRouteProgress,
  type RouteRevisionActor,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import {
  orderRouteStops,
  type RouteStopOptions,
  routeContextFingerprint,
  routeFingerprint,
  stopDetailsFingerprint,
} from "./order-route-stops";

/** A route that is being changed, and the order that it began with. */
export type RouteEdit = {
  order: Order;
  stops: OrderStop[];
  /** The stop at which the driver takes the cash. */
  cashStopId: string | undefined;
  /** Somebody else changed the route meanwhile, and the user's own changes went with it. */
  wasOvertaken: boolean;
};

const cashStopOf = (order: Order, stops: readonly OrderStop[]) => stops[cashCollectionStopIndex(order) ?? -1]?.id;

export function beginRouteEdit(order: Order, options: RouteStopOptions): RouteEdit {
  const stops = orderRouteStops(order, options);
  return { order, stops, cashStopId: cashStopOf(order, stops), wasOvertaken: false };
}

/** Goes on with a newer state of the order. What the user changed stays, unless the route itself is another one now. */
export function takeInOrder(edit: RouteEdit, order: Order, options: RouteStopOptions): RouteEdit {
  const begun = beginRouteEdit(order, options);
  const previous = orderRouteStops(edit.order, options);
  const isUntouched = stopDetailsFingerprint(edit.stops) === stopDetailsFingerprint(previous);
  if (isUntouched) return { ...begun, wasOvertaken: edit.wasOvertaken };
  const sameStop = (stops: readonly OrderStop[], { id }: OrderStop) => stops.find((other) => other.id === id);
  if (routeFingerprint(edit.stops) === routeFingerprint(begun.stops)) {
    const stops = edit.stops.map((stop, index) => stopOver(sameStop(previous, stop), stop, begun.stops[index]));
    return { ...begun, stops, wasOvertaken: false };
  }
  if (routeFingerprint(previous) !== routeFingerprint(begun.stops)) return { ...begun, wasOvertaken: true };
  const stops = edit.stops.map((stop) => stopOver(sameStop(previous, stop), stop, sameStop(begun.stops, stop)));
  return { ...edit, order, stops };
}

const PLACE = ["address", "latitude", "longitude", "googlePlaceId", "locationPrecision", "placeName"] as const;
const PERSON = ["name", "phone", "email"] as const;

/** A stop as it stands in the order now, with what the user has changed of it. */
function stopOver(found: OrderStop | undefined, typed: OrderStop, now: OrderStop | undefined): OrderStop {
  if (!found || !now) return { ...typed, id: now?.id ?? typed.id };
  const stop = laidOver(found, typed, now, [PLACE, ["timeWindow"], ["crm"], ["deliveryInfo"]]);
  const [before, contact, stored] = [found.deliveryInfo, typed.deliveryInfo, now.deliveryInfo];
  const deliveryInfo = before && contact && stored && laidOver(before, contact, stored, [PERSON]);
  return { ...stop, id: now.id, ...(deliveryInfo && { deliveryInfo }) };
}

/** The last stop that can no longer change; -1 for none. */
export function lockedThroughIndex(order: Order, progress: OrderRouteProgress | undefined): number {
  const stops = progress?.waypoints ?? [];
  const isDone = ({ status }: (typeof stops)[number]) => status === WaypointStatus.COMPLETED;
  if (isFleetInternalOrder(order)) return stops.findLastIndex((stop) => stop.arrivedAt !== undefined || isDone(stop));
  // What a customer has booked begins where he said.
  return Math.max(stops.findLastIndex(isDone), 0);
}

type RevisionTerms = { actor: RouteRevisionActor; reason: string };

/** What the platform is asked to price. */
export function routeRevisionRequest({ order, stops, cashStopId }: RouteEdit, { actor, reason }: RevisionTerms) {
  const places = stops.map(({ address, latitude = 0, longitude = 0 }) => ({ address, latitude, longitude }));
  const cashStopIndex = stops.findIndex(({ id }) => id === cashStopId);
  return {
    orderId: order.id,
    pickup: places[0],
    dropoff: places.at(-1),
    stops: places.slice(1, -1),
    stopActivities: stops
      .slice(1, -1)
      .map(({ activity }, position) => ({ waypointIndex: position + 1, activity: toStopActivity(activity) })),
    ...(cashStopIndex >= 0 && { cashCollectionWaypoint: { index: cashStopIndex } }),
    reason,
    etag: order.etag,
    actor,
  };
}

/** The customers' records at the stops, as they go out with a new route. */
export const revisedStopContexts = (stops: readonly OrderStop[]) =>
  stops.flatMap(({ crm }, waypointIndex) => (crm ? { ...crm, waypointIndex } : []));

/** Names one state of a route, so that a price is never taken for another one. */
export function routeEditKey({ order, stops, cashStopId }: RouteEdit, actor: RouteRevisionActor): string {
  const cashStopIndex = stops.findIndex(({ id }) => id === cashStopId);
  const parts = [order.id, order.etag, actor, routeFingerprint(stops), routeContextFingerprint(stops), cashStopIndex];
  return parts.join("::");
}
