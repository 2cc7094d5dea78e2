/*
 * Checks what is read from the address when a payer comes back from the provider, and which
 * outcome a payment's status counts as.
 */
import { expect, it } from "vitest";
import { billingSearch } from "#app/session";
import { parsePaymentReturn, paymentOutcome } from "./payment-return";

// The page is open for o1, so the same setup under o2 gives null, as does pm_1, which does not
// begin with seti_.
it.each([
  ["organizationId=o1&setup_intent=seti_1&redirect_status=succeeded", { kind: "card", setupIntentId: "seti_1" }],
  ["organizationId=o1&setup_intent=pm_1&redirect_status=succeeded", null],
  ["organizationId=o2&setup_intent=seti_1&redirect_status=succeeded", null],
  [
    "organizationId=o1&paymentOrderId=a&payment_intent=pi_1&redirect_status=succeeded",
    { kind: "payment", orderId: "a", paymentIntentId: "pi_1" },
  ],
])("%s leads back with %j", (query, expected) => {
  const returned = parsePaymentReturn(billingSearch(new URLSearchParams(query)), "o1");
  // An expected null stays null through the &&; the other cases gain hasSucceeded, since their
  // queries say succeeded.
  expect(returned).toEqual(expected && { ...expected, hasSucceeded: true });
});

it.each([
  ["requires_capture", "done"],
  ["succeeded", "done"],
  ["processing", "processing"],
  ["requires_payment_method", "failed"],
  ["", "failed"],
])("a payment that is %j counts as %s", (status, outcome) => {
  expect(paymentOutcome(status)).toBe(outcome);
});
