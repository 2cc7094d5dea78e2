/*
 * Raises the priority fee of a placed order and keeps it as a single line among the order's
 * extras. A request names the new total, not the increase; addPriorityFee works out the difference
 * and has paySurcharge collect it. raisePriorityFee books the money once it is applied, either
 * straight from the request or later, when the provider reports the payment to
 * followPaidSurcharge.
 */
import { create } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, OrderExtraSchema, type OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { paySurcharge, surchargePayment } from "../payments/surcharges";
import { sumOf } from "../pricing/fare";
import { refusal } from "../rpc/refusal";
import { orderFor } from "./order-access";
import { byCaller, changeOrder, type Happening } from "./order-changes";
import { ownOpenOrder } from "./own-order";
import { addToFare } from "./revised-route";

/**
 * This id is how the fee's line is found again and replaced, so an order has no second one.
 */
const EXTRA_ID = "priority-fee";

/** What customers pay on top of a placed order to be served sooner. */
export function priorityFeeMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  return {
    addPriorityFee: (request, context) => {
      const [caller, order] = ownOpenOrder(backend, context, request.id);
      const { paymentOperationId } = request;
      const currentCents = priorityFeeOf(order);
      // The earlier payment is looked up before the order's status is checked. A repeated request
      // thus still gets its answer when the order has left PENDING meanwhile.
      const paidBefore = surchargePayment(backend, order.id, paymentOperationId);
      // A repeat of what is already paid.
      if (paidBefore?.status === "succeeded" || request.amountCents === currentCents) {
        // A payment can have succeeded and still been returned, as followPaidSurcharge does when
        // the order is no longer PENDING.
        const isRefunded = backend.store.refunds
          .list(order.id)
          .some(({ paymentIntentId }) => paymentIntentId === paidBefore?.paymentIntentId);
        const paymentState = isRefunded ? "refunded" : "applied";
        return { paymentState, paymentOperationId, order: orderFor(order, caller) };
      }
      if (order.status !== OrderStatus.PENDING) {
        throw refusal(Code.FailedPrecondition, "PRIORITY_FEE_UNAVAILABLE", "the order has its carrier");
      }
      // An equal amount has been answered above, so the first test catches lower ones. The limit
      // itself is allowed: with 50000 cents, 50000 passes and 50001 is refused. Without settings
      // the limit is 0.
      if (request.amountCents < currentCents || request.amountCents > (order.priorityFeeSettings?.maxFeeCents ?? 0n)) {
        throw refusal(Code.FailedPrecondition, "PRIORITY_FEE_MUST_INCREASE", "the fee can only rise, up to its limit");
      }
      // With 400 cents on the order and 1000 requested, 600 are charged.
      const moreCents = request.amountCents - currentCents;
      const priorityFeeBy = byCaller(caller);
      // priorityFeeBy goes along with the payment, so that a fee paid later can be booked in the
      // name of whoever asked for it.
      const operation = { id: paymentOperationId, returnUrl: request.paymentReturnUrl, priorityFeeBy };
      const paid = paySurcharge(backend, order, moreCents, operation, request.cancelPayment);
      if (paid.state !== "applied") {
        const { state: paymentState, action: paymentAction } = paid;
        return { paymentState, paymentAction, paymentOperationId, order: orderFor(order, caller) };
      }
      const changed = raisePriorityFee(backend, order, moreCents, priorityFeeBy);
      return { paymentState: "applied", paymentOperationId, order: orderFor(changed, caller) };
    },
  };
}

const priorityFeeOf = ({ extras }: Order): bigint =>
  extras.find(({ extraId }) => extraId === EXTRA_ID)?.totalPriceCents ?? 0n;

/** The customer has paid so much more to be served sooner. */
export function raisePriorityFee(backend: Backend, order: Order, cents: bigint, actor: Happening["actor"]): Order {
  return changeOrder(backend, order, "", (draft) => {
    // The new line carries the whole fee, while the fare grows by the increase alone, since it
    // contains the earlier fee already. With 400 on the order and 600 more, the line says 1000 and
    // the fare rises by 600. The event reports 1000 too.
    const amountCents = priorityFeeOf(draft) + cents;
    const price = { unitPriceCents: amountCents, totalPriceCents: amountCents };
    const fee = create(OrderExtraSchema, { extraId: EXTRA_ID, name: "Priority Fee", quantity: 1, ...price });
    draft.extras = [...draft.extras.filter(({ extraId }) => extraId !== EXTRA_ID), fee];
    draft.extrasTotalCents = sumOf(draft.extras);
    addToFare(draft, cents);
    const amount = { amountCents, currency: draft.fareTotal?.currency || "EUR" };
    return [{ kind: DispatchEventType.PRIORITY_FEE_ADDED, actor, amount }];
  });
}
