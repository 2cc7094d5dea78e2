/*
 * Checks the way from a stored profile to the typed form and back, with the rounding to cents, and
 * which fields are reported as missing or out of range.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { CarrierCostProfileSchema } from "#sdk/gen/pricing/v1/carrier_costing_pb";
import { costProfileForm, costProfileProblems, toCostProfile } from "./cost-profile-form";

/**
 * Amounts left out here take the protobuf default of 0n, so the form shows them as 0 and not as
 * unanswered.
 */
const stored = create(CarrierCostProfileSchema, {
  id: "vans",
  name: "Vans",
  vehicleCostPerKmCents: 32n,
  targetMarginBasisPoints: 1250,
  isDefault: true,
  version: 4n,
});

// 0.125 € is 12.5 cents and rounds up to 13. 1.005 * 100 is slightly below 100.5 in floating
// point, so rounding it directly would give 100.
it.each([
  { typed: 0.125, cents: 13n },
  { typed: 1.5, cents: 150n },
  { typed: 1.005, cents: 101n },
  { typed: 0, cents: 0n },
])("stores $typed € as $cents cents", ({ typed, cents }) => {
  const form = costProfileForm(stored, false);
  expect(toCostProfile({ ...form, vehicleCostPerKmCents: typed }, stored)).toMatchObject({
    id: "vans",
    currencyCode: "EUR",
    vehicleCostPerKmCents: cents,
    targetMarginBasisPoints: 1250,
    isDefault: true,
  });
});

it("begins a new profile with a margin of 20 % and asks for everything else", () => {
  const form = costProfileForm(null, true);
  expect(form).toMatchObject({ marginPercent: 20, isDefault: true, fuelCostPerUnitCents: "" });
  // The six are the name and the five amounts; the margin is already filled in.
  expect(costProfileProblems(form)).toHaveLength(6);
  expect(costProfileProblems({ ...costProfileForm(stored, false), marginPercent: 96 })).toEqual(["margin"]);
});
