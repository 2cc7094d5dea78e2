/*
 * Draws a vehicle for a list row, with a fallback for each part that may be missing: initials for
 * the photo, the label for the plate, the type's name for the catalogue name.
 */
import { LicensePlate, type VehicleFieldPolicy } from "#app/fleet/vehicle-types";
import { useRemotePicture } from "#app/runtime";
import { SafeImage } from "#ui/media";
import type { FleetVehicle } from "../rules/fleet-vehicle";
import { catalogueName, vehicleDetails } from "../rules/vehicle-label";

type VehicleCellProps = { vehicle: FleetVehicle; label: string; typeName: string; policy: VehicleFieldPolicy };

/** A vehicle in a row of a list: its photo, its plate, and what it is. */
export function VehicleCell({ vehicle, label, typeName, policy }: VehicleCellProps) {
  // Hooks must run at each render, so this one is called even for a vehicle without a photo; the
  // choice is made further down.
  const photo = useRemotePicture(vehicle.photoUrl);
  // An empty catalogue name gives way to the type's name as well. Its first two letters stand in
  // for a photo, so "Van" gives "VA".
  const name = catalogueName(vehicle) || typeName;
  return (
    <span className="flex min-w-0 items-center gap-3">
      <span
        aria-hidden="true"
        className="flex h-11 w-16 shrink-0 items-center justify-center overflow-hidden rounded-md bg-trovela-surface font-semibold text-trovela-grey text-xs"
      >
        {vehicle.photoUrl ? (
          <SafeImage src={photo} alt="" width={64} height={44} className="size-full object-cover" />
        ) : (
          name.slice(0, 2).toUpperCase()
        )}
      </span>
      <span className="flex min-w-0 flex-col gap-0.5">
        {vehicle.licensePlate ? (
          <LicensePlate plate={vehicle.licensePlate} country={vehicle.licensePlateCountry} />
        ) : (
          <span className="truncate font-medium">{label}</span>
        )}
        <span className="truncate text-sm text-trovela-grey">{vehicleDetails(vehicle, typeName, policy)}</span>
      </span>
    </span>
  );
}
