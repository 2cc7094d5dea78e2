/*
 * Translates the status words of payment providers into the few cases that the payment steps act
 * on. One classifier reads the whole answer to a payment that was begun, the other just the status
 * that a card form reports afterwards. Both normalize the spelling first, so " Cancelled " and
 * "canceled" are the same.
 */
import type { CreatePaymentIntentResponse } from "#sdk/gen/payments/v1/checkout_pb";

export type PaymentIntentClass = "confirm" | "handle_action" | "success" | "pending" | "failed" | "blocked";

/** Providers spell one state in several ways. */
export const normalizePaymentStatus = (status: string): string => {
  const name = status.trim().toLowerCase();
  return name === "cancelled" ? "canceled" : name;
};

/** What is left to do for a card payment. */
export function classifyPaymentIntentStatus(status: string): PaymentIntentClass {
  switch (normalizePaymentStatus(status)) {
    case "requires_payment_method":
    case "requires_confirmation":
      return "confirm";
    case "requires_action":
      return "handle_action";
    case "requires_capture":
    case "succeeded":
      return "success";
    case "processing":
      return "pending";
    case "canceled":
      return "failed";
    default:
      // An unknown status doesn't throw here, unlike in `classifyOnlinePayment`; the caller has to
      // deal with "blocked".
      return "blocked";
  }
}

export type OnlinePayment =
  | { kind: "failed" }
  | { kind: "pending" }
  | { kind: "secured"; paymentIntentId: string }
  | { kind: "hosted"; paymentIntentId: string; url: string }
  | { kind: "stripe"; paymentIntentId: string; clientSecret: string; confirmation: "next_action" | "confirm" };

type PaymentAnswer = Omit<CreatePaymentIntentResponse, "$typeName" | "$unknown">;

/** Where an online payment stands, and where its payer has to go. */
export function classifyOnlinePayment(answer: PaymentAnswer): OnlinePayment {
  const { paymentIntentId, clientSecret, checkoutUrl } = answer;
  const status = normalizePaymentStatus(answer.status);
  // Failed and pending answers return before the identity is checked, so they may lack a payment
  // intent id. Every kind after that check carries one.
  if (["canceled", "failed", "expired"].includes(status)) return { kind: "failed" };
  if (["processing", "pending"].includes(status)) return { kind: "pending" };
  if (!paymentIntentId) throw new Error("Missing online payment identity");
  if (["requires_capture", "succeeded"].includes(status)) return { kind: "secured", paymentIntentId };
  if (!["requires_payment_method", "requires_confirmation", "requires_action"].includes(status)) {
    throw new Error("Unknown online payment status");
  }
  if (answer.provider.trim().toLowerCase() === "mollie") {
    // Without an address there is nowhere to send the payer yet, so the payment counts as pending,
    // not as failed.
    return checkoutUrl ? { kind: "hosted", paymentIntentId, url: checkUrl(checkoutUrl) } : { kind: "pending" };
  }
  if (!clientSecret) throw new Error("Missing Stripe client secret");
  const confirmation = status === "requires_action" ? "next_action" : "confirm";
  return { kind: "stripe", paymentIntentId, clientSecret, confirmation };
}

/** Which pages may be opened the host decides; here an address only has to be one of the web. */
function checkUrl(text: string): string {
  const url = new URL(text);
  // Plain http is accepted only on the local machine. Text that is no absolute address already
  // throws in `new URL`.
  const isLocal = url.protocol === "http:" && ["127.0.0.1", "localhost"].includes(url.hostname);
  if (url.protocol !== "https:" && !isLocal) throw new Error("Unsafe checkout address");
  return url.href;
}
