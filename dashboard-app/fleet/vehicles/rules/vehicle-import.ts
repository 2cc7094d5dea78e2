/*
 * Reads vehicles from CSV cells, checks them, and later tells which of them have arrived in the
 * fleet. Parsing throws only for a missing column; cells it cannot read are carried along in a
 * form that `validateVehicleImportRows` recognises, so that problems can be listed by row.
 * Validation should therefore run before payloads are sent. `arrivedRows` works on the same
 * references and payloads, and compares them with vehicles that have newly appeared.
 */
import { formatLicensePlate, parseGermanLicensePlate, vehicleFieldPolicy } from "#app/fleet/vehicle-types";
import { WordedError } from "#app/runtime";
import { normalizePlateCountry } from "#sdk/forms";
import { VehicleRegistrationPolicy, type VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { plainNumber } from "#sdk/locale";
import type { FleetVehicle, NewFleetVehicle } from "./fleet-vehicle";

/** A vehicle of the file. `row` is its place there, counted from 1; `reference` names it in the results. */
export type VehicleImportRow = { row: number; reference: string; payload: NewFleetVehicle };
export type VehicleImportResult = { reference: string; success: boolean; errorMessage?: string | undefined };

export const VEHICLE_IMPORT_REQUIRED_COLUMNS = ["brandId", "modelId", "licensePlate", "vehicleTypeId"] as const;
/**
 * `parseVehicleImportCsv` accepts only these names when it looks up a cell, so a new column must
 * be added here before it can be read.
 */
export const VEHICLE_IMPORT_COLUMNS = [
  "reference",
  ...VEHICLE_IMPORT_REQUIRED_COLUMNS,
  "licensePlateCountry",
  "color",
  "year",
  "capacityCubicMeters",
  "seatCount",
  "assignedDriverId",
] as const;

/** `NaN` for a cell that cannot be read, so that its row is refused. */
function toNumber(cell: string, isWhole: boolean): number | undefined {
  // An empty cell means not given and passes validation, unlike `NaN`.
  if (cell === "") return undefined;
  const number = Number(plainNumber(cell, false));
  // A fraction in a whole-number column is refused too: 2.5 seats become `NaN`, while a capacity
  // of 2.5 stays.
  return (isWhole ? Number.isInteger(number) : Number.isFinite(number)) ? number : Number.NaN;
}

/**
 * Gives rows a text to compare by, since arrays in a set are equal only by identity. Trimming the
 * end makes a row with trailing empty cells equal to one that lacks them.
 */
const textOf = (row: readonly string[]) => row.join("\t").trimEnd();

/** Leaves out what still stands in a filled-in `template` as it was offered there. */
export function parseVehicleImportCsv(
  organizationId: string,
  header: readonly string[],
  rows: readonly (readonly string[])[],
  template: readonly (readonly string[])[] = [],
): VehicleImportRow[] {
  const offered = new Set(template.map(textOf));
  // Columns are found by name, so their order in the file is free. If a name occurs twice, the
  // last column wins.
  const columns = new Map(header.map((name, index) => [name, index]));
  for (const name of VEHICLE_IMPORT_REQUIRED_COLUMNS) {
    if (!columns.has(name)) throw new WordedError(`Missing required column: ${name}`);
  }
  // The order of these steps sets the row numbers: blank rows go before counting, untouched
  // template rows after it. With one untouched template row on top, the next row is still row 2.
  return rows
    .filter((row) => row.some((cell) => cell.trim() !== ""))
    .map((cells, index) => ({ cells, row: index + 1 }))
    .filter(({ cells }) => !offered.has(textOf(cells)))
    .map(({ cells, row }) => {
      // A column missing from the header gets index -1, which finds no cell and reads as empty, as
      // does a row that is too short.
      const cell = (name: (typeof VEHICLE_IMPORT_COLUMNS)[number]) => cells[columns.get(name) ?? -1]?.trim() ?? "";
      const countryCell = cell("licensePlateCountry");
      // An empty result is a valid country, as for "de", so `??` must not become `||`. A cell that
      // cannot be normalized is kept as written, for validation to report.
      const licensePlateCountry = normalizePlateCountry(countryCell) ?? countryCell;
      return {
        row,
        reference: cell("reference") || `row-${row}`,
        payload: {
          organizationId,
          brandId: cell("brandId"),
          modelId: cell("modelId"),
          licensePlate: formatLicensePlate(cell("licensePlate"), licensePlateCountry),
          licensePlateCountry,
          color: cell("color") || "Unknown",
          vehicleTypeId: cell("vehicleTypeId"),
          year: toNumber(cell("year"), true),
          capacityCubicMeters: toNumber(cell("capacityCubicMeters"), false),
          seatCount: toNumber(cell("seatCount"), true),
          assignedDriverId: cell("assignedDriverId") || undefined,
        },
      };
    });
}

type TypeRules = Pick<VehicleType, "inventoryFieldPolicy" | "registrationPolicy">;

/** A type that nobody knows is held to what most vehicles have. */
const UNKNOWN_TYPE: TypeRules = { registrationPolicy: VehicleRegistrationPolicy.LICENSE_PLATE_REQUIRED };

type ArrivedVehicle = Pick<FleetVehicle, "id" | "licensePlate" | "vehicleTypeId" | "modelId">;

/** Which rows are among the vehicles that have just come to the fleet. Each vehicle stands for one row. */
export function arrivedRows(
  rows: readonly Pick<VehicleImportRow, "reference" | "payload">[],
  arrived: readonly ArrivedVehicle[],
) {
  // A copy, because matched vehicles are removed below and the caller's list must stay whole.
  const left = [...arrived];
  return rows.map(({ reference, payload: { licensePlate, vehicleTypeId, modelId } }) => {
    // A plate must match exactly as text. Without one, type and model must both agree, and a
    // missing model counts as an empty one.
    const index = left.findIndex((vehicle) =>
      // Without plates, vehicles are told apart by what they are.
      licensePlate
        ? vehicle.licensePlate === licensePlate
        : !vehicle.licensePlate && vehicle.vehicleTypeId === vehicleTypeId && vehicle.modelId === (modelId ?? ""),
    );
    // Removing the match keeps a second row with the same plate from claiming it again. The check
    // for a negative index matters, since `splice(-1, 1)` would remove the last vehicle.
    const vehicleId = index < 0 ? "" : (left.splice(index, 1)[0]?.id ?? "");
    return { reference, vehicleId, success: vehicleId !== "", errorMessage: "" };
  });
}

/** What is wrong with the rows, before any of them is sent. */
export function validateVehicleImportRows(
  rows: readonly VehicleImportRow[],
  vehicleTypes: ReadonlyMap<string, TypeRules>,
  allowedVehicleTypeIds?: readonly string[],
): string[] {
  return rows.flatMap(({ row, payload }) => {
    const { brandId, modelId, vehicleTypeId, licensePlate = "", licensePlateCountry } = payload;
    // Three cases: a known type brings its own rules, an unknown id gets the default ones, and a
    // missing id gives undefined, so that no plate is demanded on top of the missing type.
    const type = vehicleTypeId ? (vehicleTypes.get(vehicleTypeId) ?? UNKNOWN_TYPE) : undefined;
    const policy = vehicleFieldPolicy(type);
    const needsPlate = type?.registrationPolicy === VehicleRegistrationPolicy.LICENSE_PLATE_REQUIRED;
    const country = normalizePlateCountry(licensePlateCountry);
    // Each entry is a message or a falsy value, and the messages keep this order. Without a list
    // of allowed types, `includes` yields undefined rather than false, so no type is refused. A
    // plate that was given is checked even where none is required.
    const problems = [
      policy.catalogIdentity && !brandId && "brandId missing",
      policy.catalogIdentity && !modelId && "modelId missing",
      !vehicleTypeId && "vehicleTypeId missing",
      vehicleTypeId &&
        allowedVehicleTypeIds?.includes(vehicleTypeId) === false &&
        "vehicleTypeId is not enabled for fleet vehicle additions",
      policy.licensePlate && needsPlate && !licensePlate && "licensePlate missing",
      country === null
        ? "licensePlateCountry invalid"
        : licensePlate && !parseGermanLicensePlate(licensePlate, country).isValid && "licensePlate invalid",
      ...(["year", "capacityCubicMeters", "seatCount"] as const).map(
        (name) => Number.isNaN(payload[name]) && `${name} invalid`,
      ),
    ];
    return problems.flatMap((problem) => (problem ? [`Row ${row}: ${problem}`] : []));
  });
}
