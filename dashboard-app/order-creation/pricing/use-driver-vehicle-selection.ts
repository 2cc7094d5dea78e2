import { useEffect, useState } from "react";
import type { FleetVehicle } from "#app/fleet/vehicles";

type Pick = { driverId: string; vehicleId: string };

/** Lets the vehicle follow its driver until the dispatcher picks another one for him. */
export function useDriverVehicleSelection({
  driverId,
  driverUserId,
  vehicles,
  vehiclesReady,
  initial,
}: {
  driverId: string;
  /** Vehicles name their driver by the member or by the user. */
  driverUserId: string;
  vehicles: readonly FleetVehicle[];
  vehiclesReady: boolean;
  /** What was picked before. */
  initial?: Pick;
}) {
  const [picked, setPicked] = useState<Pick | null>(initial?.vehicleId ? initial : null);
  const assignedVehicle = driverId
    ? vehicles.find(({ assignedDriverId }) => assignedDriverId && [driverId, driverUserId].includes(assignedDriverId))
    : undefined;
  const isPickGone = vehiclesReady && picked !== null && !vehicles.some(({ id }) => id === picked.vehicleId);
  const isPickOff = picked !== null && (picked.driverId !== driverId || isPickGone);

  useEffect(() => {
    if (isPickOff) setPicked(null);
  }, [isPickOff]);

  const ownPick = picked && !isPickOff ? picked.vehicleId : undefined;
  return {
    vehicleId: driverId ? (ownPick ?? assignedVehicle?.id ?? "") : "",
    assignedVehicle,
    selectVehicle: (vehicleId: string) => setPicked({ driverId, vehicleId }),
    restoreSelection: (forDriverId = "", vehicleId = "") =>
      setPicked(vehicleId ? { driverId: forDriverId, vehicleId } : null),
  };
}
