import { useVehicleTypes } from "#app/fleet/vehicle-types";

/** Shows nothing: keeps the vehicle types at hand for the pages that need them. */
export function VehicleTypesReady() {
  useVehicleTypes();
  return null;
}
