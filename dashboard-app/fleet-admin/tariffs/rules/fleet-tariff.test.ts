/*
 * Pins down how typed prices become cents and back, and how a draft is filled and checked. Amounts
 * are tested first, then the rules built on them.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { FleetTariffSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import { isStandardTariffUnpriced, readTariffDraft, tariffDraft, toFleetTariff } from "./fleet-tariff";
import { formatTariffAmount, parseTariffAmountCents } from "./tariff-amount";

// The comma is read as a decimal point, so "1.234,56" turns into "1.234.56" and is refused rather
// than guessed at. Spaces may group thousands.
it.each([
  ["12,5", 1250],
  ["12.05", 1205],
  [" 1 234,5 ", 123450],
  ["1.234,56", null],
  ["12.345", null],
  ["", null],
  ["-1", null],
])("reads the price %j as %j cents", (text, cents) => {
  expect(parseTariffAmountCents(text)).toBe(cents);
});

// Nothing is rounded up: 99.9 cents are cut to 99. Negative amounts and NaN fall back to zero.
it.each([
  [1205, "12.05"],
  [0, "0.00"],
  [-5, "0.00"],
  [Number.NaN, "0.00"],
  [99.9, "0.99"],
])("writes %j cents as %s", (cents, text) => {
  expect(formatTariffAmount(cents)).toBe(text);
});

it.each([
  {
    typed: { perKm: "1,20" },
    prices: { baseFareCents: 0, minFareCents: 0, pricePerKmCents: 120 },
    problems: {},
  },
  { typed: { baseFare: "9.90", perKm: "1", minFare: "9.90" }, problems: { minFare: "minimumNotAboveBase" } },
  { typed: { perKm: "0" }, problems: { perKm: "invalidPrice" } },
  {
    typed: { baseFare: "x", minFare: "y" },
    problems: { baseFare: "invalidPrice", perKm: "invalidPrice", minFare: "invalidPrice" },
  },
])("reads $typed", ({ typed, prices = null, problems }) => {
  // Each row lists only the fields that were typed; the others stay empty. A row without `prices`
  // expects null, as any problem withholds all three.
  const draft = { source: "custom" as const, baseFare: "", perKm: "", minFare: "", ...typed };
  expect(readTariffDraft(draft)).toEqual({ prices, problems });
});

it("begins with what is stored, or with what there is", () => {
  // An unknown source counts as the fleet's own. The unset minimum is stored as 0 and comes back
  // as an empty field, not "0.00".
  const stored = toFleetTariff(
    create(FleetTariffSchema, { baseFareCents: 990n, tiers: [{ pricePerKmCents: 120n }], pricingSource: "other" }),
  );
  expect(tariffDraft(stored, true)).toEqual({ source: "custom", baseFare: "9.90", perKm: "1.20", minFare: "" });
  expect(tariffDraft(null, false).source).toBe("custom");
  expect(isStandardTariffUnpriced(stored)).toBe(false);
  expect(isStandardTariffUnpriced({ ...stored, pricingSource: "platform", baseFareCents: 0, tiers: [] })).toBe(true);
});
