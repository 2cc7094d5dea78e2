import { Code, type HandlerContext } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerOf, callerWith } from "../rpc/caller-context";
import { refusal } from "../rpc/refusal";
import { isOfFleet, isOwnOrder, isWithPartner } from "./order-access";
import { findOrder } from "./order-changes";

/** The caller and an order that his organization placed and that is not over yet. */
export function ownOpenOrder(
  backend: Backend,
  context: HandlerContext,
  id: string,
  isOwn: (order: Order, caller: Caller) => boolean = isOwnOrder,
): [Caller, Order] {
  const caller = callerOf(context);
  const order = findOrder(backend, caller, id);
  if (!isOwn(order, caller)) {
    throw refusal(Code.PermissionDenied, "ORDER_NOT_FLEET_INTERNAL", "the order belongs to somebody else");
  }
  assertOpen(order);
  return [caller, order];
}

/** The same for an order that the caller's fleet carries out itself. */
export function ownInternalOrder(backend: Backend, context: HandlerContext, id: string): [Caller, Order] {
  callerWith(context, "fleetControl");
  const [caller, order] = ownOpenOrder(backend, context, id);
  if (!isOfFleet(order)) {
    throw refusal(Code.FailedPrecondition, "ORDER_NOT_FLEET_INTERNAL", "the platform looks after this order");
  }
  return [caller, order];
}

/** The same for an order that may be given to a driver: no partner holds it. */
export function ownDispatchedOrder(backend: Backend, context: HandlerContext, id: string): [Caller, Order] {
  const found = ownInternalOrder(backend, context, id);
  if (isWithPartner(found[1])) {
    throw refusal(Code.FailedPrecondition, "ORDER_WITH_CARRIER", "a partner has the order");
  }
  return found;
}

export function assertOpen(order: Order): void {
  if (order.status === OrderStatus.CANCELLED) {
    throw refusal(Code.FailedPrecondition, "ORDER_ALREADY_CANCELLED", "the order is cancelled");
  }
  if (order.status === OrderStatus.COMPLETED) {
    throw refusal(Code.FailedPrecondition, "ORDER_ALREADY_COMPLETED", "the order is delivered");
  }
}
