/*
 * Pins the arithmetic of plan quotes and volume options against one small price list. The expected
 * cents follow from the tiers, modules and terms in that fixture, so changing a price there means
 * recalculating the cases below.
 */
import { describe, expect, it } from "vitest";
import { quoteTmsPlan, roundedDivide, type TmsPlanSelection, tmsQuoteTotal } from "./tms-plan-quote";
import type { TmsModulePrice, TmsPriceList } from "./tms-price-list";
import {
  tmsCeilingNoticeThreshold,
  tmsDispositionAmount,
  tmsUnitPriceAbove,
  tmsVolumeOptionFor,
  tmsVolumeOptions,
} from "./tms-volume";

/**
 * Defaults to 1,000 cents a month, billed per organization and without metered use; a case
 * overrides just what it is about.
 */
const module = (id: string, given: Partial<TmsModulePrice> = {}): TmsModulePrice => ({
  id,
  monthlyAmountCents: 1_000,
  billingUnit: "organization",
  audience: "fleet",
  entitlementModules: [],
  usage: [],
  sortOrder: 1,
  copy: {},
  ...given,
});

/**
 * The first 50 orders are free, orders 51 to 500 cost 10 cents each plus 900 once, and later ones
 * cost 8 cents.
 */
const prices: TmsPriceList = {
  version: 1,
  currency: "eur",
  disposition: {
    tiers: [
      { upToUnits: 50, flatAmountCents: 0, unitAmountCents: 0 },
      { upToUnits: 500, flatAmountCents: 900, unitAmountCents: 10 },
      { upToUnits: 0, flatAmountCents: 0, unitAmountCents: 8 },
    ],
    enterpriseFromUnits: 2_000,
    trialDays: 30,
    copy: {},
  },
  proofOnly: { unitAmountCents: 15, trialDays: 30, copy: {} },
  modules: [
    module("ai", { usage: [{ meter: "ai_request", includedUnits: 100, amountCents: 500, perUnits: 100 }] }),
    module("docks", { billingUnit: "site" }),
  ],
  contractTerms: [
    { kind: "monthly", commitmentMonths: 1, freeMonthsPerYear: 0 },
    { kind: "annual", commitmentMonths: 12, freeMonthsPerYear: 2 },
  ],
  moduleTrialDays: 14,
  serviceFees: [],
};

const plan = (given: Partial<TmsPlanSelection>): TmsPlanSelection => ({ path: "disposition", units: 0, ...given });

// Tiers add up instead of repricing the whole volume: 51 orders cost 900 + 1 × 10 = 910, and 600
// cost 5,400 + 100 × 8 = 6,200.
it.each([
  [0, 0],
  [50, 0],
  [51, 910],
  [500, 5_400],
  [600, 6_200],
])("prices %i orders at %i cents", (units, cents) => expect(tmsDispositionAmount(prices, units)).toBe(cents));

describe("quote", () => {
  it("adds modules, use and the discount of the term", () => {
    // Quantity 0 for "ai" counts as one. Of 334 requests 100 are included, so 234 × 500 / 100 =
    // 1,170 cents are charged.
    const quote = quoteTmsPlan(
      prices,
      plan({
        units: 500,
        term: "annual",
        modules: [
          { id: "docks", quantity: 3 },
          { id: "ai", quantity: 0 },
        ],
        usage: { ai_request: 334 },
      }),
    );
    // 9,400 recurring, two months of it free; use gets no discount.
    expect(quote.lines.map(({ kind, quantity, amountCents }) => [kind, quantity, amountCents])).toEqual([
      ["disposition", 500, 5_400],
      ["module", 3, 3_000],
      ["module", 1, 1_000],
      ["usage", 234, 1_170],
      ["annual_discount", 0, -1_567],
    ]);
    // 9,400 + 1,170 − 1,567 = 9,003; the discount is 9,400 × 2 / 12, rounded.
    expect(quote).toMatchObject({ totalCents: 9_003, individual: false });
    // Proofs are measured against the same threshold of 2,000 as orders, and the total is still
    // calculated.
    expect(quoteTmsPlan(prices, plan({ path: "proof_only", units: 2_000 }))).toMatchObject({
      totalCents: 30_000,
      individual: true,
    });
    // The total drops repeated ids, whereas a quote refuses them.
    expect(tmsQuoteTotal(prices, 0, "monthly", ["ai", "ai"])).toBe(1_000);
    // 7.5 rounds up to 8.
    expect(roundedDivide(3 * 25, 10)).toBe(8);
  });

  // The meter case uses a negative count on purpose: without a module that prices the meter, that
  // complaint comes before the range check.
  it.each<[Partial<TmsPlanSelection>, string]>([
    [{ units: 10_000_001 }, "units must be 0–10000000"],
    [{ units: 2.5 }, "units must be 0–10000000"],
    [{ path: "proof_only", term: "annual" }, "the proof-only path has no modules, usage or contract term"],
    [{ modules: [{ id: "none" }] }, "unknown module none"],
    [{ modules: [{ id: "ai" }, { id: "ai" }] }, "module ai is selected twice"],
    [{ modules: [{ id: "ai", quantity: 2 }] }, "module ai needs quantity 1 or a site count"],
    [{ usage: { ecmr_issued: -1 } }, "meter ecmr_issued belongs to no selected module"],
    [{ modules: [{ id: "ai" }], usage: { ai_request: -1 } }, "usage of ai_request must be 0–10000000"],
  ])("refuses %o", (given, reason) => {
    expect(() => quoteTmsPlan(prices, plan(given))).toThrow(`TMS quote: ${reason}`);
  });
});

it("offers the volumes between the free tier and the price by agreement", () => {
  const options = tmsVolumeOptions(prices);
  expect(options).toEqual([
    { units: 500, individual: false, perWorkday: 25 },
    { units: 2_000, individual: true },
  ]);
  // A volume is covered by the first option that reaches it, but from 2,000 on only by the
  // individual one.
  const covering = [0, 500, 1_999, 2_000].map((units) => tmsVolumeOptionFor(options, units)?.units);
  expect(covering).toEqual([500, 500, 500, 2_000]);
  // Right at the end of a tier the price of the next one applies; 499 is inside a tier and gives
  // null.
  expect([50, 499, 500].map((units) => tmsUnitPriceAbove(prices, units))).toEqual([10, null, 8]);
  // 80 percent of the ceiling: 1,001 gives 800.8, which becomes 801.
  expect([1_000, 1_001].map(tmsCeilingNoticeThreshold)).toEqual([800, 801]);
});
