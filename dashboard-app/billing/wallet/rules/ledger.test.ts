/*
 * Pins the rules for balances and entries with tables of input and expected outcome, on messages
 * built from the generated schemas. Each balance row names only the fields it is about, since
 * toMatchObject passes over the rest.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { LedgerEntrySchema, LedgerTotalsSchema } from "#sdk/gen/payments/v1/wallet_pb";
import { presentLedgerBalance } from "./ledger-balance";
import { ledgerEntryKind, ledgerStatusBadgeVariant, ledgerStatusLabelKey } from "./ledger-entry";

// Pending money is handed out in order. Of 1,000 pending, 300 wait for payout set-up, which leaves
// 700; the 900 claimed for bank transfers are cut to 700, and 0 remain under way.
it.each([
  [
    { amountOwedCents: 0n, netBalanceCents: -1_500n },
    { state: "amount_owed", amountOwedCents: 1_500, primaryCents: 1_500 },
  ],
  [
    { amountOwedCents: 2_000n, payoutAvailableCents: 5_000n },
    { state: "amount_owed", primaryCents: 2_000 },
  ],
  [
    { availableCents: -300n, netBalanceCents: 0n },
    { state: "settled", payoutAvailableCents: 0 },
  ],
  [
    { pendingCents: 1_000n, payoutSetupPendingCents: 1_500n, manualBankPendingCents: 400n },
    { payoutSetupPendingCents: 1_000, manualBankPendingCents: 0, processingCents: 0 },
  ],
  [
    { pendingCents: 1_000n, payoutSetupPendingCents: 300n, manualBankPendingCents: 900n },
    { payoutSetupPendingCents: 300, manualBankPendingCents: 700, processingCents: 0 },
  ],
  [{ currency: " eur " }, { currency: "EUR" }],
])("presents %o as %o", (totals, presented) => {
  expect(presentLedgerBalance(create(LedgerTotalsSchema, totals))).toMatchObject(presented);
});

// In the third row a number as purpose hides the source_type, so the direction decides. The last
// two rows have no readable object and fall back on it as well.
it.each([
  ['{"payment_purpose":"LEDGER_TOPUP"}', "credit", "topup"],
  ['{"source_type":"promo_credit"}', "credit", "promo"],
  ['{"payment_purpose":7,"source_type":"promo_credit"}', "credit", "credit"],
  ["[]", "DEBIT", "debit"],
  ["no JSON", "", "credit"],
])("reads %s (%s) as %s", (metadata, direction, kind) => {
  expect(ledgerEntryKind(create(LedgerEntrySchema, { metadata, direction })).kind).toBe(kind);
});

it("knows the words for where money stands", () => {
  expect([ledgerStatusLabelKey("Reserved"), ledgerStatusBadgeVariant("Reserved")]).toEqual([
    "status.reserved",
    "warning",
  ]);
  // "constructor" exists on plain objects by inheritance and must not pass for a status; "failed"
  // is not in the table and gets the neutral badge.
  expect([ledgerStatusLabelKey("constructor"), ledgerStatusBadgeVariant("failed")]).toEqual([undefined, "secondary"]);
});
