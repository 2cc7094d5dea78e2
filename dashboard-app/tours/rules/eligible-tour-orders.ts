import { isFleetInternalOrder } from "#app/orders";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** The orders that can come onto a tour: the fleet's own, not begun, on no other tour and with nobody outside the fleet. */
export function eligibleTourOrders(orders: readonly Order[], tourId = ""): Order[] {
  return orders.filter(
    (order) =>
      isFleetInternalOrder(order) &&
      (order.status === OrderStatus.PENDING || order.status === OrderStatus.ACCEPTED) &&
      (order.tourId === "" || order.tourId === tourId) &&
      !order.assignment?.externalAssignee &&
      !order.carrierEngagement,
  );
}
