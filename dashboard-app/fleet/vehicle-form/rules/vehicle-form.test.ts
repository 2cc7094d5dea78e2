/*
 * Pins down the rules of the vehicle form by running whole sets of typed values through validation
 * and comparing what comes out. Most cases start from one filled-in form and alter a few values.
 * Further cases check which properties are sent when an existing vehicle is saved, and how
 * equipment edits merge with those of a colleague.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { VehicleDetailField, VehicleRegistrationPolicy, VehicleTypeSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { equipmentOver } from "./vehicle-equipment";
import {
  initialVehicleFormValues,
  type VehicleFormValues,
  validateVehicleForm,
  vehicleFormChanges,
} from "./vehicle-form";

const { LICENSE_PLATE_REQUIRED, LICENSE_PLATE_NOT_REQUIRED } = VehicleRegistrationPolicy;
const van = create(VehicleTypeSchema, { id: "van", registrationPolicy: LICENSE_PLATE_REQUIRED });
/**
 * The plate is the only field that applies to this type, and even that may stay empty.
 */
const onlyPlate = create(VehicleTypeSchema, {
  id: "trailer",
  registrationPolicy: LICENSE_PLATE_NOT_REQUIRED,
  inventoryFieldPolicy: { applicableFields: [VehicleDetailField.LICENSE_PLATE] },
});

/**
 * Valid, but deliberately untidy: a lower-case plate, a repeated equipment name, stray spaces, and
 * numbers with German separators.
 */
const filled: VehicleFormValues = {
  ...initialVehicleFormValues(null),
  vehicleTypeId: "van",
  brand: { id: "halvar", name: "Halvar", logoUrl: null },
  model: { id: "l3", brandId: "halvar", name: "L3", yearFrom: null, yearTo: null },
  color: "white",
  plate: { text: "k rt 214", country: "" },
  featureIds: ["adr", "tail_lift"],
  bodyStyleId: "box",
  customEquipment: "Rollen,  Plane , Rollen",
  maxPayloadKg: "2.800",
  capacityCubicMeters: "12,5",
};

/**
 * Fixed, so that the year limits do not move with the clock: 2027 passes and 2028 is refused.
 */
const now = new Date("2026-06-01T00:00:00Z");
/**
 * `context` is spread last, so a case can add a saved plate or replace the type.
 */
const check = (changes: Partial<VehicleFormValues>, context: object = {}) =>
  validateVehicleForm({ ...filled, ...changes }, { vehicleType: van, now, ...context });

// "2.800" is read as 2800 and "12,5" as 12.5. The features come back in the order of
// `EQUIPMENT_FEATURES`, not as ticked, and the second "Rollen" is dropped.
it("hands over a clean vehicle", () => {
  expect(check({})).toMatchObject({
    ok: true,
    values: {
      licensePlate: "K-RT 214",
      licensePlateCountry: "",
      year: null,
      maxPayloadKg: 2800,
      capacityCubicMeters: 12.5,
      equipmentIds: ["box", "tail_lift", "adr", "custom:Rollen", "custom:Plane"],
    },
  });
});

// The whole result is compared, so each case also shows that no other field is reported.
it.each([
  { changes: { vehicleTypeId: "" }, errors: { vehicleTypeId: "vehicleTypeRequired" } },
  { changes: { plate: { text: " ", country: "" } }, errors: { licensePlate: "plateRequired" } },
  { changes: { plate: { text: "K-1234567", country: "" } }, errors: { licensePlate: "plateInvalid" } },
  { changes: { plate: { text: "!", country: "PL" } }, errors: { licensePlate: "foreignPlateInvalid" } },
  { changes: { brand: null, model: null }, errors: { brandId: "brandRequired", modelId: "modelRequired" } },
  { changes: { year: "1950" }, errors: { year: "yearInvalid" } },
  { changes: { year: "2028" }, errors: { year: "yearInvalid" } },
  { changes: { seatCount: "51" }, errors: { seatCount: "seatCountInvalid" } },
  { changes: { seatCount: "2,5" }, errors: { seatCount: "seatCountInvalid" } },
  { changes: { cargoLengthCm: "long" }, errors: { cargoLengthCm: "cargoLengthInvalid" } },
  { changes: { customEquipment: "x".repeat(41) }, errors: { customEquipment: "equipmentInvalid" } },
])("refuses $changes", ({ changes, errors }) => expect(check(changes)).toEqual({ ok: false, errors }));

it.each([{ year: "1951" }, { year: "2027" }, { seatCount: "50" }])("takes $0", (changes) =>
  expect(check(changes).ok).toBe(true),
);

// "many" is no number, yet it gives null instead of an error, because the volume does not apply to
// this type.
it("asks only for what the type has", () => {
  const empty = { ...initialVehicleFormValues(null), vehicleTypeId: "trailer", capacityCubicMeters: "many" };
  expect(validateVehicleForm(empty, { vehicleType: onlyPlate })).toMatchObject({
    ok: true,
    values: { capacityCubicMeters: null, licensePlate: "" },
  });
});

it("keeps a stored plate that today's rules would refuse", () => {
  const savedPlate = { licensePlate: "ALT 0", licensePlateCountry: "" };
  expect(check({ plate: { text: "ALT 0 ", country: "" } }, { savedPlate })).toMatchObject({
    values: savedPlate,
  });
});

// The first case matters most: tidying "k rt 214" or "2.800" must not count as a change. Plate and
// country go together, as do model and make. The order of the keys is compared too.
it.each([
  { typed: {}, changed: [] },
  { typed: { color: "red", seatCount: "3" }, changed: ["seatCount", "color"] },
  { typed: { plate: { text: "K-RT 215", country: "" } }, changed: ["licensePlate", "licensePlateCountry"] },
  { typed: { featureIds: ["adr"], customEquipment: "" }, changed: ["equipmentIds"] },
  {
    typed: { model: { id: "l4", brandId: "halvar", name: "L4", yearFrom: null, yearTo: null } },
    changed: ["modelId", "brandId"],
  },
])("saves only $changed", ({ typed, changed }) => {
  const form = { ...filled, ...typed };
  const result = check(typed);
  // A failed check yields false here, which equals no list, so the case fails instead of passing
  // unnoticed.
  expect(result.ok && Object.keys(vehicleFormChanges({ ...filled }, form, result.values))).toEqual(changed);
});

// Make and payload are sent although nobody touched them, while the unchanged plate is left out;
// the colour is there because it was edited.
it("asks for everything of another type but the vehicle's own plate and colour", () => {
  const form = { ...filled, vehicleTypeId: "truck", color: "red" };
  const result = check(form);
  const changes = result.ok ? vehicleFormChanges(filled, form, result.values) : {};
  expect(changes).toMatchObject({ vehicleTypeId: "truck", color: "red", brandId: "halvar", maxPayloadKg: 2800 });
  expect(changes).not.toHaveProperty("licensePlate");
});

// Everyone starts from "flatbed" and "adr". In the first case the typed body "box" beats the
// colleague's "tipper", while "adr" was left alone, so its removal and the added "crane" stand. In
// the third the body was left alone, so "tipper" stays, and "adr" goes because it was unticked.
it.each([
  { typed: ["box", "adr"], now: ["tipper", "crane"], saved: ["box", "crane"] },
  { typed: ["flatbed", "adr", "custom:Rollen"], now: ["flatbed"], saved: ["flatbed", "custom:Rollen"] },
  { typed: ["flatbed"], now: ["tipper", "adr"], saved: ["tipper"] },
])("makes $saved of $typed over a colleague's $now", ({ typed, now, saved }) => {
  expect(equipmentOver(["flatbed", "adr"], typed, now).toSorted()).toEqual(saved.toSorted());
});
