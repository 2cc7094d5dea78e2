import type { Store } from "../store/store";

/** While a payment has one of these, its page takes money. */
export const OPEN_STATUSES = ["requires_payment_method", "requires_confirmation", "requires_action"];

/** Nobody pays any more for what is called off. */
export function endOpenPayments(store: Store, orderId: string): void {
  for (const payment of store.payments.list(orderId)) {
    if (OPEN_STATUSES.includes(payment.status)) payment.status = "canceled";
  }
}
