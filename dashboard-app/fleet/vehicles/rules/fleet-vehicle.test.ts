/*
 * Checks how vehicle messages become plain records, how creation and change requests are built,
 * and how eligibility turns into a readiness state. Messages come from `create`, which fills in
 * protobuf defaults, so the readers meet fields nobody set just as they would in a received
 * message. The last test covers how ids are grouped into readiness requests.
 */
import { create } from "@bufbuild/protobuf";
import { describe, expect, it } from "vitest";
import {
  DispatchEligibilityBlocker,
  FleetVehicleDispatchEligibilitySchema,
  FleetVehicleSchema,
  VehicleEnergyClass,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { toCreateRequest, toFleetVehicle, toVehiclePatch } from "./fleet-vehicle";
import { toEligibility } from "./vehicle-care";
import { deriveFleetVehicleReadiness, readinessBatches } from "./vehicle-readiness";

describe("a vehicle", () => {
  it("tells what was never given from a zero that counts", () => {
    // Capacity is not set here and defaults to 0, which reads as null, just like the explicit year
    // of 0. The payload keeps its 0 because only a missing value is null for that field.
    const vehicle = toFleetVehicle(
      create(FleetVehicleSchema, {
        year: 0,
        maxPayloadKg: 0,
        createdAt: { seconds: 60n },
        equipmentIds: ["tail_lift"],
      }),
    );
    expect(vehicle).toMatchObject({
      year: null,
      capacityCubicMeters: null,
      assignedDriverId: null,
      maxPayloadKg: 0,
      palletSlots: null,
      createdAt: new Date(60_000),
      updatedAt: null,
      equipmentIds: ["tail_lift"],
    });
  });

  it("is created with what was given", () => {
    // Null and undefined are both dropped before sending, while a payload of 0 stays. The energy
    // class is filled in because none was given.
    expect(toCreateRequest({ organizationId: "o", year: null, maxPayloadKg: 0, photoUrl: undefined })).toEqual({
      organizationId: "o",
      maxPayloadKg: 0,
      energyClass: VehicleEnergyClass.UNKNOWN,
    });
  });

  // Null takes three routes: a substitute value for pallet slots and energy class, a snake_case
  // path in `clearedFields` for ordinary fields, and nothing at all for an upload token. A new
  // plate without a country sends an empty country along.
  it.each([
    { changes: { color: "red" }, patch: { color: "red" } },
    { changes: { palletSlots: null, energyClass: null }, patch: { palletSlots: 0, energyClass: 1 } },
    { changes: { year: null, seatCount: 3 }, patch: { seatCount: 3, clearedFields: { paths: ["year"] } } },
    {
      changes: { consumptionKwhPer100Km: null, photoUploadToken: null },
      patch: { clearedFields: { paths: ["consumption_kwh_per_100_km"] } },
    },
    { changes: { licensePlate: "K-RT 1" }, patch: { licensePlate: "K-RT 1", licensePlateCountry: "" } },
    { changes: { equipmentIds: [] }, patch: { equipmentIds: { ids: [] } } },
  ])("is changed by $changes", ({ changes, patch }) => expect(toVehiclePatch(changes)).toEqual(patch));
});

const { VEHICLE_BLOCKED, REQUIRED_DOCUMENT_REJECTED } = DispatchEligibilityBlocker;

it.each([
  { state: "ready", eligibility: { eligible: true } },
  { state: "warning", eligibility: { eligible: true, warningReasons: [REQUIRED_DOCUMENT_REJECTED] } },
  { state: "blocked", eligibility: { eligible: false } },
  { state: "blocked", eligibility: { eligible: true, blockingReasons: [VEHICLE_BLOCKED] } },
  { state: "unknown", eligibility: { eligible: true }, failed: true },
  { state: "unknown", eligibility: null },
])("is $state with $eligibility", ({ state, eligibility, failed }) => {
  // A null eligibility stays null. Otherwise `create` supplies empty reason lists, whose lengths
  // the derivation reads.
  const known = eligibility && toEligibility(create(FleetVehicleDispatchEligibilitySchema, eligibility));
  expect(deriveFleetVehicleReadiness({ eligibility: known, failed }).state).toBe(state);
});

it("asks about each vehicle once, in a fixed order and a hundred at a time", () => {
  // Trimming leaves b, a and b; the duplicate goes and sorting gives a, b.
  expect(readinessBatches([" b", "a", "", "b "])).toEqual([["a", "b"]]);
  // 150 ids need two requests, since 150 / 100 rounds up to 2.
  const fleet = Array.from({ length: 150 }, (_, index) => `v${index}`);
  expect(readinessBatches(fleet).map(({ length }) => length)).toEqual([100, 50]);
});
