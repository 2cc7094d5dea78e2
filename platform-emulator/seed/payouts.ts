/*
 * Books the earnings of three carriers, then derives weekly payouts for two of them, monthly
 * commission invoices for all three, and ledger movements for one business. seedPayoutsOf sums the
 * booked entries and seedCommissionInvoices groups them by month, so bookEarnings has to run
 * before either. Dates are counted back from the world's now, and amounts are bigint cents.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import { GetPayoutDetailsResponseSchema } from "#sdk/gen/payments/v1/payout_pb";
import { issueCommissionInvoice } from "../documents/fee-invoices";
import { groupBy } from "../group-by";
import { bookEarnings, earningsBetween, recordActivity } from "../payments/carrier-earnings";
import { bookMovement } from "../payments/ledger";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

/** The steps of a payout, with the days that each takes after the first. */
const STEPS = {
  pending: [["recorded", 0]],
  paid: [
    ["recorded", 0],
    ["prepared", 0],
    ["exported", 1],
    ["paid_confirmed", 2],
  ],
  failed: [
    ["recorded", 0],
    ["prepared", 0],
    ["exported", 1],
    ["rejected_confirmed", 2],
  ],
  returned: [
    ["recorded", 0],
    ["exported", 1],
    ["paid_confirmed", 2],
    ["returned_confirmed", 4],
  ],
} as const;

type Payee = {
  organizationId: string;
  holder: string;
  last4: string;
  /**
   * Number of the latest payout, not of the oldest. Earlier ones count down from it: 2,417 with 31
   * weeks covers 2,387 to 2,417.
   */
  firstNumber: number;
  weeks: number;
  /** How long ago the latest payout was. */
  daysAgo: number;
  /** By how many weeks before the latest it was; all others have arrived. */
  unusual: Partial<Record<number, keyof typeof STEPS>>;
};

/** Emre is paid on this day of each week. */
export const YILDIZ_PAID_DAYS_AGO = 6;

const PAYEES: Payee[] = [
  {
    organizationId: "org-rheinland",
    holder: "Rheinland Transporte GmbH",
    last4: "4821",
    firstNumber: 2_417,
    weeks: 31,
    daysAgo: 1,
    unusual: { 0: "pending", 6: "returned", 14: "failed" },
  },
  {
    organizationId: "org-yildiz",
    holder: "Emre Yildiz Transporte",
    last4: "9068",
    firstNumber: 914,
    weeks: 12,
    daysAgo: YILDIZ_PAID_DAYS_AGO,
    unusual: { 4: "returned" },
  },
];

/** What the marketplace earned its carriers: paid out once a week, or owed where customers paid the driver in cash. */
export function seedPayouts(world: SeedWorld): void {
  const { store, now } = world;
  bookEarnings(store, "org-lahn", now);
  for (const payee of PAYEES) {
    bookEarnings(store, payee.organizationId, now);
    seedPayoutsOf(world, payee);
  }
  for (const organizationId of ["org-rheinland", "org-yildiz", "org-lahn"])
    seedCommissionInvoices(world, organizationId);
  seedTopUps(world);
}

function seedPayoutsOf({ store, now }: SeedWorld, payee: Payee): void {
  const { organizationId } = payee;
  // Week 0 is the latest payout, so counting down stores the oldest first.
  for (let week = payee.weeks - 1; week >= 0; week--) {
    const state = payee.unusual[week] ?? "paid";
    // Day 0 is the day of the payout itself. With daysAgo 1 and week 2, at(0) lies 15 days back
    // and at(1) 14. The window from at(-9) to at(-2) spans seven days and begins where that of the
    // week before ended.
    const at = (day: number) => dayAt(now, day - payee.daysAgo - week * 7, 7, 30);
    const payoutId = `PO-${String(payee.firstNumber - week)}`;
    // True for weeks 4, 13 and 22; a payee with 12 weeks reaches just the first of them.
    const isInstant = week % 9 === 4;
    // Earnings are held for two days.
    const earned = earningsBetween(store, organizationId, at(-9).toISOString(), at(-2).toISOString())
      .filter(({ kind }) => kind === EarningsEntryType.ORDER_EARNINGS)
      .reduce((sum, { amountCents }) => sum + amountCents, 0n);
    // Older weeks, whose orders nobody kept, were like those that are known.
    const amountCents = earned || BigInt(6_952 + ((week * 7_321) % 17_400));
    // A returned payout has the status "failed" as well; the failure code and the events tell it
    // from one that was rejected. The history counts as incomplete from week 27 on, which a payee
    // with 12 weeks doesn't reach.
    const details = create(GetPayoutDetailsResponseSchema, {
      payout: {
        payoutId,
        amountCents,
        currency: "eur",
        created: BigInt(Math.floor(at(0).getTime() / 1000)),
        status: state === "returned" ? "failed" : state,
        failureCode: state === "returned" ? "bank_returned" : "",
        method: isInstant ? "instant" : "standard",
      },
      netApplicationFeeCents: isInstant ? 150n : 0n,
      destination: { accountHolderName: payee.holder, country: "DE", last4: payee.last4 },
      remittance: `Trovela ${payoutId}`,
      historyIncomplete: week > 26,
      events: STEPS[state].map(([kind, day]) => ({ kind, recordedAt: timestampFromDate(at(day)) })),
    });
    store.payouts.put(payoutId, details, organizationId);
    // Without booked earnings the amount is made up, for example 6,952 + 7,321 = 14,273 cents for
    // week 1. Such a payout is kept in the store but not recorded as a debit, since no earnings
    // stand against it. Failed and returned ones are left out too.
    if (!earned || state === "failed" || state === "returned") continue;
    recordActivity(store, organizationId, {
      id: payoutId,
      kind: EarningsEntryType.PAYOUT,
      payoutMethod: isInstant ? "instant" : "standard",
      amountCents,
      direction: "debit",
      purpose: "payout",
      at: at(0),
    });
  }
}

/** One for each month with fees; the oldest was put right once. */
function seedCommissionInvoices(world: SeedWorld, recipientId: string): void {
  // Payouts recorded by seedPayoutsOf carry no breakdown and drop out here, so their amounts never
  // reach an invoice.
  const earned = world.store.earnings.list(recipientId).filter(({ breakdown }) => breakdown);
  // Keys such as "2026-02" sort by time when compared as text, and grouping leaves no two alike.
  // The oldest month must come first because index 0 gets the correction.
  const months = [...groupBy(earned, ({ createdAt }) => createdAt.slice(0, 7))].sort(([a], [b]) => (a < b ? -1 : 1));
  for (const [index, [month, activities]] of months.entries()) {
    const end = new Date(`${month}-01T06:00:00Z`);
    // Starting from the first of a month, the step can't skip a short one, and December rolls into
    // January. For "2026-02" the invoice is issued on 1 March, and one day less gives 28 February
    // as the end of the period.
    end.setUTCMonth(end.getUTCMonth() + 1);
    // A month that is still running gets no invoice.
    if (end > world.now) continue;
    issueCommissionInvoice(world, {
      recipientId,
      issuedAt: end,
      period: [`${month}-01`, new Date(end.getTime() - 86_400_000).toISOString().slice(0, 10)],
      orderIds: activities.map(({ orderId }) => orderId),
      grossCents: activities.reduce((sum, { breakdown }) => sum + (breakdown?.commissionCents ?? 0n), 0n),
      corrections: index === 0 ? 1 : 0,
    });
  }
}

/** How the business came to its balance. */
function seedTopUps({ store, now }: SeedWorld): void {
  // Oldest first. In cents: 100,000 + 2,500 - 18,460 - 9,040 + 50,000 leaves 125,000.
  const movements = [
    ["credit", 100_000n, "ledger_topup", -41],
    ["credit", 2_500n, "promo_credit", -38],
    ["debit", 18_460n, "ledger_payment", -23],
    ["debit", 9_040n, "ledger_payment", -16],
    ["credit", 50_000n, "ledger_topup", -9],
  ] as const;
  for (const [direction, amountCents, purpose, days] of movements) {
    bookMovement(store, "org-bergmann", { direction, amountCents, purpose, at: dayAt(now, days, 10, 24) });
  }
}
