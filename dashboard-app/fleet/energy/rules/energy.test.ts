/*
 * Checks the analysis, the route fit and the form with numbers that sit on and beside their
 * limits. Receipts are built as protobuf messages and go through toEnergyReport, so the analysis
 * cases also depend on how empty fields and bigint amounts are read. Nothing is rendered and no
 * request is sent.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { FleetEnergyReportSchema, FleetEnergyType, RouteReadinessStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { analyseFleetEnergy } from "./energy-analysis";
import { energyFormProblems, newEnergyForm, toEnergyReportRequest } from "./energy-form";
import { toEnergyReport } from "./energy-report";
import { estimateRouteFit, toRouteFit } from "./route-fit";

const { DIESEL, ELECTRICITY, ADBLUE } = FleetEnergyType;
/**
 * An odometer of 0 is the message's empty value and stands for a receipt without a reading.
 */
const receipt = (
  fleetVehicleId: string,
  energyType: FleetEnergyType,
  cents: number,
  odometerValue = 0,
  quantity = 10,
) =>
  toEnergyReport(
    create(FleetEnergyReportSchema, {
      fleetVehicleId,
      energyType,
      quantity,
      odometerValue,
      grossAmountCents: BigInt(cents),
    }),
  );

// 25_000 and 24_999 cents lie on both sides of the replacement limit. The last case also sums to
// 24_999, but its readings give 200 km, which turns the advice from collecting readings to
// monitoring.
it.each([
  { name: "only electricity, however dear", reports: [receipt("v", ELECTRICITY, 90_000)], is: "already_electrifying" },
  { name: "fuel for 250 €", reports: [receipt("v", DIESEL, 25_000)], is: "replace_candidate" },
  { name: "fuel for less", reports: [receipt("v", DIESEL, 24_999)], is: "collect_odometer" },
  {
    name: "fuel for less and two readings",
    reports: [receipt("v", DIESEL, 10_000, 100), receipt("v", DIESEL, 14_999, 300)],
    is: "monitor",
  },
])("$name: $is", ({ reports, is }) => {
  expect(analyseFleetEnergy(reports).vehicleRows[0]?.recommendation).toBe(is);
});

it("counts only what was spent on known kilometres for their price", () => {
  const analysis = analyseFleetEnergy([
    receipt("measured", DIESEL, 5_000, 1_000),
    receipt("measured", DIESEL, 5_000, 1_500),
    receipt("measured", ADBLUE, 900),
    receipt("unread", DIESEL, 40_000),
    receipt("electric", ELECTRICITY, 2_000, 100),
    receipt("electric", ELECTRICITY, 2_000, 300),
  ]);
  // The measured vehicle drove 500 km for 10_000 cents, without the 900 for AdBlue, and the
  // electric one 200 km for 4_000. Together that is 14_000 over 700 km, or 20 cents. The 40_000 of
  // the unread vehicle appear in the fuel spend and make it the one candidate, but enter no price.
  expect(analysis).toMatchObject({
    fossilSpendCents: 50_000,
    electricSpendCents: 4_000,
    knownDistanceKm: 700,
    costPerKmCents: 20,
    fossilCostPerKmCents: 20,
    electricCostPerKmCents: 20,
    electricVehicleCount: 1,
    replacementCandidateCount: 1,
  });
  // Sorted by fuel spend: 40_000, 10_000 and 0. The AdBlue receipt is part of the count of 3.
  expect(analysis.vehicleRows.map(({ vehicleId, reportCount }) => [vehicleId, reportCount])).toEqual([
    ["unread", 1],
    ["measured", 3],
    ["electric", 2],
  ]);
  expect(analyseFleetEnergy([])).toMatchObject({ costPerKmCents: null, vehicleRows: [] });
});

/**
 * 54 kWh over 200 km are 27 per 100 km, close to the assumed 28 but distinct from it.
 */
const measured = { electricKwh: 54, distanceKm: 200 };
// With a range of 220 km, 200 km leave 20 and 201 leave 19, the edge of high risk; 170 leave 50
// and 171 leave 49, the edge of a thin reserve. The 56 kWh are 200 km at the assumed 28.
it.each([
  { row: measured, km: 0, status: "unknown", detail: "selectVehicle" },
  { row: { electricKwh: 0, distanceKm: 200 }, km: 100, status: "unknown", detail: "noChargingEvidence" },
  { row: { electricKwh: 54, distanceKm: 0 }, km: 200, status: "risky", detail: "defaultConsumption", kwh: 56 },
  { row: { electricKwh: 54, distanceKm: 0 }, km: 201, status: "high_risk", detail: "highRisk" },
  { row: measured, km: 170, status: "fit", detail: "fit" },
  { row: measured, km: 171, status: "risky", detail: "thinReserve" },
])("$km km with $row: $status", ({ row, km, status, detail, kwh }) => {
  const fit = estimateRouteFit(row, km);
  expect(fit).toMatchObject({ status, detailKey: `routeFit.details.${detail}` });
  if (kwh) expect(fit.estimatedKwh).toBe(kwh);
});

it("takes over what the platform says of a route", () => {
  const readiness = { recommendation: null, reasons: ["Cold"], estimatedEnergyKwh: 0, estimatedReserveKm: 40 };
  // The reserve of 40 is dropped because the practical range is 0, and the first reason stands in
  // for the missing recommendation.
  expect(toRouteFit({ ...readiness, status: RouteReadinessStatus.RISKY, practicalRangeKm: 0 })).toEqual({
    status: "risky",
    labelKey: "routeFit.labels.risky",
    detailKey: "routeFit.details.unknown",
    detail: "Cold",
    estimatedKwh: null,
    reserveKm: null,
  });
});

it("hands in a receipt once it is complete", () => {
  // The blank country checks that the request falls back to DE after trimming.
  const form = { ...newEnergyForm(new Date("2026-03-01T09:00Z")), vendorCountry: " " };
  expect(energyFormProblems({ ...form, quantity: 0, occurredAt: "" })).toEqual([
    "vehicleRequired",
    "quantityPositive",
    "costNonNegative",
    "occurredAtRequired",
  ]);
  const complete = { ...form, vehicleId: " v1 ", energyType: ELECTRICITY, quantity: 40.5, grossAmount: 19.99 };
  expect(energyFormProblems(complete)).toEqual([]);
  // The date went from UTC to local text and back, and has to arrive at the same second.
  expect(toEnergyReportRequest(complete, "org")).toMatchObject({
    fleetVehicleId: "v1",
    quantityUnit: 2,
    vendorCountry: "DE",
    grossAmountCents: 1999n,
    occurredAt: { seconds: 1772355600n },
  });
});
