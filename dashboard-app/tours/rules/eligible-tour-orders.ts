import { isDispatchedBy } from "#app/orders";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** The orders that can come onto a tour: those that the fleet dispatches, not begun and on no other tour. */
export function eligibleTourOrders(orders: readonly Order[], organizationId: string, tourId = ""): Order[] {
  return orders.filter(
    (order) =>
      isDispatchedBy(order, organizationId) &&
      (order.status === OrderStatus.PENDING || order.status === OrderStatus.ACCEPTED) &&
      (order.tourId === "" || order.tourId === tourId) &&
      !order.assignment?.externalAssignee,
  );
}
