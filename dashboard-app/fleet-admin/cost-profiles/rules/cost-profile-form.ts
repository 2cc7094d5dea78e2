/*
 * Translates a cost profile between its stored form, in whole cents and basis points, and the form
 * that is typed, in euros and percent. The editor's values start from `costProfileForm`, are
 * checked by `costProfileProblems` and go back through `toCostProfile`. An empty string marks an
 * amount not yet given, which is different from a cost of zero.
 */
import { create } from "@bufbuild/protobuf";
import { type CarrierCostProfile, CarrierCostProfileSchema } from "#sdk/gen/pricing/v1/carrier_costing_pb";

/**
 * This list drives the type, both conversions and the check for missing amounts, so an amount
 * added here takes part in all of them.
 */
export const COST_AMOUNTS = [
  "vehicleCostPerKmCents",
  "driverCostPerHourCents",
  "fixedCostPerOrderCents",
  "fuelCostPerUnitCents",
  "electricityCostPerKwhCents",
] as const;
export type CostAmount = (typeof COST_AMOUNTS)[number];

/** A cost profile as it is typed: amounts in euros, the margin in percent. */
export type CostProfileForm = Record<CostAmount, number | ""> & {
  name: string;
  marginPercent: number | null;
  isDefault: boolean;
};

const USUAL_MARGIN_PERCENT = 20;

/**
 * `forceDefault` counts for a new profile only: a stored one keeps its own flag, even when that is
 * false.
 */
export function costProfileForm(profile: CarrierCostProfile | null, forceDefault: boolean): CostProfileForm {
  // 32n cents become 0.32 €.
  const amounts = COST_AMOUNTS.map((name) => [name, profile ? Number(profile[name]) / 100 : ""]);
  return {
    name: profile?.name ?? "",
    ...(Object.fromEntries(amounts) as Record<CostAmount, number | "">),
    marginPercent: profile ? profile.targetMarginBasisPoints / 100 : USUAL_MARGIN_PERCENT,
    isDefault: profile?.isDefault ?? forceDefault,
  };
}

export type CostProfileProblem = "name" | "margin" | CostAmount;

export function costProfileProblems(form: CostProfileForm): CostProfileProblem[] {
  const { name, marginPercent } = form;
  const problems: CostProfileProblem[] = name.trim() ? [] : ["name"];
  problems.push(...COST_AMOUNTS.filter((amount) => form[amount] === ""));
  // Both ends are allowed, so 0 and 95 pass while 96 is reported.
  if (marginPercent === null || marginPercent < 0 || marginPercent > 95) problems.push("margin");
  return problems;
}

export function toCostProfile(form: CostProfileForm, profile: CarrierCostProfile | null): CarrierCostProfile {
  // `toFixed(4)` removes floating-point noise before rounding: 1.005 * 100 gives
  // 100.49999999999999, then 100.5, then 101 cents. An empty amount would become 0 here, so the
  // problems have to be checked before.
  const amounts = COST_AMOUNTS.map((name) => [name, BigInt(Math.round(Number((Number(form[name]) * 100).toFixed(4))))]);
  // The version is not copied over; a save passes it separately as the expected version.
  return create(CarrierCostProfileSchema, {
    id: profile?.id ?? "",
    name: form.name.trim(),
    currencyCode: "EUR",
    ...(Object.fromEntries(amounts) as Record<CostAmount, bigint>),
    targetMarginBasisPoints: Math.round((form.marginPercent ?? 0) * 100),
    isDefault: form.isDefault,
  });
}

/** The same profile, as the one that is taken when none is named. */
export const withDefaultFlag = (profile: CarrierCostProfile, isDefault: boolean): CarrierCostProfile => ({
  ...profile,
  currencyCode: profile.currencyCode || "EUR",
  isDefault,
});
