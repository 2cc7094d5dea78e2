/*
 * Pins how provider wording becomes a badge: words win, card brands come next, unknown brands
 * become plain cards, and other names are tidied into title case.
 */
import { expect, it } from "vitest";
import { resolvePaymentMethodBadge } from "./payment-badges";

it.each([
  ["Guthaben", undefined, "wallet", "Wallet"],
  ["stripe", "visa", "visa", "Visa"],
  ["stripe", "jcb", "generic-card", "Card"],
  ["", "amex", "amex", "American Express"],
  ["bank_transfer-SEPA", undefined, "other", "Bank Transfer Sepa"],
  ["", "", "other", "Payment"],
])("shows %s (%s) as %s", (method, card, brand, displayName) => {
  expect(resolvePaymentMethodBadge(method, card)).toMatchObject({ brand, displayName });
});
