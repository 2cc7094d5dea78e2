/*
 * Keeps the vehicle of a fleet's own order in step with its driver. The hook derives from the
 * draft and the loaded vehicles which one should count, and an effect writes it back through
 * onChange where the draft says otherwise. The helpers that find a usual vehicle and turn it into
 * fields also serve the assignment of a driver whom an e-mail asks for.
 */
import { useEffect, useEffectEvent } from "react";
import { assignmentVehicleBlock } from "#app/fleet/vehicle-types";
import { type FleetVehicle, useAllFleetVehicles } from "#app/fleet/vehicles";
import { type TourChoices, vehicleLabel } from "#app/tours";
import type { InternalOrderInputs } from "./internal-order-inputs";

type Vehicles = Pick<TourChoices, "vehicles" | "readiness">;

const canDrive = (vehicle: FleetVehicle, { readiness }: Vehicles) =>
  assignmentVehicleBlock(vehicle, readiness) === null;

/** The vehicle that somebody usually drives, if it can drive now. Vehicles name their driver by the member or by the user. */
export const usualVehicle = (
  { memberId, userId }: { memberId: string; userId: string },
  choices: Vehicles,
): FleetVehicle | undefined =>
  choices.vehicles.find(
    (vehicle) =>
      vehicle.assignedDriverId && [memberId, userId].includes(vehicle.assignedDriverId) && canDrive(vehicle, choices),
  );

/**
 * No vehicle gives "", which means none on purpose. It differs from the undefined of driverFields,
 * which leaves the vehicle open to follow the driver.
 */
export const vehicleFields = (vehicle: FleetVehicle | undefined): InternalOrderInputs => ({
  internalFleetVehicleId: vehicle?.id ?? "",
  internalFleetVehicleLabel: vehicle ? vehicleLabel(vehicle) : "",
});

/** Lets the vehicle follow its driver until the dispatcher picks another one for him, or none. The draft keeps the choice. */
export function useDriverVehicleSelection(
  organizationId: string,
  { internalDriverId: memberId = "", internalDriverUserId: userId = "", internalFleetVehicleId }: InternalOrderInputs,
  choices: TourChoices,
  onChange: (inputs: InternalOrderInputs) => void,
) {
  const { hasNextPage, isFetchNextPageError: hasFailed } = useAllFleetVehicles(organizationId);
  const find = (vehicleId: string | undefined) => choices.vehicles.find(({ id }) => id === vehicleId);
  const picked = find(internalFleetVehicleId);
  // While pages are still to come, a vehicle that is not found may be on one of them, so the
  // choice stays.
  const canStay = internalFleetVehicleId === "" || hasNextPage || (picked && canDrive(picked, choices));
  const followed = usualVehicle({ memberId, userId }, choices)?.id ?? "";
  // If "v1" was picked but can no longer drive, the usual "v2" takes over. A chosen "" stays,
  // since ?? does not replace it, and without a driver there is no vehicle.
  const vehicleId = memberId ? ((canStay ? internalFleetVehicleId : undefined) ?? followed) : "";

  const selectVehicle = (id: string) => onChange(vehicleFields(find(id)));
  const follow = useEffectEvent(selectVehicle);
  // Undefined and "" count as equal here, so a driver without a usual vehicle causes no write.
  const isOff = !hasNextPage && vehicleId !== (internalFleetVehicleId ?? "");
  useEffect(() => {
    // The effect event sees the latest onChange and vehicles without making them dependencies.
    if (isOff) follow(vehicleId);
  }, [isOff, vehicleId]);
  return { vehicleId, selectVehicle, hasFailed };
}
