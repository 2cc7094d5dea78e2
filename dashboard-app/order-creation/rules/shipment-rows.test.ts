/*
 * Table-driven tests for spreading typed sizes over the three fields and for the errors that a row
 * shows, with and without touched fields.
 */
import { expect, it } from "vitest";
import { DEFAULT_SHIPMENT_ITEM } from "./shipment-items";
import { type ShipmentFieldGroup, shipmentRowErrors, spreadSizes } from "./shipment-rows";

// The trailing space in "120 " splits off an empty second piece: it moves the focus to the width
// but leaves the width out of the patch. "1,5a" is a single piece, so it loses its letter and sets
// no focus.
it.each([
  { typed: "120x80x60", index: 0, patch: { lengthCm: "120", widthCm: "80", heightCm: "60" }, focusIndex: 2 },
  { typed: "120 ", index: 0, patch: { lengthCm: "120" }, focusIndex: 1 },
  { typed: "120x80", index: 1, patch: { widthCm: "120", heightCm: "80" }, focusIndex: 2 },
  { typed: "1,5a", index: 2, patch: { heightCm: "1,5" } },
  { typed: "", index: 0, patch: { lengthCm: "" } },
])("puts $typed into the sizes from $index", ({ typed, index, patch, focusIndex }) => {
  expect(spreadSizes(typed, index)).toEqual({ patch, ...(focusIndex !== undefined && { focusIndex }) });
});

/**
 * The custom preset without a category makes the description required, which the cases below rely
 * on.
 */
const custom = { ...DEFAULT_SHIPMENT_ITEM, sizePreset: "custom" as const };

// Values that are invalid show at once, missing ones only when touched. With a length of 6000,
// above the limit of 5000, the blank width and height are also missing, but the invalid size takes
// precedence.
it.each<{ name: string; item: object; touched?: ShipmentFieldGroup[]; keys: string[] }>([
  { name: "a new item", item: {}, keys: [] },
  { name: "an item left without words", item: {}, touched: ["description"], keys: ["descriptionRequired"] },
  { name: "too many words", item: { description: "x".repeat(201) }, keys: ["descriptionRequired"] },
  { name: "one size only", item: { description: "piano", lengthCm: "10" }, keys: [] },
  {
    name: "one size only, left",
    item: { description: "piano", lengthCm: "10" },
    touched: ["dimensions"],
    keys: ["dimensionsRequired"],
  },
  {
    name: "what no vehicle carries",
    item: { description: "piano", lengthCm: "6000", unitWeightKg: "100001" },
    keys: ["dimensionInvalid", "weightInvalid"],
  },
])("complains of $keys about $name", ({ item, touched = [], keys }) => {
  expect(shipmentRowErrors({ ...custom, ...item }, new Set(touched)).map(({ key }) => key)).toEqual(keys);
});
