/*
 * Joins two readings, vehicles and vehicle types, into a lookup from driver to icon.
 */
import { useMemo } from "react";
import { useVehicleTypes } from "#app/fleet/vehicle-types";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { vehicleTypeIconSource } from "#app/orders";

/** The picture of the vehicle that each driver has, by his user id. */
export function useDriverVehicleIcons(organizationId: string): ReadonlyMap<string, string> {
  const { vehicles } = useAllFleetVehicles(organizationId);
  const { data: types } = useVehicleTypes();
  return useMemo(() => {
    // Before the types arrive this map is empty, and so is the result.
    const icons = new Map(types?.map((type) => [type.id, vehicleTypeIconSource(type)]));
    return new Map(
      vehicles.flatMap(({ assignedDriverId, vehicleTypeId }) => {
        // A vehicle without a driver or a known type adds nothing; of two with the same driver,
        // the later wins.
        const icon = icons.get(vehicleTypeId);
        return assignedDriverId && icon ? [[assignedDriverId, icon] as const] : [];
      }),
    );
  }, [vehicles, types]);
}
