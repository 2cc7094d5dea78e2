/*
 * Checks the rules for fleet extras, offered vehicle types and cargo items as plain function
 * calls, without rendering or network. Most cases come from tables, where a row holds the input
 * next to the expected result and also fills in the test's title. Rows name only what differs from
 * a shared base, so a change to `lift` or to the valid cargo item shifts several expectations at
 * once.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { FleetExtraSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import { cargoItemProblems, newCargoItem, toNamedItem } from "./cargo-item";
import {
  changedVehicleSettings,
  mergedOwnExtra,
  newFleetExtra,
  offeredVehicleTypeIds,
  toFleetExtraEntry,
} from "./fleet-extra";

/**
 * The links and the settings differ on purpose: "van" and "car" are linked without a setting,
 * while "gone" has a setting without a link.
 */
const lift = {
  linkedVehicleTypeIds: ["van", "truck", "car"],
  vehicleSettings: [
    { vehicleTypeId: "truck", enabled: true, priceOverrideCents: 900 },
    { vehicleTypeId: "gone", enabled: true, priceOverrideCents: null },
  ],
};

it.each([
  { type: "truck", change: { priceOverrideCents: null }, truck: { enabled: true, priceOverrideCents: null } },
  { type: "truck", change: { enabled: false }, truck: { enabled: false, priceOverrideCents: 900 } },
  { type: "van", change: { enabled: true, priceOverrideCents: 500 }, van: { enabled: true, priceOverrideCents: 500 } },
  { type: "gone", change: { enabled: true } },
])("sends all three settings when $type changes to $change", ({ type, change, ...expected }) => {
  // What a linked vehicle type without a stored setting must be sent as.
  const untouched = { enabled: false, priceOverrideCents: null };
  // The rest of the row replaces one entry by its key. Turning "truck" off must still send its 900
  // cents, and the "gone" row replaces nothing, so an unlinked type never reaches the answer. Key
  // order matters because the expected array is built from it.
  const settings = { van: untouched, truck: { enabled: true, priceOverrideCents: 900 }, car: untouched, ...expected };
  expect(changedVehicleSettings(lift, type, change)).toEqual(
    Object.entries(settings).map(([vehicleTypeId, setting]) => ({ vehicleTypeId, ...setting })),
  );
});

it("keeps a colleague's changes to an extra of the fleet's own", () => {
  const extraWith = (name: string, prices: Record<string, number>) => ({
    ...newFleetExtra("lift"),
    extra: { ...newFleetExtra("lift").extra, name },
    linkedVehicleTypeIds: Object.keys(prices),
    vehicleSettings: Object.entries(prices).map(([vehicleTypeId, priceOverrideCents]) => ({
      vehicleTypeId,
      enabled: true,
      priceOverrideCents,
    })),
  });
  // A three-way merge. The colleague raised "van" from 100 to 150 and added "car", and both
  // survive because the editor touched neither. The editor's own changes, the new name and the
  // removed "truck", win as well.
  const before = extraWith("Lift", { van: 100, truck: 200 });
  const theirs = { ...extraWith("Lift", { van: 150, truck: 200, car: 300 }), bookingPagesEnabled: true };
  const edited = extraWith("Tail lift", { van: 100 });
  expect(mergedOwnExtra(theirs, before, edited)).toEqual({
    ...extraWith("Tail lift", { van: 150, car: 300 }),
    bookingPagesEnabled: true,
  });
});

it("offers an extra until the fleet says no, and drops what is no extra", () => {
  // Only one of the two switches is set, so the test tells an unset switch, which reads as true,
  // from an explicit false.
  const entry = toFleetExtraEntry(create(FleetExtraSchema, { extra: { id: "lift" }, bookingPagesEnabled: false }));
  expect(entry).toMatchObject({ internalOrdersEnabled: true, bookingPagesEnabled: false, configured: false });
  expect(toFleetExtraEntry(create(FleetExtraSchema, {}))).toBeNull();
});

it.each([
  { configured: false, enabled: [], offered: false, ids: ["b", "c"] },
  { configured: true, enabled: ["b"], offered: true, ids: ["b", "a"] },
  { configured: true, enabled: ["a", "b"], offered: true, ids: ["b", "a"] },
])("offers $ids (chosen before: $configured)", ({ configured, enabled, offered, ids }) => {
  // The extra arguments say that "a" is being offered or not. Offered, it ends up last and once,
  // even if it was enabled already: ["a", "b"] gives ["b", "a"].
  const settings = { serviceCatalogConfigured: configured, enabledVehicleTypeIds: enabled };
  expect(offeredVehicleTypeIds(settings, ["a", "b", "c"], "a", offered)).toEqual(ids);
});

it.each([
  { typed: {}, problems: [] },
  { typed: { name: "  " }, problems: ["name"] },
  {
    typed: { lengthCm: "0", widthCm: "12.55", unitWeightKg: "1.2345" },
    problems: ["lengthCm", "widthCm", "unitWeightKg"],
  },
])("finds $problems wrong with $typed", ({ typed, problems }) => {
  // Valid on its own, so each problem found comes from the row laid over it. One decimal passes
  // for centimetres (80.5) and two do not (12.55).
  const item = {
    ...newCargoItem("1"),
    name: " Crate ",
    lengthCm: "120",
    widthCm: "80.5",
    heightCm: "97",
    unitWeightKg: "85.5",
  };
  expect(cargoItemProblems({ ...item, ...typed })).toEqual(problems);
  // Units are converted on the way: 85.5 kg becomes 85,500 g as a bigint, and 80.5 cm becomes 805
  // mm.
  expect(toNamedItem(item)).toMatchObject({ name: "Crate", unitWeightGrams: 85_500n, dimensions: { widthMm: 805 } });
});
