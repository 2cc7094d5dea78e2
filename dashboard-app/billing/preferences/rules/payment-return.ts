import { isUnanswered } from "#app/runtime/queries";
import type { SearchValues } from "#app/runtime/search";
import type { billingSearch } from "#app/session";
import { isSetupIntentId } from "./delivery-card";

/** What the card provider adds to the address when it leads back, besides what it is about. */
const RETURN_KEYS = [
  "setup_intent",
  "setup_intent_client_secret",
  "payment_intent",
  "payment_intent_client_secret",
  "redirect_status",
];

type BillingAddress = SearchValues<typeof billingSearch>;
export type PaymentReturn =
  | { kind: "card"; setupIntentId: string; hasSucceeded: boolean }
  | { kind: "payment"; orderId: string; paymentIntentId: string; hasSucceeded: boolean };

/** With what the provider leads back to this organization's page; nothing when it does not. */
export function parsePaymentReturn(asked: BillingAddress, organizationId: string): PaymentReturn | null {
  const { setup_intent: setupIntentId, paymentOrderId: orderId, payment_intent: paymentIntentId } = asked;
  if (asked.organizationId !== organizationId) return null;
  const hasSucceeded = asked.redirect_status === "succeeded";
  if (setupIntentId) return isSetupIntentId(setupIntentId) ? { kind: "card", setupIntentId, hasSucceeded } : null;
  return orderId && paymentIntentId ? { kind: "payment", orderId, paymentIntentId, hasSucceeded } : null;
}

/** What became of a payment that its payer has confirmed, by the provider's word for it. */
export function paymentOutcome(status: string): "done" | "processing" | "failed" {
  if (status === "requires_capture" || status === "succeeded") return "done";
  return status === "processing" ? "processing" : "failed";
}

/** Why nobody can say that a payment is confirmed: the bank has refused, or its word could not be heard. */
export const paymentFailureKey = (error: unknown) =>
  isUnanswered(error) ? "payment.loadFailed" : "errors.authenticationFailed";

/** The same page without the secrets and without the payment that it was opened for. */
export function withoutPayment(pathname: string, query: URLSearchParams): string {
  const rest = new URLSearchParams(query);
  for (const key of [...RETURN_KEYS, "organizationId", "paymentOrderId"]) rest.delete(key);
  return rest.size > 0 ? `${pathname}?${rest}` : pathname;
}
