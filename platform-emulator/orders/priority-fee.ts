import { create } from "@bufbuild/protobuf";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { OrderExtraSchema, type OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { paySurcharge } from "../payments/surcharges";
import { sumOf } from "../pricing/fare";
import { refusal } from "../rpc/refusal";
import { orderFor } from "./order-access";
import { byCaller, changeOrder } from "./order-changes";
import { ownOpenOrder } from "./own-order";
import { addToFare } from "./revised-route";

const EXTRA_ID = "priority-fee";

/** What customers pay on top of a placed order to be served sooner. */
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
        addToFare(draft, request.amountCents - currentCents);
        const amount = { amountCents: request.amountCents, currency: draft.fareTotal?.currency || "EUR" };
        return [{ kind: DispatchEventType.PRIORITY_FEE_ADDED, actor: byCaller(caller), amount }];
      });
      return { ...applied, order: orderFor(changed, caller) };
    },
  };
}
