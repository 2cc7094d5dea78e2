import type { VehicleTypeAdditionPolicy } from "#app/fleet/settings";

/** Who may add vehicles of a type: nobody, the fleet's office, or its drivers too. */
export const VEHICLE_ADDITION_MODES = ["disabled", "fleet_control", "driver"] as const;
export type VehicleAdditionMode = (typeof VEHICLE_ADDITION_MODES)[number];

/** The mode of each type. Until the fleet has decided, its office adds every type. */
export function additionModes(
  vehicleTypeIds: readonly string[],
  { configured, fleetControlVehicleTypeIds, driverVehicleTypeIds }: VehicleTypeAdditionPolicy,
): Record<string, VehicleAdditionMode> {
  const modeOf = (id: string): VehicleAdditionMode => {
    if (driverVehicleTypeIds.includes(id)) return "driver";
    return !configured || fleetControlVehicleTypeIds.includes(id) ? "fleet_control" : "disabled";
  };
  return Object.fromEntries(vehicleTypeIds.map((id) => [id, modeOf(id)]));
}

/** The modes as they are saved: what drivers add, the office adds too. */
export const toAdditionPolicy = (
  vehicleTypeIds: readonly string[],
  modes: Readonly<Record<string, VehicleAdditionMode>>,
): Omit<VehicleTypeAdditionPolicy, "configured"> => ({
  fleetControlVehicleTypeIds: vehicleTypeIds.filter((id) => (modes[id] ?? "disabled") !== "disabled"),
  driverVehicleTypeIds: vehicleTypeIds.filter((id) => modes[id] === "driver"),
});

/** The types that the office may add; nothing when there is no limit. */
export const addableVehicleTypeIds = (policy: VehicleTypeAdditionPolicy | undefined): string[] | undefined =>
  policy?.configured ? policy.fleetControlVehicleTypeIds : undefined;
