import { assignmentVehicleBlock, type VehicleReadiness } from "#app/fleet/vehicle-types";
import type { FleetVehicle } from "#app/fleet/vehicles";

/** Why a vehicle cannot be chosen: of another kind, not ready, or with somebody else. */
export type VehicleBlockKind = "type" | "equipment" | "status" | "driver";

export type AssignVehicles = {
  driverVehicles: FleetVehicle[];
  otherVehicles: FleetVehicle[];
  unavailableVehicles: { vehicle: FleetVehicle; block: VehicleBlockKind }[];
};

type Wanted = { wantedTypeId: string; readiness: VehicleReadiness };

const suits = ({ vehicleTypeId }: FleetVehicle, wantedTypeId: string) =>
  !wantedTypeId || vehicleTypeId === wantedTypeId;

/** The fleet's vehicles as a choice for one driver on one order. His own ones are his to take, whatever their kind. */
export function sortAssignVehicles(
  vehicles: readonly FleetVehicle[],
  { driverIds, wantedTypeId, readiness }: Wanted & { driverIds: readonly string[] },
): AssignVehicles {
  const sorted: AssignVehicles = { driverVehicles: [], otherVehicles: [], unavailableVehicles: [] };
  for (const vehicle of vehicles) {
    const status = assignmentVehicleBlock(vehicle, readiness);
    if (status === undefined) continue;
    const { assignedDriverId } = vehicle;
    const isOwn = Boolean(assignedDriverId) && driverIds.includes(assignedDriverId ?? "");
    if (!isOwn && !suits(vehicle, wantedTypeId)) sorted.unavailableVehicles.push({ vehicle, block: "type" });
    else if (status !== null) sorted.unavailableVehicles.push({ vehicle, block: "status" });
    else if (isOwn) sorted.driverVehicles.push(vehicle);
    else if (assignedDriverId) sorted.unavailableVehicles.push({ vehicle, block: "driver" });
    else sorted.otherVehicles.push(vehicle);
  }
  return sorted;
}

/** Whether a driver has a vehicle that suits the order and may drive; nothing when he has none at all. */
export function driverVehiclesFit(
  vehicles: readonly FleetVehicle[],
  { wantedTypeId, readiness }: Wanted,
): (driverIds: readonly string[]) => boolean | undefined {
  const byDriver = new Map<string, boolean>();
  for (const vehicle of vehicles) {
    const driverId = vehicle.assignedDriverId;
    const block = assignmentVehicleBlock(vehicle, readiness);
    if (!driverId || block === undefined) continue;
    byDriver.set(driverId, byDriver.get(driverId) || (block === null && suits(vehicle, wantedTypeId)));
  }
  return (driverIds) => {
    const own = driverIds.flatMap((id) => byDriver.get(id) ?? []);
    return own.length > 0 ? own.includes(true) : undefined;
  };
}
