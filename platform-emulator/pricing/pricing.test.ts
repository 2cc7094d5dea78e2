/*
 * Pins the tier and minimum arithmetic of fareFor and the rounding and limits of insurancePremium.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { FleetTariffSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import { insurancePremium } from "./cargo-insurance";
import { fareFor } from "./fare";

const tariff = create(FleetTariffSchema, {
  baseFareCents: 1000n,
  minFareCents: 3000n,
  tiers: [
    { startMeters: 0, endMeters: 10_000, pricePerKmCents: 200n },
    { startMeters: 10_000, pricePerKmCents: 100n },
  ],
});

// 4 km make 1,000 + 4 × 200 = 1,800, raised to 3,000. 10 km reach 3,000 by themselves, so the
// minimum is not reported as applied. 25 km make 1,000 + 2,000 + 15 × 100 = 4,500.
it.each([
  { meters: 4_000, cents: 3000n, minimum: true },
  { meters: 10_000, cents: 3000n, minimum: false },
  { meters: 25_000, cents: 4500n, minimum: false },
])("$meters m cost $cents cents", ({ meters, cents, minimum }) => {
  const fare = fareFor(tariff, meters);
  expect([fare.cents, fare.breakdown.minFareApplied]).toEqual([cents, minimum]);
});

it.each([
  [0n, 0n],
  [100_000n, 790n],
  [158_100n, 791n],
  [5_000_000n, 25_000n],
])("insuring %s cents costs %s", (value, premium) => {
  expect(insurancePremium(value)).toBe(premium);
});

// One cent above the last value that the table accepts.
it("insures no more than 50,000 euros", () => {
  expect(() => insurancePremium(5_000_001n)).toThrow("this value cannot be insured");
});
