import { type FleetVehicle, FleetVehicleStatus } from "#sdk/gen/vehicles/v1/vehicles_pb";

export type VehicleBlock = "damaged" | "maintenance" | "blocked";

/** The vehicles that an order can be given to, its driver's own ones apart. */
export type AssignmentVehicleChoice = {
  driverVehicles: FleetVehicle[];
  otherVehicles: FleetVehicle[];
  /** The driver's vehicle when he has exactly one. */
  preselected: FleetVehicle | null;
  unavailableVehicles: { vehicle: FleetVehicle; block: VehicleBlock }[];
};

/** Why a vehicle cannot drive now: null when it can, nothing for one that has left the fleet. */
export function assignmentVehicleBlock({ status }: Pick<FleetVehicle, "status">): VehicleBlock | null | undefined {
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
      return null;
  }
}

export function partitionAssignmentVehicles(
  vehicles: readonly FleetVehicle[],
  options: { driverIds: readonly string[]; requestedTypeId?: string },
): AssignmentVehicleChoice {
  const drivers = new Set(options.driverIds);
  const requestedTypeId = options.requestedTypeId?.trim();
  const isOther = ({ vehicleTypeId }: FleetVehicle) => Number(vehicleTypeId !== requestedTypeId);
  const choice: Omit<AssignmentVehicleChoice, "preselected"> = {
    driverVehicles: [],
    otherVehicles: [],
    unavailableVehicles: [],
  };
  for (const vehicle of vehicles.toSorted((a, b) => isOther(a) - isOther(b) || (a.id < b.id ? -1 : 1))) {
    const block = assignmentVehicleBlock(vehicle);
    if (block) choice.unavailableVehicles.push({ vehicle, block });
    else if (block === null) {
      const isDrivers = vehicle.assignedDriverId !== "" && drivers.has(vehicle.assignedDriverId);
      (isDrivers ? choice.driverVehicles : choice.otherVehicles).push(vehicle);
    }
  }
  const [only, second] = choice.driverVehicles;
  return { ...choice, preselected: only && !second ? only : null };
}
