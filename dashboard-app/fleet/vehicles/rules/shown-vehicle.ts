import type { FleetVehicle } from "./fleet-vehicle";

/** What a caller already knows of a vehicle: its id at least. */
export type KnownVehicle = Partial<FleetVehicle> & { label?: string | null };

const KEPT = [
  "id",
  "organizationId",
  "licensePlate",
  "maskedPlate",
  "brandName",
  "modelName",
  "photoUrl",
  "secondaryPhotoUrl",
] as const;

/** The vehicle to show: what has been fetched, over what was known before. */
export function shownVehicle(
  known: KnownVehicle | null | undefined,
  fetched: FleetVehicle | null | undefined,
): KnownVehicle | null {
  if (!known && !fetched) return null;
  const kept = KEPT.map((name) => [name, fetched?.[name] || known?.[name] || null]);
  return { ...known, ...fetched, ...Object.fromEntries(kept), label: fetched ? null : (known?.label ?? null) };
}
