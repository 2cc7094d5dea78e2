/*
 * Reduces the free text of payment providers, and the platform's payment status enum, to small
 * sets of keys. Text is trimmed and lower-cased, then tested against an ordered list of patterns
 * in which the first match wins. What matches nothing becomes "other" for a method and "unknown"
 * for a status.
 */
import { PaymentStatus } from "#sdk/gen/common/v1/types_pb";

/** Words by which payment providers name a way to pay. The first that fits counts: "Apple Pay (Visa)" is Apple Pay. */
const methodWords = [
  ["cash", /cash/],
  ["wallet", /ledger|wallet|guthaben/],
  ["paypal", /paypal|pay pal/],
  ["klarna", /klarna/],
  ["invoice", /invoice|rechnung/],
  ["applePay", /apple[ _]?pay/],
  ["googlePay", /google[ _]?pay/],
  ["link", /^link$|stripe link/],
  ["samsungPay", /samsung[ _]?pay/],
  ["visa", /visa/],
  ["mastercard", /master ?card/],
  ["amex", /amex|american express/],
  ["discover", /discover/],
  ["card", /stripe|card/],
] as const;

/**
 * Derived from the table, so a new row there extends the type by itself.
 */
export type PaymentMethodKey = (typeof methodWords)[number][0] | "other";

export function paymentMethodFromText(text: string | undefined): PaymentMethodKey {
  // The patterns are in lower case and carry no flag for ignoring case. Missing text becomes empty
  // and ends as "other".
  const name = text?.trim().toLowerCase() ?? "";
  return methodWords.find(([, words]) => words.test(name))?.[0] ?? "other";
}

export type PaymentStatusKey = "pending" | "requiresAction" | "succeeded" | "failed" | "cancelled" | "unknown";

/**
 * Fragments catch several forms of a word: "succe" fits both "success" and "succeeded".
 */
const statusWords: readonly (readonly [PaymentStatusKey, RegExp])[] = [
  ["requiresAction", /require/],
  ["succeeded", /succe/],
  ["failed", /fail/],
  ["cancelled", /cancel/],
  ["pending", /pending|process/],
];

/**
 * Keyed by unknown so that any value that is not a string can be looked up without a cast.
 */
const statusKeys = new Map<unknown, PaymentStatusKey>([
  [PaymentStatus.PENDING, "pending"],
  [PaymentStatus.REQUIRES_ACTION, "requiresAction"],
  [PaymentStatus.SUCCEEDED, "succeeded"],
  [PaymentStatus.FAILED, "failed"],
  [PaymentStatus.CANCELLED, "cancelled"],
]);

/** Where a payment stands, from the platform's enum or a provider's own word. */
export function normalizePaymentStatus(value: unknown): PaymentStatusKey {
  if (typeof value !== "string") return statusKeys.get(value) ?? "unknown";
  const word = value.trim().toLowerCase();
  return statusWords.find(([, words]) => words.test(word))?.[0] ?? "unknown";
}
