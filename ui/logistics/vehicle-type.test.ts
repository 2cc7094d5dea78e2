/*
 * Checks the pure helpers behind the cards: picture choice, fact switches and plan prices.
 */
import { expect, it } from "vitest";
import { planPrice } from "./plan-price";
import { VEHICLE_DETAIL_FIELDS, vehicleFacts, vehicleIconSource } from "./vehicle-type";

/**
 * Has no load area or description, so the default switches leave just payload and pallets.
 */
const van = { id: "van", name: "Van, long", maxWeight: "1.2 t", palletsLabel: "4", modelExamples: "Halvar L3" };
const labels = { pallets: "pallets", palletsShort: "plt" };

// A path of spaces counts as missing, and markup is trimmed before it is encoded.
it.each([
  { vehicle: { ...van, iconPath: "  ", iconUrl: " /van.png " }, source: "/van.png" },
  { vehicle: { ...van, svgIcon: " <svg/> " }, source: "data:image/svg+xml;utf8,%3Csvg%2F%3E" },
  { vehicle: van, source: undefined },
])("takes the first picture there is: $source", ({ vehicle, source }) => {
  expect(vehicleIconSource(vehicle)).toBe(source);
});

it("shows the facts that are switched on", () => {
  const shown = (fields = {}) =>
    Object.values(vehicleFacts(van, { ...VEHICLE_DETAIL_FIELDS, ...fields }, labels)).filter(Boolean);
  // The order is that of the keys vehicleFacts returns: payload, short pallets, long pallets.
  expect(shown()).toEqual(["1.2 t", "4 plt", "4 pallets"]);
  expect(shown({ specs: false })).toEqual([]);
  expect(shown({ specs: false, modelExamples: true })).toEqual(["Halvar L3"]);
});

// 149,000 / 12 rounds to 12,417, and 12 × 14,900 = 178,800 leaves a saving of 29,800. A year at
// 200,000 costs more than that, so the saving stops at 0. Bigint and number amounts both occur.
it.each([
  { billing: "monthly", yearCents: 149_000n, price: [14_900, 0, 0] },
  { billing: "annual", yearCents: 149_000n, price: [12_417, 149_000, 29_800] },
  { billing: "annual", yearCents: 200_000, price: [16_667, 200_000, 0] },
  { billing: "annual", yearCents: 0, price: [14_900, 0, 0] },
] as const)("prices $yearCents cents a year, billed $billing", ({ billing, yearCents, price }) => {
  const { perMonthCents, annualCents, annualSavingCents } = planPrice(
    { monthlyAmountCents: 14_900, annualAmountCents: yearCents },
    billing,
  );
  expect([perMonthCents, annualCents, annualSavingCents]).toEqual(price);
});
