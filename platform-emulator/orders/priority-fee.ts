import { create } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, OrderChangeState, OrderExtraSchema, type OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { beginPayment, OPEN_STATUSES, settlePayment, takesCardsInside } from "../payments/payment-intents";
import { sumOf } from "../pricing/fare";
import { notFound, refusal } from "../rpc/refusal";
import { orderFor } from "./order-access";
import { byCaller, changeOrder } from "./order-changes";
import { ownOpenOrder } from "./own-order";

const EXTRA_ID = "priority-fee";

/** What customers pay on top of a placed order: a fee to be served sooner, or a change that costs more. */
export function priorityFeeMethods(backend: Backend): Partial<ServiceImpl<typeof OrderService>> {
  return {
    addPriorityFee: (request, context) => {
      const [caller, order] = ownOpenOrder(backend, context, request.id);
      if (order.status !== OrderStatus.PENDING) {
        throw refusal(Code.FailedPrecondition, "PRIORITY_FEE_UNAVAILABLE", "the order has its carrier");
      }
      const currentCents = order.extras.find(({ extraId }) => extraId === EXTRA_ID)?.totalPriceCents ?? 0n;
      const applied = { paymentState: "applied", paymentOperationId: request.paymentOperationId };
      // A repeat of what is already paid.
      if (request.amountCents === currentCents) return { ...applied, order: orderFor(order, caller) };
      if (request.amountCents < currentCents || request.amountCents > (order.priorityFeeSettings?.maxFeeCents ?? 0n)) {
        throw refusal(Code.FailedPrecondition, "PRIORITY_FEE_MUST_INCREASE", "the fee can only rise, up to its limit");
      }
      const operation = { id: request.paymentOperationId, returnUrl: request.paymentReturnUrl };
      const paid = paySurcharge(backend, order, request.amountCents - currentCents, operation, request.cancelPayment);
      if (paid.state !== "applied") {
        const { state: paymentState, action: paymentAction } = paid;
        return { paymentState, paymentAction, paymentOperationId: operation.id, order: orderFor(order, caller) };
      }
      const changed = changeOrder(backend, order, "", (draft) => {
        const price = { unitPriceCents: request.amountCents, totalPriceCents: request.amountCents };
        const fee = create(OrderExtraSchema, { extraId: EXTRA_ID, name: "Priority Fee", quantity: 1, ...price });
        draft.extras = [...draft.extras.filter(({ extraId }) => extraId !== EXTRA_ID), fee];
        draft.extrasTotalCents = sumOf(draft.extras);
        if (draft.fareTotal) draft.fareTotal.amountCents += request.amountCents - currentCents;
        const amount = { amountCents: request.amountCents, currency: draft.fareTotal?.currency || "EUR" };
        return [{ kind: DispatchEventType.PRIORITY_FEE_ADDED, actor: byCaller(caller), amount }];
      });
      return { ...applied, order: orderFor(changed, caller) };
    },

    confirmOrderChange: ({ orderId, changeRequestId, paymentReturnUrl, decline }, context) => {
      const [, order] = ownOpenOrder(backend, context, orderId);
      const { pendingChange } = order;
      if (pendingChange?.id !== changeRequestId) throw notFound("change");
      if (pendingChange.state !== OrderChangeState.AWAITING_CUSTOMER) return { changeRequest: pendingChange };
      const delta = pendingChange.preview?.fareDelta?.amountCents ?? 0n;
      const operation = { id: changeRequestId, returnUrl: paymentReturnUrl };
      const paid = decline ? undefined : paySurcharge(backend, order, delta, operation, false);
      if (paid && paid.state !== "applied") return { changeRequest: pendingChange, paymentAction: paid.action };
      const changed = changeOrder(backend, order, "", (draft) => {
        if (!draft.pendingChange) return undefined;
        draft.pendingChange.state = decline ? OrderChangeState.DECLINED : OrderChangeState.APPLIED;
        if (decline) return undefined;
        const { proposedExtras = [], extrasChanged } = draft.pendingChange.preview ?? {};
        if (extrasChanged) draft.extras = proposedExtras;
        draft.extrasTotalCents = sumOf(draft.extras);
        if (draft.fareTotal) draft.fareTotal.amountCents += delta;
        return undefined;
      });
      return { changeRequest: changed.pendingChange };
    },
  };
}

/** Takes money for an order that is already paid. Cards are asked again; what is billed or paid in cash is only written down. */
function paySurcharge(
  backend: Backend,
  order: Order,
  amountCents: bigint,
  operation: { id: string; returnUrl: string },
  isCancelled: boolean,
) {
  const { store } = backend;
  if (amountCents <= 0n || order.paymentMethod !== "stripe" || order.billingMode === "monthly_invoice") {
    return { state: "applied", action: undefined };
  }
  const key = `surcharge/${order.id}/${operation.id}`;
  const known = store.payments.get(String(store.values.get(key) ?? ""));
  const currency = order.fareTotal?.currency || "EUR";
  const isHosted = operation.returnUrl !== "" && !takesCardsInside(backend);
  const purpose = { purpose: "surcharge" as const, amountCents: String(amountCents), currency };
  const payment = known ?? beginPayment(backend, order.id, { ...purpose, returnUrl: operation.returnUrl }, isHosted);
  store.values.set(key, payment.paymentIntentId);
  if (isCancelled) settlePayment(backend, payment.paymentIntentId, false);
  if (!OPEN_STATUSES.includes(payment.status)) {
    return { state: payment.status === "succeeded" ? "applied" : "canceled", action: undefined };
  }
  const { paymentIntentId, clientSecret, checkoutUrl } = payment;
  const amount = { amountCents, currency };
  return { state: "pending", action: { paymentIntentId, clientSecret, checkoutUrl, amount } };
}
