/*
 * Checks the wallet's rules as plain functions, without rendering or network. Payout readiness is
 * tested by changing single facts of a driver who can be paid, error classification by connection
 * errors with different codes. Labels and breakdowns are tested with activity records built from
 * the generated schema, so unset fields have the defaults they have in real messages.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it } from "vitest";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import { PayoutDestinationSyncStatus as Sync } from "#sdk/gen/payments/v1/payout_destination_pb";
import { EarningsActivitySchema } from "#sdk/gen/payments/v1/wallet_pb";
import { earningsActivityLabel, earningsBreakdownRows, payoutWeekdayLabel } from "./earnings-activity";
import { classifyInstantPayoutError } from "./instant-payout-attempt";
import { payoutReadiness, resolvePayoutReadiness } from "./payout-readiness";

/**
 * Marks each given category as past due. Called without arguments it yields requirements with
 * nothing due.
 */
const due = (...categories: string[]) => ({
  requirements: {
    entries: categories.map((category) => ({ category, status: "past_due" })),
    pendingVerification: [],
    errorCodes: [],
    errorDetails: [],
  },
});
/**
 * Every fact speaks for payment here, so a case only names what differs.
 */
const ready = {
  session: null,
  requirements: due(),
  detailsSubmitted: true,
  payoutsEnabled: true,
  payoutsDisabledReason: "",
  setup: {
    channel: "stripe_connect" as const,
    payoutAccount: "complete",
    termsAccepted: true,
    taxEvidenceRecorded: true,
  },
  terms: undefined,
};

// Each row leads to another exit of the rules. For example, "requirements.past_due" is neither
// under review nor a reason for support, so it falls through; nothing is due, payouts are off and
// nothing was begun, which leaves "needs_payout_setup".
it.each<[Partial<Parameters<typeof resolvePayoutReadiness>[0]>, string]>([
  [{}, "payout_ready"],
  [{ setup: { ...ready.setup, payoutAccount: "missing" } }, "needs_payout_setup"],
  [{ payoutsEnabled: false, payoutsDisabledReason: "under_review" }, "payout_pending_review"],
  [{ payoutsEnabled: false, payoutsDisabledReason: "rejected.fraud" }, "payout_support_required"],
  [{ payoutsEnabled: false, payoutsDisabledReason: "requirements.past_due" }, "needs_payout_setup"],
  [{ requirements: due("payout_bank") }, "payout_action_required"],
  [{ requirements: due("unknown") }, "payout_support_required"],
  [{ requirements: due("tos"), terms: { accepted: false, sync: Sync.UNSPECIFIED } }, "payout_terms_required"],
  [{ requirements: due("tos"), terms: { accepted: true, sync: Sync.PENDING } }, "payout_terms_updating"],
  [{ requirements: due("tos"), terms: { accepted: true, sync: Sync.NEEDS_ATTENTION } }, "payout_support_required"],
])("with %o a driver's payouts are at %s", (facts, state) => {
  // The spread is shallow: a row that changes one field of the setup has to repeat the others.
  expect(resolvePayoutReadiness({ ...ready, ...facts })).toBe(state);
});

it("does not send drivers with a bank account to the payment provider", () => {
  const setup = { ...ready.setup, channel: "sepa" as const };
  // There is no account id, which would otherwise mean waiting. The complete bank account is taken
  // over from the ready setup.
  const facts = { ...ready, setup, accountId: null, requirementsFailed: false };
  expect(payoutReadiness({ ...facts, terms: { accepted: false, sync: Sync.UNSPECIFIED } })).toBe(
    "payout_terms_required",
  );
  // The same facts on the other channel: now the absent account id counts, and the answer is to
  // wait.
  expect(payoutReadiness({ ...facts, setup: ready.setup })).toBe("payout_pending_review");
});

// The first case also shows that the reason is recognised whatever its upper and lower case. An
// unavailable server may have carried out the payout, a denied permission has not.
it.each([
  [new ConnectError("Quote_Expired", Code.FailedPrecondition), "stale"],
  [new ConnectError("", Code.Unavailable), "pending"],
  [new ConnectError("", Code.PermissionDenied), "generic"],
])("%s leaves a payout %s", (failure, outcome) => {
  expect(classifyInstantPayoutError(failure)).toBe(outcome);
});

it("names what moved a driver's money", () => {
  const label = (kind: EarningsEntryType, rest = {}) =>
    earningsActivityLabel(create(EarningsActivitySchema, { kind, ...rest })).fallback;
  // The leading space and the capital letter are deliberate; the method is trimmed and lowered
  // before it is compared.
  expect(label(EarningsEntryType.PAYOUT, { payoutMethod: " Instant" })).toBe("Instant payout");
  // The reference is made of the last six characters in capitals: 0abcde becomes 0ABCDE.
  const orderId = "0a1b2c3d-0000-4000-8000-0000000abcde";
  expect(label(EarningsEntryType.CANCELLATION_FEE, { orderId })).toBe("Cancellation fee #0ABCDE");
  expect(label(EarningsEntryType.CANCELLATION_FEE)).toBe("Cancellation fee");
});

it("explains earnings only where the parts add up", () => {
  // The numbers fit together: 8216 less the customer fee of 316 is 7900, and 7900 less the
  // commission of 948 is 6952. The platform fee of 1264 is 316 and 948 together.
  const breakdown = {
    grossCents: 8_216n,
    tipCents: 0n,
    netCents: 6_952n,
    platformFeeCents: 1_264n,
    customerFeeCents: 316n,
    commissionCents: 948n,
  };
  const rows = (kind: EarningsEntryType, change = {}) =>
    earningsBreakdownRows(create(EarningsActivitySchema, { kind, breakdown: { ...breakdown, ...change } })).map(
      ({ key, cents }) => `${key} ${cents}`,
    );
  // The tip is zero and therefore has no row.
  const shared = ["breakdownGrossPaid 7900", "breakdownCommission -948", "breakdownNetEarnings 6952"];
  expect(rows(EarningsEntryType.ORDER_EARNINGS)).toEqual(shared);
  expect(rows(EarningsEntryType.CASH_COLLECTION)).toEqual([...shared, "breakdownCustomerServiceFee 316"]);
  // 7900 less 948 is not 7000, so no row is shown at all.
  expect(rows(EarningsEntryType.ORDER_EARNINGS, { netCents: 7_000n })).toEqual([]);
  // A daily payout has no weekday, even when a valid day comes with it.
  expect([payoutWeekdayLabel("Weekly", "MONDAY", "de"), payoutWeekdayLabel("daily", "monday", "de")]).toEqual([
    "Montag",
    undefined,
  ]);
});
