/*
 * Checks the three answers of `driverVehiclesFit`: true for a vehicle that suits, false when the
 * driver's vehicles do not, and undefined when none counts as his. Each row builds a small fleet
 * and asks for a truck on behalf of one driver.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { toFleetVehicle } from "#app/fleet/vehicles";
import { FleetVehicleSchema, FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { driverVehiclesFit } from "./assign-vehicles";

const { OPERATIONAL: status, INACTIVE } = FleetVehicleStatus;
const van = { id: "van", vehicleTypeId: "van", assignedDriverId: "ayla", status };
const truck = { ...van, id: "truck", vehicleTypeId: "truck" };

it.each([
  { name: "the wanted truck", vehicles: [van, truck], fits: true },
  { name: "only a van", vehicles: [van], fits: false },
  { name: "a truck with expired papers", vehicles: [{ ...truck, id: "expired" }], fits: false },
  { name: "a truck that has left the fleet", vehicles: [{ ...truck, status: INACTIVE }], fits: undefined },
  { name: "a colleague's truck", vehicles: [{ ...truck, assignedDriverId: "marek" }], fits: undefined },
])("answers $fits for a driver with $name", ({ vehicles, fits }) => {
  const fleet = vehicles.map((vehicle) => toFleetVehicle(create(FleetVehicleSchema, vehicle)));
  // Only the id "expired" has an entry, so the plain van and truck show that a vehicle missing
  // from this map is not blocked.
  const readiness = new Map([["expired", { state: "blocked" as const }]]);
  expect(driverVehiclesFit(fleet, { wantedTypeId: "truck", readiness })(["member-ayla", "ayla"])).toBe(fits);
});
