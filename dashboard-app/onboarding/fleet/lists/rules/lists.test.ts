import { expect, it } from "vitest";
import type { ListedCustomer, ListedVehicle } from "../data/read-fleet-setup-list";
import { resolveBrandModels } from "./brand-models";
import { type CustomerDirectory, saveImportedCustomers } from "./imported-customers";
import { listMediaType, toBase64 } from "./list-file";
import { summarizeNames } from "./summarize-names";
import { chooseVehicleType, classifyVehicleIssue } from "./vehicle-rows";

it.each([
  ["cars.XLSX", "", /spreadsheetml/],
  ["cars", "text/csv", /csv/],
  ["cars.txt", "text/plain", /^null$/],
])("takes the file %s of the kind %j for %s", (name, type, kind) => {
  // String turns a missing media type into "null", so one pattern check serves the refused file
  // too.
  expect(String(listMediaType({ name, type }))).toMatch(kind);
});

it("writes bytes as text, slice by slice", () => {
  // 70,000 bytes make two full slices of 32,768 and a rest of 4,464, so both slice borders and a
  // short last slice are covered.
  const bytes = Uint8Array.from({ length: 70_000 }, (_, index) => index % 256);
  expect(Uint8Array.from(atob(toBase64(bytes)), (letter) => letter.charCodeAt(0))).toEqual(bytes);
});

const BRANDS = [
  { id: "mb", name: "Mercedes Benz" },
  { id: "vw", name: "Volkswagen" },
];

// "Sprinter 316 CDI" begins with both "Sprinter" and "Sprinter 316", and the longer name wins.
// "wagen" is merely contained in "Volkswagen", so that single hit is not accepted, and "Vito" has
// a brand but no matching model.
it.each([
  { brand: "Mercedes-Benz", model: "Sprinter 316 CDI", found: "Mercedes Benz Sprinter 316" },
  // The only hit of the search for "VW", which does not contain it.
  { brand: "VW", model: "Crafter", found: "Volkswagen Crafter" },
  { brand: "wagen", model: "Crafter", found: undefined },
  { brand: "Mercedes-Benz", model: "Vito", found: undefined },
])("finds $brand $model", async ({ brand, model, found }) => {
  const searched: string[] = [];
  const models = await resolveBrandModels(
    [
      { brand, model },
      { brand, model },
      { brand, model: null },
    ],
    {
      searchBrands: async () => BRANDS.filter(({ id }) => (id === "mb") === brand.startsWith("Merc")),
      searchModels: async (_, search) => {
        searched.push(search);
        const names = brand.startsWith("Merc") ? ["Sprinter", "Sprinter 316"] : ["Crafter"];
        return names.map((name) => ({ id: name, name }));
      },
    },
  );
  // Three rows give one entry: the second repeats the first, and the one without a model has no
  // key. A failed lookup is stored as null, which reads as undefined here.
  expect([...models.values()].map((entry) => entry?.label)).toEqual([found]);
  // The models are searched once, by the first word only: "Sprinter" for "Sprinter 316 CDI".
  if (found) expect(searched).toEqual([model.split(" ")[0]]);
});

// The first message names both the plate and the color, so it holds only while color is checked
// before plate.
it.each([
  ["license plate color is required", "color_missing"],
  ["license_plate missing", "plate_missing"],
  ["model_id missing", "brand_model_unknown"],
  ["unknown vehicle type", "type_unclear"],
  ["no", "invalid"],
])("understands %j", (message, issue) => {
  expect(classifyVehicleIssue(message, false)).toBe(issue);
});

it("gives rows that say the same the same type, unless they have one", () => {
  const row = (id: number, typeText: string | null): ListedVehicle => ({
    ...{
      row: id,
      typeText,
      licensePlate: null,
      vehicleTypeId: null,
      brand: null,
      model: null,
      color: null,
      year: null,
    },
  });
  // Rows 4 and 5 say nothing about their vehicle, so each forms a group of its own instead of
  // sharing an empty one.
  const rows = [row(1, "Koffer"), row(2, "Koffer"), row(3, "Koffer"), row(4, null), row(5, null)];
  const chosen = chooseVehicleType(rows, new Map([[3, "van"]]), row(1, "Koffer"), "box");
  // Row 3 is in the same group but keeps the type it already had.
  expect(Object.fromEntries(chosen)).toEqual({ 1: "box", 2: "box", 3: "van" });
  expect(chooseVehicleType(rows, new Map(), row(4, null), "box").size).toBe(1);
});

it("goes on with customers where it stopped", async () => {
  const made: string[] = [];
  let fails = true;
  const create = (kind: string) => async (request: object) => {
    const text = JSON.stringify(request);
    // Only the address of the second customer fails, after that customer's account and contact are
    // stored.
    if (fails && kind === "address" && text.includes("Street 2")) throw new Error("out of order");
    made.push(kind);
    return { [kind]: { id: `${kind}-${made.length}`, etag: "1" } };
  };
  const directory = {
    createAccount: create("account"),
    createContact: create("contact"),
    createAddress: create("address"),
    createPlace: create("place"),
  } as unknown as CustomerDirectory;
  const rows = [1, 2, 3].map(
    (row): ListedCustomer => ({
      ...{ row, name: `Customer ${row}`, contactName: null, email: "a@b.example", phone: null },
      ...{ street: `Street ${row}`, postalCode: null, city: "Köln", country: null },
    }),
  );
  const customer = ["account", "contact", "address", "place"];
  const first = await saveImportedCustomers({ organizationId: "o", rows, known: new Map(), directory });
  expect(first.isComplete).toBe(false);
  // The third customer is not begun, since the run ends at the first failure.
  expect(made).toEqual([...customer, "account", "contact"]);
  fails = false;
  const second = await saveImportedCustomers({ organizationId: "o", rows, known: first.saved, directory });
  expect(second.isComplete).toBe(true);
  // The second run adds address and place for customer 2 and all four records for customer 3.
  // Nothing is created twice.
  expect(made).toEqual([...customer, ...customer, ...customer]);
});

// When more pages follow, the count of the remaining names isn't known, so the last case ends in
// "many" although one loaded name is left over.
it.each([
  [["a", "b"], false, "a, b"],
  [["a", "b", "c", "d", "e"], false, "a, b, c +2"],
  [["a", "b", "c", "d"], true, "a, b, c many"],
])("sums up %j", (names, hasMore, summary) => {
  expect(summarizeNames(names, hasMore, { more: (count) => `+${count}`, moreMany: () => "many" })).toBe(summary);
});
