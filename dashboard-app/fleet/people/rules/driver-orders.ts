import { isOpenOrderStatus } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** The orders that a driver has and has not finished. He is known by his membership, or else by his account. */
export function openOrdersOfDriver(
  orders: readonly Order[],
  driverIds: readonly (string | null | undefined)[],
): Order[] {
  return orders.filter(({ assignment, status }) => {
    const assigned = assignment?.memberId.trim() || assignment?.driverUserId.trim();
    const ids = [assigned, assignment?.driverUserId.trim()].filter(Boolean);
    return isOpenOrderStatus(status) && ids.some((id) => driverIds.includes(id));
  });
}
