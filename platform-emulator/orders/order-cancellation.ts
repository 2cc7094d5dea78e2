/*
 * Quotes and carries out the cancellation of an order. The fee isn't taken from the client:
 * cancelOrder computes it anew and compares, so a client sends back the amount that it was quoted.
 * The change itself goes through changeOrder, which files the draft that markCancelled has altered
 * and tells the followers.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  CancellationParty,
  type Order,
  type OrderCancellation,
  OrderCancellationKind,
  OrderCancellationSchema,
  type OrderService,
  OrderTrackingStage,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerOf } from "../rpc/caller-context";
import { refusal } from "../rpc/refusal";
import { cancellationQuote } from "./cancellation-quote";
import { isBookedBy, isOfFleet, isOwnOrder, orderFor } from "./order-access";
import { byCaller, changeOrder, findOrder } from "./order-changes";
import { ownOpenOrder } from "./own-order";

/** What a cancelled order says of its end. */
export function markCancelled(
  draft: Order,
  now: Date,
  cancellation: Exclude<MessageInitShape<typeof OrderCancellationSchema>, OrderCancellation>,
): void {
  draft.status = OrderStatus.CANCELLED;
  draft.trackingStage = OrderTrackingStage.CANCELLED;
  // The time is set after the spread, so nothing in the given cancellation can replace it.
  draft.cancellation = create(OrderCancellationSchema, { ...cancellation, cancelledAt: timestampFromDate(now) });
}

export function orderCancellationMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  const { clock } = backend;
  return {
    getOrderCancellationQuote: ({ id }, context) => ({
      quote: cancellationQuote(findOrder(backend, callerOf(context), id), clock.now()),
    }),

    cancelOrder: ({ id, reason, cancellationFee, cancellationNote }, context) => {
      // Who has booked a fleet directly may cancel as well as the fleet.
      const mayCancel = (found: Order, by: Caller) => isOwnOrder(found, by) || isBookedBy(found, by);
      const [caller, order] = ownOpenOrder(backend, context, id, mayCancel);
      if (order.status === OrderStatus.IN_TRANSIT) {
        throw refusal(Code.FailedPrecondition, "ORDER_IN_TRANSIT", "the goods are already on board");
      }
      const { fee } = cancellationQuote(order, clock.now());
      // A direct customer fails isOwnOrder, and the owner of a marketplace order fails isOfFleet,
      // so both are filed as customers.
      const isByFleet = isOfFleet(order) && isOwnOrder(order, caller);
      // A missing amount counts as 0 on both sides, so a free cancellation needs no fee in the
      // request. If 1500 cents were quoted and the fee is 2500 by now, the call is refused and the
      // order stays as it is.
      if ((fee?.amountCents ?? 0n) !== (cancellationFee?.amountCents ?? 0n)) {
        throw refusal(Code.FailedPrecondition, "CANCELLATION_FEE_CHANGED", "cancellation fee changed");
      }
      const changed = changeOrder(backend, order, "", (draft) => {
        markCancelled(draft, clock.now(), {
          kind: isByFleet ? OrderCancellationKind.FLEET_CANCELLED : OrderCancellationKind.USER_CANCELLED,
          reasonCode: reason,
          reason: cancellationNote,
          cancelledBy: isByFleet ? CancellationParty.DISPATCHER : CancellationParty.CUSTOMER,
        });
        // The kind makes changeOrder enter this in the history, and the actor is handed on to
        // followChange.
        return [{ kind: DispatchEventType.CANCELLED, actor: byCaller(caller), reason: cancellationNote }];
      });
      return { order: orderFor(changed, caller) };
    },

    recordCancellationAlternative: ({ orderId }, context) => {
      // Called for its refusal alone: an order that the caller can't see is not found.
      findOrder(backend, callerOf(context), orderId);
      return {};
    },
  };
}
