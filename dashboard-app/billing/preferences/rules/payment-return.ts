/** What the card provider adds to the address when it leads back, besides what it is about. */
const RETURN_KEYS = [
  "setup_intent",
  "setup_intent_client_secret",
  "payment_intent",
  "payment_intent_client_secret",
  "redirect_status",
];

export type PaymentReturn =
  | { kind: "card"; setupIntentId: string; hasSucceeded: boolean }
  | { kind: "payment"; orderId: string; paymentIntentId: string; hasSucceeded: boolean };

/** With what the provider leads back to this organization's page; nothing when it does not. */
export function parsePaymentReturn(query: URLSearchParams, organizationId: string): PaymentReturn | null {
  if (query.get("organizationId") !== organizationId) return null;
  const hasSucceeded = query.get("redirect_status") === "succeeded";
  const setupIntentId = query.get("setup_intent");
  if (setupIntentId) return { kind: "card", setupIntentId, hasSucceeded };
  const [orderId, paymentIntentId] = [query.get("paymentOrderId"), query.get("payment_intent")];
  return orderId && paymentIntentId ? { kind: "payment", orderId, paymentIntentId, hasSucceeded } : null;
}

/** The same page without the secrets and without the payment that it was opened for. */
export function withoutPayment(pathname: string, query: URLSearchParams): string {
  const rest = new URLSearchParams(query);
  for (const key of [...RETURN_KEYS, "organizationId", "paymentOrderId"]) rest.delete(key);
  return rest.size > 0 ? `${pathname}?${rest}` : pathname;
}
