import { formatLicensePlate } from "#app/fleet/vehicle-types";
import type { VehicleImport } from "#app/fleet/vehicles";
import { normalizePlateCountry } from "#sdk/forms";
import type { ListedVehicle } from "../data/read-fleet-setup-list";
import { type BrandModels, brandModelKey } from "./brand-models";

export type VehicleIssue = "color_missing" | "plate_missing" | "brand_model_unknown" | "type_unclear" | "invalid";

/** What the platform's word about a row means for whoever reviews it. */
export function classifyVehicleIssue(message: string, isModelUnknown: boolean): VehicleIssue {
  const text = message.toLowerCase();
  const says = (...words: string[]) => words.some((word) => text.includes(word));
  // The colour of a plate is a matter of colour.
  if (says("color")) return "color_missing";
  if (says("license", "plate")) return "plate_missing";
  if (says("brand", "model") || isModelUnknown) return "brand_model_unknown";
  return says("vehicle_type", "vehicle type") ? "type_unclear" : "invalid";
}

type Described = Pick<ListedVehicle, "row" | "typeText" | "brand" | "model">;

/** Rows that say the same about their vehicle have the same type. */
export const typeGroupKey = ({ row, typeText, brand, model }: Described): string =>
  typeText || brand || model ? [typeText, brand, model].map((part) => part ?? "").join("\0") : `row:${row}`;

/** The chosen types by row. A choice also counts for rows of the same group that have none yet. */
export function chooseVehicleType(
  rows: readonly ListedVehicle[],
  chosen: ReadonlyMap<number, string>,
  row: ListedVehicle,
  vehicleTypeId: string,
): Map<number, string> {
  const group = typeGroupKey(row);
  const alike = rows.filter((other) => !chosen.get(other.row) && typeGroupKey(other) === group);
  return new Map([...chosen, ...alike.map((other) => [other.row, vehicleTypeId] as const), [row.row, vehicleTypeId]]);
}

/** The types that the list itself tells; where it tells none, the one that the fleet has anyway. */
export const readVehicleTypes = (
  rows: readonly ListedVehicle[],
  offered: readonly { id: string }[],
  defaultId: string | undefined,
): Map<number, string> =>
  new Map(
    rows.flatMap(({ row, vehicleTypeId, typeText }) => {
      const wished = vehicleTypeId ?? (typeText ? null : defaultId);
      const id = offered.find((type) => type.id === wished)?.id;
      return id ? [[row, id] as const] : [];
    }),
  );

/** The rows with a type, as the platform takes them. */
export const prepareVehicleRows = (
  { organizationId, country }: { organizationId: string; country: string },
  rows: readonly ListedVehicle[],
  types: ReadonlyMap<number, string>,
  models: BrandModels,
): VehicleImport["rows"] => {
  const licensePlateCountry = normalizePlateCountry(country) || "DE";
  return rows.flatMap((row) => {
    const vehicleTypeId = types.get(row.row);
    if (!vehicleTypeId) return [];
    const model = models.get(brandModelKey(row) ?? "");
    const payload = {
      organizationId,
      vehicleTypeId,
      brandId: model?.brandId ?? "",
      modelId: model?.modelId ?? "",
      licensePlate: formatLicensePlate(row.licensePlate ?? "", licensePlateCountry),
      licensePlateCountry,
      color: row.color ?? "Unknown",
      year: row.year ?? undefined,
    };
    return [{ reference: String(row.row), payload }];
  });
};
