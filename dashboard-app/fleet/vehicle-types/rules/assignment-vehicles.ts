import { type FleetVehicle, FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { VehicleReadinessState } from "../components/fleet-vehicle-compliance-badge";

/** What the choice looks at; null and an empty text both say that nobody drives the vehicle. */
type Assignable = Pick<FleetVehicle, "id" | "vehicleTypeId" | "status"> & { assignedDriverId: string | null };

export type VehicleBlock = "damaged" | "maintenance" | "blocked";

/** The vehicles that an order can be given to, its driver's own ones apart. */
export type AssignmentVehicleChoice<Vehicle extends Assignable = FleetVehicle> = {
  driverVehicles: Vehicle[];
  otherVehicles: Vehicle[];
  /** The driver's vehicle when he has exactly one. */
  preselected: Vehicle | null;
  unavailableVehicles: { vehicle: Vehicle; block: VehicleBlock }[];
};

/** How ready vehicles are, by their ids. */
export type VehicleReadiness = ReadonlyMap<string, { state: VehicleReadinessState }>;

/**
 * Why a vehicle cannot drive now: null when it can, nothing for one that has left the fleet.
 * Expired papers and critical damage show only in its readiness; as long as nobody knows it, the vehicle can be chosen.
 */
export function assignmentVehicleBlock(
  { id, status }: Pick<FleetVehicle, "id" | "status">,
  readiness: VehicleReadiness,
): VehicleBlock | null | undefined {
  switch (status) {
    case FleetVehicleStatus.INACTIVE:
      return undefined;
    case FleetVehicleStatus.DAMAGED:
      return "damaged";
    case FleetVehicleStatus.MAINTENANCE:
      return "maintenance";
    case FleetVehicleStatus.BLOCKED:
      return "blocked";
    default:
      return readiness.get(id)?.state === "blocked" ? "blocked" : null;
  }
}

/**
 * A driver's own vehicles, the others, and those that can't drive. For dispatchers who choose a vehicle before its
 * driver.
 * @public
 */
export function partitionAssignmentVehicles<Vehicle extends Assignable>(
  vehicles: readonly Vehicle[],
  options: { driverIds: readonly string[]; requestedTypeId?: string; readiness: VehicleReadiness },
): AssignmentVehicleChoice<Vehicle> {
  const drivers = new Set(options.driverIds);
  const requestedTypeId = options.requestedTypeId?.trim();
  const isOther = ({ vehicleTypeId }: Vehicle) => Number(vehicleTypeId !== requestedTypeId);
  const choice: Omit<AssignmentVehicleChoice<Vehicle>, "preselected"> = {
    driverVehicles: [],
    otherVehicles: [],
    unavailableVehicles: [],
  };
  for (const vehicle of vehicles.toSorted((a, b) => isOther(a) - isOther(b) || (a.id < b.id ? -1 : 1))) {
    const block = assignmentVehicleBlock(vehicle, options.readiness);
    if (block) choice.unavailableVehicles.push({ vehicle, block });
    else if (block === null) {
      const isDrivers = vehicle.assignedDriverId && drivers.has(vehicle.assignedDriverId);
      (isDrivers ? choice.driverVehicles : choice.otherVehicles).push(vehicle);
    }
  }
  const [only, second] = choice.driverVehicles;
  return { ...choice, preselected: only && !second ? only : null };
}
