/*
 * Checks two checkout rules without a server: which text and link follow from a failed commit, and
 * on which day the first invoice falls.
 */
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { firstInvoiceDay } from "./first-invoice-day";
import { tmsCommitRefusal } from "./tms-commit-refusal";

/**
 * Returns the key itself, so the expectations compare message keys and do not depend on any
 * wording.
 */
const t = ((key: string) => key) as unknown as Parameters<typeof tmsCommitRefusal>[1];
/**
 * Builds a Connect error with an ErrorInfo detail, which is where the reason and the metadata are
 * read from.
 */
const refused = (reason: string, metadata: Record<string, string> = {}) =>
  new ConnectError("refused", Code.FailedPrecondition, undefined, [
    { desc: ErrorInfoSchema, value: { reason, domain: "trovela", metadata } },
  ]);

// With both city and email missing, the email decides the text. The reason "toString" is a name
// that every plain object inherits, so it shows that a lookup does not mistake an inherited member
// for a known reason.
it.each<[string, unknown, string, string?]>([
  [
    "a missing address for invoices",
    refused("BILLING_DETAILS_INCOMPLETE", { missing: "city,verified_billing_email" }),
    "refusal.billingEmail",
    "/fleet/billing/invoices?intent=invoice-recipients",
  ],
  [
    "missing company details",
    refused("BILLING_DETAILS_INCOMPLETE", { missing: "city" }),
    "refusal.billingDetails",
    "/fleet/settings?section=organization-overview",
  ],
  ["new prices", refused("PRICE_LIST_CHANGED"), "refusal.priceListChanged"],
  ["an unknown reason", refused("toString"), "failed"],
  ["a lost connection", new Error("offline"), "failed"],
])("says what to do about %s", (_, failure, text, settingsHref) => {
  expect(tmsCommitRefusal(failure, t)).toEqual({ text, ...(settingsHref && { settingsHref }) });
});

// In the first row it is still December in Germany, so the invoice falls on 1 January at 00:00
// there, which is 23:00 UTC the day before.
it.each([
  ["2026-12-30T12:00:00Z", "2026-12-31T23:00:00Z"],
  // Midnight in Germany: the new month has begun there.
  ["2026-12-31T23:00:00Z", "2027-01-31T23:00:00Z"],
])("writes the first invoice for what begins at %s on %s", (from, day) => {
  expect(firstInvoiceDay(new Date(from))).toEqual(new Date(day));
});
