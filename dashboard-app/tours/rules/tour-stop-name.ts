import { routeWaypointIndexOf, shortAddress, waypointLabel } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { TourStop } from "#sdk/gen/orders/v1/tour_pb";

export type OrdersById = ReadonlyMap<string, Order>;

export const ordersById = (orders: readonly Order[]): OrdersById => new Map(orders.map((order) => [order.id, order]));

/** Where a stop lies on the route of its order. */
export function waypointIndexOf({ waypoint }: Pick<TourStop, "waypoint">, order: Order): number | undefined {
  return waypoint && (routeWaypointIndexOf(order, waypoint.waypointId) ?? waypoint.index);
}

/** How every tour screen names a stop: who is there, else the street. */
export function tourStopName(stop: TourStop, order: Order | undefined): string {
  const address = stop.resolvedLocation?.address;
  const index = order && waypointIndexOf(stop, order);
  return order && index !== undefined ? waypointLabel(order, index, address) : shortAddress(address);
}
