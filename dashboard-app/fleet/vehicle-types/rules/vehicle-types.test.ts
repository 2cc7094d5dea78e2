/*
 * Pins down the vehicle rules through their public functions: cards and their grouping, colours,
 * applicable fields, the choice of a vehicle for a driver, and licence plates. Messages are built
 * with the generated schemas, so unset fields hold the defaults that real messages would have.
 * Expectations compare whole results or id lists, which makes the order part of what is checked.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  FleetVehicleSchema,
  FleetVehicleStatus,
  VehicleDetailField,
  VehicleTypeSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { partitionAssignmentVehicles } from "./assignment-vehicles";
import { parseGermanLicensePlate } from "./license-plate";
import { resolveVehicleColor } from "./vehicle-color";
import { vehicleFieldPolicy } from "./vehicle-field-policy";
import {
  groupVehicleTypeCards,
  toVehicleTypeCards,
  vehicleTypeIconSrc,
  vehicleTypeInitials,
} from "./vehicle-type-card";

const type = (fields: MessageInitShape<typeof VehicleTypeSchema>) => create(VehicleTypeSchema, fields);

it("shows vehicle types by category, those without a place last", () => {
  // The input order differs from the expected one on purpose: "van" with place 9 must come before
  // "new", which has none, and the truck group follows although its place is 1. The type without a
  // name must vanish.
  const cards = toVehicleTypeCards([
    type({ id: "truck", name: "Truck", category: "LKW", displayOrder: 1 }),
    type({ id: "new", name: "New van", category: "van" }),
    type({ id: "van", name: "Van", category: "transporter", displayOrder: 9 }),
    type({ id: "nameless" }),
  ]);
  const groups = groupVehicleTypeCards(cards).map(({ category, vehicleTypes }) => [
    category,
    ...vehicleTypes.map(({ id }) => id),
  ]);
  expect(groups).toEqual([
    ["transporter", "van", "new"],
    ["lkw", "truck"],
  ]);
});

it("writes sizes as the reader does", () => {
  // One type covers several rules: both decimal points change in "4.2 × 1.75 m", the example list
  // splits at its comma, and the comma in the name must not disturb the initials.
  const fields = {
    id: "v",
    name: "Transporter, lang",
    maxDimensions: "4.2 × 1.75 m",
    loadExamples: "Sofa, 4 Paletten",
    svgIcon: "<svg/>",
  };
  const [card] = toVehicleTypeCards([type(fields)], "de");
  expect(card).toMatchObject({
    loadAreaLabel: "4,2 × 1,75 m",
    loadExampleItems: ["Sofa", "4 Paletten"],
    hasDetails: true,
  });
  expect([card && vehicleTypeIconSrc(card), vehicleTypeInitials(fields.name)]).toEqual([
    "data:image/svg+xml;utf8,%3Csvg%2F%3E",
    "TL",
  ]);
});

it("asks only for details that a type has", () => {
  const asked = (inventoryFieldPolicy?: { applicableFields: VehicleDetailField[] }) =>
    Object.entries(vehicleFieldPolicy(type({ inventoryFieldPolicy }))).flatMap(([name, applies]) =>
      applies ? name : [],
    );
  expect(asked({ applicableFields: [VehicleDetailField.LICENSE_PLATE] })).toEqual(["licensePlate"]);
  // An empty list means that no detail applies, whereas a missing policy means that all ten do.
  expect([asked({ applicableFields: [] }).length, asked().length]).toEqual([0, 10]);
});

it.each([
  [" Blau ", "blue", "#2d6cc0", "Blau"],
  ["metallic-grün", null, "#2f7d4f", "Metallic-grün"],
  ["camouflage", null, null, "Camouflage"],
])("knows the colour %j", (text, key, hex, label) => {
  // A null key passes through the && and makes labelKey null too, which covers both the
  // swatch-only and the unknown colour.
  expect(resolveVehicleColor(text)).toEqual({ key, labelKey: key && `vehicleColors.${key}`, hex, label });
});

it("offers the driver's own vehicle first", () => {
  const vehicle = (id: string, fields: object = {}) =>
    create(FleetVehicleSchema, { id, vehicleTypeId: "van", ...fields });
  const own = vehicle("c", { assignedDriverId: "jo" });
  // The vehicles differ in one trait each. The wrong type "a" stays selectable but comes after
  // "b", maintenance and blocked readiness land among the unavailable, and the inactive "e" is
  // expected in neither list.
  const fleet = [
    vehicle("a", { vehicleTypeId: "truck" }),
    vehicle("b"),
    own,
    vehicle("d", { status: FleetVehicleStatus.MAINTENANCE }),
    vehicle("e", { status: FleetVehicleStatus.INACTIVE }),
    vehicle("expired"),
  ];
  const readiness = new Map([
    ["b", { state: "unknown" as const }],
    ["expired", { state: "blocked" as const }],
  ]);
  // The empty driver id must not match vehicles without a driver, and the spaces around "van" must
  // not spoil the type comparison.
  const options = { driverIds: ["jo", ""], requestedTypeId: " van ", readiness };
  const choice = partitionAssignmentVehicles(fleet, options);
  expect([choice.preselected?.id, choice.otherVehicles.map(({ id }) => id)]).toEqual(["c", ["b", "a"]]);
  expect(choice.unavailableVehicles).toEqual([
    { vehicle: fleet[3], block: "maintenance" },
    { vehicle: fleet[5], block: "blocked" },
  ]);
  // With two vehicles assigned to the same driver the choice is ambiguous, so nothing is
  // preselected.
  const second = vehicle("f", { assignedDriverId: "jo" });
  expect(partitionAssignmentVehicles([...fleet, second], options).preselected).toBeNull();
});

it("takes foreign plates only with their country", () => {
  expect([parseGermanLicensePlate("k ab 123").display, parseGermanLicensePlate("WA 12345").isValid]).toEqual([
    "K-AB 123",
    false,
  ]);
  // The same text was invalid without a country just above; the second argument alone makes the
  // difference.
  expect(parseGermanLicensePlate("WA 12345", "PL").isValid).toBe(true);
});
