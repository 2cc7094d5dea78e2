import { formatLicensePlate, type VehicleFieldPolicy } from "#app/fleet/vehicle-types";
import { joinFacts } from "#sdk/locale";
import type { FleetVehicle } from "./fleet-vehicle";

type Named = Pick<FleetVehicle, "brandName" | "modelName" | "licensePlate" | "licensePlateCountry" | "year">;

/** Maker and model, as far as they are known. */
export const catalogueName = ({ brandName, modelName }: Pick<Named, "brandName" | "modelName">): string =>
  [brandName, modelName].filter(Boolean).join(" ");

export const plateLabel = ({
  licensePlate,
  licensePlateCountry,
}: Pick<Named, "licensePlate"> & Partial<Pick<Named, "licensePlateCountry">>): string =>
  licensePlate && formatLicensePlate(licensePlate, licensePlateCountry);

/** How people call a vehicle: by its plate, else by what it is. */
export const vehicleLabel = (vehicle: Named, typeName = ""): string =>
  plateLabel(vehicle) || catalogueName(vehicle) || typeName;

/** What tells vehicles apart below their plates. */
export function vehicleDetails(vehicle: Named, typeName: string, policy: VehicleFieldPolicy): string {
  const name = policy.catalogIdentity ? catalogueName(vehicle) : "";
  const instead = policy.licensePlate && vehicle.licensePlate ? typeName : "";
  const year = policy.year && vehicle.year ? String(vehicle.year) : "";
  return joinFacts([name || instead, year]) || "—";
}
