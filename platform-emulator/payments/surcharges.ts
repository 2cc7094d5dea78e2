import { Code } from "@connectrpc/connect";
import { PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { CreatePaymentIntentResponse } from "#sdk/gen/payments/v1/checkout_pb";
import type { Backend } from "../backend";
import { isPaidOnline } from "../orders/order-money";
import { refusal } from "../rpc/refusal";
import { changeReserve } from "./ledger";
import { OPEN_STATUSES, type PaymentPurpose } from "./open-payments";
import { beginPayment, settlePayment, takesCardsInside } from "./payment-intents";
import { refundPayment } from "./refunds";

/** Whether the customer's money is already there, so that whatever costs more has to be paid before it counts. */
export const isPaidAhead = (order: Order): boolean =>
  isPaidOnline(order) && order.payment?.status === PaymentStatus.SUCCEEDED;

/** What has become cheaper is given back at once: to the balance, or to whoever has paid. */
export function returnDifference(backend: Backend, order: Order, amountCents: bigint): void {
  const paymentId = order.payment?.paymentId ?? "";
  if (order.paymentMethod === "ledger") changeReserve(backend.store, order.organizationId, paymentId, -amountCents);
  else refundPayment(backend, order, paymentId, amountCents);
}

const surchargeKey = (orderId: string, operationId: string) => `surcharge/${orderId}/${operationId}`;

/** The payment that was begun for a surcharge. */
export const surchargePayment = (
  { store }: Backend,
  orderId: string,
  operationId: string,
): CreatePaymentIntentResponse | undefined =>
  store.payments.get(String(store.values.get(surchargeKey(orderId, operationId)) ?? ""));

/**
 * Takes money for an order that is already paid. Cards are asked again, and a balance sets more aside; what is billed or paid
 * in cash is only written down.
 */
export function paySurcharge(
  backend: Backend,
  order: Order,
  amountCents: bigint,
  operation: { id: string } & Pick<PaymentPurpose, "returnUrl" | "priorityFeeBy">,
  isCancelled: boolean,
) {
  const { store } = backend;
  const applied = { state: "applied", action: undefined };
  if (amountCents <= 0n) return applied;
  if (order.paymentMethod === "ledger") {
    if (changeReserve(store, order.organizationId, order.payment?.paymentId ?? "", amountCents)) return applied;
    throw refusal(Code.FailedPrecondition, "LEDGER_BALANCE_INSUFFICIENT", "the balance does not suffice");
  }
  if (order.paymentMethod !== "stripe") return applied;
  const currency = order.fareTotal?.currency || "EUR";
  const isHosted = operation.returnUrl !== "" && !takesCardsInside(backend);
  const { id, ...more } = operation;
  const purpose = { purpose: "surcharge" as const, amountCents: String(amountCents), currency, ...more };
  const known = surchargePayment(backend, order.id, id);
  // Whoever gave up on the provider's page may try again.
  const isOver = known?.status === "canceled" && !isCancelled;
  const payment = known && !isOver ? known : beginPayment(backend, order.id, purpose, isHosted);
  store.values.set(surchargeKey(order.id, id), payment.paymentIntentId);
  if (isCancelled) settlePayment(backend, payment.paymentIntentId, false);
  if (!OPEN_STATUSES.includes(payment.status)) {
    return { state: payment.status === "succeeded" ? "applied" : "canceled", action: undefined };
  }
  const { paymentIntentId, clientSecret, checkoutUrl } = payment;
  const amount = { amountCents, currency };
  return { state: "pending", action: { paymentIntentId, clientSecret, checkoutUrl, amount } };
}
