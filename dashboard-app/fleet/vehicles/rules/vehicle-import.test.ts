/*
 * Follows import rows from CSV cells through parsing and validation to the matching of arrived
 * vehicles. Parsing and validation are mostly tested together, because row numbers given by the
 * parser reappear in the validator's messages. Matching is tested on hand-made rows.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { VehicleDetailField, VehicleRegistrationPolicy, VehicleTypeSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { arrivedRows, parseVehicleImportCsv, validateVehicleImportRows } from "./vehicle-import";

/**
 * Rows in these tests list their cells in this order; a shorter row leaves its last columns empty.
 */
const header = ["brandId", "modelId", "licensePlate", "vehicleTypeId", "licensePlateCountry", "year", "reference"];
/**
 * The van must have a plate. The trailer's only applicable field is the plate, and no policy
 * demands one, so a trailer row with nothing but its type is valid.
 */
const types = new Map([
  [
    "van",
    create(VehicleTypeSchema, { id: "van", registrationPolicy: VehicleRegistrationPolicy.LICENSE_PLATE_REQUIRED }),
  ],
  [
    "trailer",
    create(VehicleTypeSchema, {
      id: "trailer",
      inventoryFieldPolicy: { applicableFields: [VehicleDetailField.LICENSE_PLATE] },
    }),
  ],
]);

it("reads the vehicles of a file", () => {
  const rows = parseVehicleImportCsv(
    "org",
    [...header, "capacityCubicMeters"],
    [
      ["halvar", "l3", "k rt 214", "van", "de", "2023", "", "12,5"],
      ["", " "],
      ["halvar", "l3", "w 123", "van", "at", "", "Wien"],
    ],
  );
  // The blank second row vanishes, so two rows remain. "de" becomes an empty country and "at"
  // becomes "AT", which also changes how the plate is written: "K-RT 214" with a hyphen, "W 123"
  // without. The empty reference falls back to "row-1", and the decimal comma in "12,5" is
  // understood.
  expect(rows).toMatchObject([
    {
      reference: "row-1",
      payload: {
        licensePlate: "K-RT 214",
        licensePlateCountry: "",
        year: 2023,
        capacityCubicMeters: 12.5,
        color: "Unknown",
      },
    },
    { reference: "Wien", payload: { licensePlate: "W 123", licensePlateCountry: "AT", year: undefined } },
  ]);
  // The header is checked even when there are no rows, and the first missing column is the one
  // named.
  expect(() => parseVehicleImportCsv("org", ["brandId"], [])).toThrow("Missing required column: modelId");
});

// An unheard-of type is held to the same demands as the van. With the country "Germany" only the
// country is reported, because a plate cannot be judged without a valid one.
it.each([
  { row: ["halvar", "l3", "K-RT 214", "van"], problems: [] },
  { row: ["", "", "", "trailer"], problems: [] },
  { row: ["", "", "", "van"], problems: ["brandId missing", "modelId missing", "licensePlate missing"] },
  { row: ["", "", "", "unheard-of"], problems: ["brandId missing", "modelId missing", "licensePlate missing"] },
  { row: ["halvar", "l3", "K-RT 214", ""], problems: ["vehicleTypeId missing"] },
  { row: ["halvar", "l3", "K-1", "van"], problems: ["licensePlate invalid"] },
  { row: ["halvar", "l3", "K-1", "van", "Germany"], problems: ["licensePlateCountry invalid"] },
  { row: ["halvar", "l3", "K-RT 214", "van", "", "new"], problems: ["year invalid"] },
  {
    row: ["halvar", "l3", "K-RT 214", "van"],
    allowed: ["truck"],
    problems: ["vehicleTypeId is not enabled for fleet vehicle additions"],
  },
])("finds $problems in $row", ({ row, allowed, problems }) => {
  // The first row is valid and uses an allowed type, so every expected problem belongs to row 2.
  const rows = parseVehicleImportCsv("org", header, [["halvar", "l3", "K-RT 1", allowed?.[0] ?? "van"], row]);
  expect(validateVehicleImportRows(rows, types, allowed)).toEqual(problems.map((problem) => `Row 2: ${problem}`));
});

it("takes what was filled in of a template, and names its place among the rest", () => {
  const template = [
    ["", "", "", "van", "", "", "Van"],
    ["halvar", "l3", "", "", "", "", "Halvar L3"],
  ];
  const filledIn = ["halvar", "l3", "K-1", "van"];
  // The first template row comes back untouched and is left out, yet it still counts, so the
  // filled-in row is reported as row 2.
  const rows = parseVehicleImportCsv("org", header, [template[0] ?? [], filledIn], template);
  expect(validateVehicleImportRows(rows, types)).toEqual(["Row 2: licensePlate invalid"]);
});

it("counts each new vehicle for one row", () => {
  const row = (licensePlate: string, vehicleTypeId = "trailer") => ({
    reference: `${vehicleTypeId} ${licensePlate}`,
    payload: { organizationId: "org", licensePlate, vehicleTypeId },
  });
  const vehicle = (id: string, licensePlate: string) => ({ id, licensePlate, vehicleTypeId: "trailer", modelId: "" });
  // The first row without a plate takes vehicle 2 and the first "K-RT 1" takes vehicle 1. Nothing
  // is left for the other four rows, so their ids are empty.
  const rows = [row(""), row("K-RT 1"), row("K-RT 1"), row(""), row("", "bike"), row("K-RT 2")];
  const arrived = [vehicle("1", "K-RT 1"), vehicle("2", "")];
  expect(arrivedRows(rows, arrived).map(({ vehicleId }) => vehicleId)).toEqual(["2", "1", "", "", "", ""]);
});
