/*
 * Pins down the payment rules as plain functions, with no rendering and no network. One half
 * follows a draft and an organization's terms to a payment plan; the other feeds payment answers
 * to the classifiers and checks which next step, or which error, comes out.
 */
import { expect, it } from "vitest";
import { DEFAULT_ORGANIZATION_BILLING_CONFIG } from "#app/billing";
import { classifyOnlinePayment, classifyPaymentIntentStatus } from "./online-payment";
import { draftPaymentPlan, paymentDraftForChoice, paymentPlanFor } from "./payment-plan";

// The billing mode outranks the draft's method: "stripe" under a monthly invoice is still an
// invoice, and "cash" under wallet is paid from the balance. A ledger draft means balance even
// when each order is paid by itself.
it.each([
  { draft: ["stripe", "monthly_invoice"] as const, create: "", quote: "invoice", choice: "invoice" },
  { draft: ["cash", "wallet"] as const, create: "ledger", quote: "ledger", choice: "balance" },
  { draft: ["ledger", "pay_per_order"] as const, create: "ledger", quote: "ledger", choice: "balance" },
  { draft: ["stripe", "pay_per_order"] as const, create: "stripe", quote: "card", choice: "online" },
  { draft: ["cash", "pay_per_order"] as const, create: "cash", quote: "cash", choice: "cash" },
])("pays $draft as $choice", ({ draft, create, quote, choice }) => {
  expect(paymentPlanFor(draft[0], draft[1])).toMatchObject({
    createPaymentMethod: create,
    quotePaymentMethod: quote,
    choice,
    requiresOnlinePayment: choice === "online",
  });
});

const payEach = DEFAULT_ORGANIZATION_BILLING_CONFIG;
/**
 * Lacks "pay_per_order", so neither cash nor online is offered, and balance is open only through
 * the wallet.
 */
const invoiced = {
  ...payEach,
  defaultBillingMode: "monthly_invoice" as const,
  allowedBillingModes: ["monthly_invoice" as const, "wallet" as const],
  walletEnabled: true,
};

it("pays as the organization usually does until the user chooses, and only in ways that it has", () => {
  const draft = { paymentMethod: "cash" as const, billingMode: "pay_per_order" as const };
  expect(draftPaymentPlan(draft, payEach).choice).toBe("online");
  expect(draftPaymentPlan({ ...draft, isPaymentChosen: true }, payEach).choice).toBe("cash");
  // Cash was chosen, but these terms don't offer it, so the plan falls back to the organization's
  // default mode, the invoice.
  expect(draftPaymentPlan({ ...draft, isPaymentChosen: true }, invoiced).choice).toBe("invoice");
  expect(paymentDraftForChoice("online", invoiced)).toBeUndefined();
  expect(paymentDraftForChoice("balance", invoiced)?.billingMode).toBe("wallet");
  // Balance needs no wallet mode: where each order is paid by itself it is offered too, and the
  // draft then keeps "pay_per_order".
  expect(paymentDraftForChoice("balance", payEach)?.billingMode).toBe("pay_per_order");
});

const answer = { provider: "", status: "", paymentIntentId: "pi", clientSecret: "secret", checkoutUrl: "" };
const mollie = { provider: "mollie", status: "requires_payment_method" };

// A payment still processing may lack its id, whereas a succeeded one without it is refused below.
// The mollie answer stays pending until it brings a checkout address.
it.each([
  [{ status: " Cancelled " }, { kind: "failed" }],
  [{ status: "PROCESSING", paymentIntentId: "" }, { kind: "pending" }],
  [{ status: "requires_capture" }, { kind: "secured" }],
  [mollie, { kind: "pending" }],
  [
    { ...mollie, checkoutUrl: "https://www.mollie.com/pay" },
    { kind: "hosted", url: "https://www.mollie.com/pay" },
  ],
  [{ status: "requires_action" }, { kind: "stripe", confirmation: "next_action" }],
])("reads the payment %o", (change, expected) => {
  expect(classifyOnlinePayment({ ...answer, ...change })).toMatchObject(expected);
});

it.each([
  [{ status: "succeeded", paymentIntentId: "" }, "Missing online payment identity"],
  [{ status: "lost" }, "Unknown online payment status"],
  [{ status: "requires_action", clientSecret: "" }, "Missing Stripe client secret"],
  [{ ...mollie, checkoutUrl: "javascript:alert(1)" }, "Unsafe checkout address"],
])("refuses the payment %o", (change, message) => {
  expect(() => classifyOnlinePayment({ ...answer, ...change })).toThrow(message);
});

// Case, outer spaces and both spellings of cancelled make no difference. An empty status gives
// "blocked" and doesn't throw.
it("knows what is left to do for a card, however its state is spelled", () => {
  const spelled = [" Succeeded ", "cancelled", "canceled", "REQUIRES_ACTION", ""].map(classifyPaymentIntentStatus);
  expect(spelled).toEqual(["success", "failed", "failed", "handle_action", "blocked"]);
});
