/*
 * Reduces an order to the special way in which it ended, and gives undefined for orders that are
 * not completed and for outcomes other than the two named here.
 */
import { OrderExecutionOutcome } from "#sdk/gen/orders/v1/order_pb";
import { type EnumToken, orderStatusKey } from "./order-status";

/** How a completed order ended when not everything was delivered. */
export type ExecutionOutcome = "partially_delivered" | "returned";

export function orderExecutionOutcome(order: {
  status: EnumToken;
  executionOutcome: OrderExecutionOutcome;
}): ExecutionOutcome | undefined {
  // The status comes first: an outcome on an order that is not completed is ignored.
  if (orderStatusKey(order.status) !== "completed") return undefined;
  if (order.executionOutcome === OrderExecutionOutcome.PARTIALLY_DELIVERED) return "partially_delivered";
  return order.executionOutcome === OrderExecutionOutcome.RETURNED ? "returned" : undefined;
}
