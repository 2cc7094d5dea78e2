import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { TourStop } from "#sdk/gen/orders/v1/tour_pb";
import { inSequence } from "./tour-stops";

/** A stop as a plan names it, before it is on a tour. */
export type TourDraftStop = { orderId: string; waypointId: string };

export const tourDraftStops = (stops: readonly TourStop[]): TourDraftStop[] =>
  inSequence(stops).map(({ orderId, waypoint }) => ({ orderId, waypointId: waypoint?.waypointId ?? "" }));

export const orderDraftStops = (orders: readonly Order[]): TourDraftStop[] =>
  orders.flatMap(({ id, routeWaypoints }) => routeWaypoints.map(({ waypointId }) => ({ orderId: id, waypointId })));
