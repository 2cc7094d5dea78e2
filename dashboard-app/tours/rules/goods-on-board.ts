import { stopActivityOf } from "#app/orders";
import { StopActivity } from "#sdk/gen/orders/v1/order_pb";
import { type TourStop, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { OrdersById } from "./tour-stop-name";
import { isTourStopFinished } from "./tour-stops";

/** Whether goods of an order are in the vehicle: loaded, and not all delivered. */
export function isOrderOnBoard(stops: readonly TourStop[], orderId: string, orders: OrdersById): boolean {
  const order = orders.get(orderId);
  if (!order) return false;
  const own = stops.filter((stop) => stop.orderId === orderId && stop.waypoint);
  const isLoading = ({ waypoint }: TourStop) =>
    waypoint !== undefined && stopActivityOf(order, waypoint) === StopActivity.LOAD;
  const isLoaded = own.some((stop) => isLoading(stop) && stop.status === TourStopStatus.COMPLETED);
  return isLoaded && own.some((stop) => !isLoading(stop) && !isTourStopFinished(stop));
}

/** While goods are on board, driver and vehicle stay together. */
export const hasGoodsOnBoard = (stops: readonly TourStop[], orders: OrdersById): boolean =>
  stops.some(({ orderId }) => isOrderOnBoard(stops, orderId, orders));
