/*
 * Pins down when an approval runs out and which changes are refused because they cannot be told in
 * full. The expiry tests pass the clock in as a number, so they need no fake timers. The others
 * run the view builders against one small shared index, whose entries are chosen to hit the
 * refusals: a second currency, an invoice without an open amount, a customer who cannot be billed.
 */
import { expect, it } from "vitest";
import type { AgentEntityIndex } from "../tools/entity-index";
import { approvalExpiries, approvalExpiry } from "./approval-expiry";
import { buildApprovalView } from "./approval-view";
import {
  buildBatchResult,
  buildInvoiceApprovalView,
  buildPaymentApprovalView,
  buildReminderApprovalView,
} from "./invoice-approvals";

// The first two rows sit on either side of the notice limit of 120,000 ms. Minutes are rounded up,
// so 59,000 ms still reads as 1, and at exactly 0 the approval has ended.
it.each([
  [120_001, { expired: false }],
  [120_000, { expired: false, minutes: 2 }],
  [59_000, { expired: false, minutes: 1 }],
  [0, { expired: true }],
])("says with %i ms left: %o", (remaining, expiry) => {
  expect(approvalExpiry(1_000_000 + remaining, 1_000_000)).toEqual(expiry);
});

it("gives an approval without an end ten minutes from when it came up", () => {
  // Shared by all three calls below, because the test is about what the map remembers between
  // them.
  const seen = new Map<string, number>();
  const approvals = [{ id: "a" }, { id: "b", declaredExpiresAt: "1970-01-01T00:00:05Z" }];
  expect(approvalExpiries(approvals, seen, 1000).get("a")).toBe(601_000);
  // The later clock does not move the end of "a": 1000 + 600,000 stays 601,000. The declared end
  // of "b" is five seconds after the epoch, hence 5000.
  expect([...approvalExpiries(approvals, seen, 9000).values()]).toEqual([601_000, 5000]);
  // Approvals that are no longer pending are forgotten, so an empty list clears the map.
  approvalExpiries([], seen, 9000);
  expect(seen.size).toBe(0);
});

const preview = { customerName: "Terhorst", orderCount: 1, netCents: 100, taxCents: 19, grossCents: 119, problems: [] };
/**
 * The cast allows entries with just the fields that these tests read.
 */
const index = {
  orders: new Map([["o1", { id: "o1", reference: "RT-1", pickupAddress: "Köln", dropoffAddress: "Bonn" }]]),
  drivers: new Map([["d1", "Anton"]]),
  drafts: new Map(),
  vehicleTypes: new Map(),
  invoicePreviews: new Map([
    ["p1", { ...preview, previewId: "p1", currency: "EUR" }],
    ["p2", { ...preview, previewId: "p2", currency: "CHF" }],
  ]),
  invoices: new Map([
    ["i1", { invoiceId: "i1", number: "RE-1", openCents: 29_750, currency: "EUR", nextReminderLevel: 2 }],
    ["i2", { invoiceId: "i2", number: "RE-2", openCents: null }],
  ]),
  billableCustomers: [
    { customerName: "Hasselt", previewId: null, problems: [], unpricedOrderRefs: [], unavailable: true },
    { customerName: "Terhorst", previewId: "p1", problems: [], unpricedOrderRefs: ["RT-9"], unavailable: false },
  ],
} as unknown as AgentEntityIndex;

it("offers no change that cannot be told", () => {
  const view = (tool: "orders_cancel" | "orders_update", input: object) => buildApprovalView(tool, input, index, "en");
  expect(view("orders_cancel", { orderId: "o1", reason: "called off" })).toMatchObject({
    destructive: true,
    facts: [{ value: "RT-1" }, { fieldKey: "reason", value: "called off" }],
    route: { pickup: "Köln" },
  });
  // Without an order id the schema check fails.
  expect(view("orders_cancel", { reason: "called off" })).toBeUndefined();
  // Naming the order alone changes nothing, so there is nothing to approve.
  expect(view("orders_update", { orderId: "o1" })).toBeUndefined();
  // The invoice is fine; the date format is what gets the payment refused.
  const payments = [{ invoiceId: "i1", paymentDate: "13.10.2026" }];
  expect(buildPaymentApprovalView({ payments }, index, "en")).toBeUndefined();
});

it("bills a batch whole or not at all, and adds up one currency only", () => {
  const view = (tool: string, ids: string[], send?: boolean) =>
    buildInvoiceApprovalView(tool, { invoices: ids.map((previewId) => ({ previewId })), send }, index, "en");
  // Terhorst is billed through p1, so just its unpriced order RT-9 is left out, while Hasselt has
  // no preview and is listed as a customer.
  expect(view("invoices_issue_and_send", ["p1"], false)).toMatchObject({
    mode: "issue",
    total: "€1.19",
    leftOut: [{ customerName: "Hasselt", problem: "unavailable" }, { orderRef: "RT-9" }],
  });
  expect(view("invoices_create_drafts", ["p1", "p2"])?.total).toBeUndefined();
  // The index has no p3, and that refuses p1 along with it.
  expect(view("invoices_create_drafts", ["p1", "p3"])).toBeUndefined();
  expect(buildReminderApprovalView({ invoiceIds: ["i1"] }, index, "en")?.rows[0]?.level).toBe(2);
  // i2 has no open amount, which refuses the reminder for i1 as well.
  expect(buildReminderApprovalView({ invoiceIds: ["i1", "i2"] }, index, "en")).toBeUndefined();
});

// The open amount is 29,750 cents: 150 euros is a part of it, 297.5 is all of it, and no amount
// means all of it.
it.each([
  [150, "€150.00", false],
  [297.5, "€297.50", true],
  [undefined, "€297.50", true],
])("records a payment of %s as %s", (amountEur, amount, full) => {
  const view = buildPaymentApprovalView({ payments: [{ invoiceId: "i1", amountEur }] }, index, "en");
  expect(view?.rows[0]).toMatchObject({ amount, full });
});

it("lists results where there is more to say than that it worked", () => {
  // Every line carries an error text, whatever its outcome, so the state has to come from the
  // outcome.
  const lines = (...outcomes: string[]) =>
    buildBatchResult(
      "invoices_send_reminder",
      { reminders: outcomes.map((outcome) => ({ outcome, invoiceId: "i1", level: 2, error: "reminder_too_soon" })) },
      index,
      "en",
    );
  expect(lines("sent")).toEqual([]);
  expect(lines("failed")).toMatchObject([
    { subject: "RE-1", state: "error", errorKey: "error.tool.reminder_too_soon" },
  ]);
  // Two successes are listed, since a single result line would not name both.
  expect(lines("sent", "sent")).toHaveLength(2);
});
