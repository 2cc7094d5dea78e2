import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { moneyOf } from "../orders/order-money";
import type { Store } from "../store/store";

/** What a payment is for, and where its payer goes afterwards. Amounts are texts, since JSON knows no large integers. */
export type PaymentPurpose = {
  purpose: "order" | "surcharge" | "top_up";
  amountCents: string;
  currency: string;
  returnUrl: string;
  /** How the payer has chosen to pay on the provider's page: "creditcard" or the name of another way. */
  method?: string;
  /** The payer agrees to pay for what comes up on the way, such as long waiting. */
  postDeliveryChargesConsent?: boolean;
  /** Who wants a higher priority fee for it. */
  priorityFeeBy?: { id: string; label: string };
};

export const purposeOf = (store: Store, paymentIntentId: string) =>
  store.values.get(`payment/${paymentIntentId}`) as PaymentPurpose | undefined;

/** What a fleet's customer has paid on its page, whatever the order costs by now. */
export function paidOnPage(store: Store, order: Order): bigint {
  const paid = purposeOf(store, order.payment?.paymentId ?? "")?.amountCents;
  return paid === undefined ? moneyOf(order).due : BigInt(paid);
}

/** While a payment has one of these, its page takes money. */
export const OPEN_STATUSES = ["requires_payment_method", "requires_confirmation", "requires_action"];

/** Nobody pays any more for what is called off. */
export function endOpenPayments(store: Store, orderId: string): void {
  for (const payment of store.payments.list(orderId)) {
    if (OPEN_STATUSES.includes(payment.status)) payment.status = "canceled";
  }
}
