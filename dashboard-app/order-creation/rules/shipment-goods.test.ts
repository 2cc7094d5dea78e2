/*
 * Follows goods through the order form: choosing them from tiles, checking and repairing their
 * fields, reading stored ones, and turning them into order lines and back. Small builders lay a
 * few fields over the default item, so each case shows only what matters to it. The later tests
 * use those goods to derive totals, shipment details and the cargo profile with which a vehicle is
 * requested.
 */
import { create } from "@bufbuild/protobuf";
import { describe, expect, it } from "vitest";
import { ItemSizePreset, OrientationPolicy, StackingPolicy } from "#sdk/gen/common/v1/types_pb";
import { ItemIdentifierKind, ShipmentLineSchema } from "#sdk/gen/orders/v1/order_pb";
import { buildCargoProfile } from "./cargo-profile";
import {
  copyShipmentLines,
  goodsLinesFromProfile,
  goodsProfileFromLines,
  goodsProfileFromShipmentDetails,
  shipmentDetailsFromGoods,
  shipmentTotals,
} from "./goods-lines";
import type { FleetItemCatalog } from "./item-catalog";
import { sanitizeShipmentItem, validateShipmentItem } from "./shipment-item-checks";
import { DEFAULT_SHIPMENT_ITEM, normalizeGoodsProfile, type ShipmentItem } from "./shipment-items";
import { addShipmentTile, changeShipmentItemKind, shipmentTilesFor } from "./shipment-tiles";

const item = (fields: Partial<ShipmentItem>): ShipmentItem => ({ ...DEFAULT_SHIPMENT_ITEM, ...fields });
/**
 * Custom goods are invalid without a description, so the builder supplies one and cases about
 * other fields stay free of that error.
 */
const custom = (fields: Partial<ShipmentItem>) => item({ sizePreset: "custom", description: "Desk", ...fields });
const pallet = (fields: Partial<ShipmentItem> = {}) => item({ sizePreset: "euro_pallet", ...fields });
const boxes = (fields: Partial<ShipmentItem> = {}) => item({ categoryKey: "boxes", ...fields });

const barrel = { lengthCm: "60", widthCm: "60", heightCm: "90", unitWeightKg: "25.5" };
const flags = { fragile: false, keepUpright: true, noStacking: false };
/**
 * This fleet enables only the custom preset and hides boxes, so its tiles differ from the
 * platform's in both directions: "Barrel" comes in, boxes and the euro pallet drop out.
 */
const fleetCatalog: FleetItemCatalog = {
  revision: 1n,
  enabledPresets: ["custom"],
  namedItems: [{ id: "f1", name: "Barrel", enabled: true, ...barrel, ...flags }],
  hiddenCategoryKeys: ["boxes"],
};

describe("choosing goods", () => {
  it("offers what the platform and the fleet have", () => {
    const categories = ["boxes", "papers"].map((key) => ({ key, nameEn: key, nameDe: key, enabled: true }));
    const keys = (catalog?: FleetItemCatalog) => shipmentTilesFor(categories, catalog).map((tile) => tile.key);
    expect(keys()).toEqual(["category:boxes", "category:papers", "euro_pallet", "custom"]);
    expect(keys(fleetCatalog)).toEqual(["category:papers", "fleet:f1", "custom"]);
  });

  // A second pallet raises the quantity of the first, whereas custom goods get an item each, since
  // two of them need not be alike. A fleet item that the catalog does not know adds nothing.
  it.each([
    { tile: "euro_pallet", quantities: ["2"] },
    { tile: "custom", quantities: ["1", "1"] },
    { tile: "fleet:gone", quantities: [] },
  ])("twice $tile makes items of $quantities", ({ tile, quantities }) => {
    const once = addShipmentTile({ items: [] }, tile, fleetCatalog).profile;
    expect(addShipmentTile(once, tile, fleetCatalog).profile.items.map((added) => added.quantity)).toEqual(quantities);
  });

  // At either limit the profile comes back unchanged and without an `itemId`, which tells the
  // caller that nothing was added.
  it("stops at ten thousand pieces and a hundred items", () => {
    const full = { items: [pallet({ quantity: "10000" })] };
    expect(addShipmentTile(full, "euro_pallet")).toEqual({ profile: full });
    const long = { items: Array.from({ length: 100 }, (_, index) => boxes({ id: `${index}` })) };
    expect(addShipmentTile(long, "custom")).toEqual({ profile: long });
  });

  // The barrel's 60 × 60 × 90 cm must not survive the change: the expected pallet has none of
  // these sides, only the fields listed in `kept`.
  it("keeps amount, weight, words and handling when goods change their kind", () => {
    const { profile, itemId = "" } = addShipmentTile({ items: [] }, "fleet:f1", fleetCatalog);
    const [changed] = changeShipmentItemKind(profile, itemId, "euro_pallet").items;
    const kept = { id: itemId, description: "Barrel", unitWeightKg: "25.5", keepUpright: true };
    expect(changed).toEqual(pallet(kept));
  });
});

// Sizes are all or nothing for boxes: none is fine, but one side makes the other two required. A
// euro pallet needs no typed size, and a fleet item needs a description and every side. The limits
// are tried from both sides, such as 0.05 and 0.04 cm or 5000 and 5000,5 cm. A quantity of "2.000"
// is refused rather than read as 2 or 2000.
it.each([
  [boxes(), {}],
  [boxes({ lengthCm: "10" }), { widthCm: "required", heightCm: "required" }],
  [pallet(), {}],
  [
    item({ fleetItemId: "f1" }),
    { description: "required", lengthCm: "required", widthCm: "required", heightCm: "required" },
  ],
  [custom({ description: " " }), { description: "required" }],
  [boxes({ description: "x".repeat(201) }), { description: "invalid" }],
  [custom({ unitWeightKg: "0.0004" }), { unitWeightKg: "invalid" }],
  [custom({ unitWeightKg: "0,001", lengthCm: "0.05", widthCm: "5000", heightCm: "1" }), {}],
  [
    custom({ lengthCm: "0.04", widthCm: "5000,5", heightCm: "-1" }),
    { lengthCm: "invalid", widthCm: "invalid", heightCm: "invalid" },
  ],
  [boxes({ quantity: "" }), { quantity: "required" }],
  [boxes({ quantity: "2.000" }), { quantity: "invalid" }],
])("goods %# have the errors %j", (goods, errors) => {
  expect(validateShipmentItem(goods)).toEqual(errors);
});

// Repair keeps what it can: too large a quantity is capped, an unreadable one returns to the
// default, and a pallet gets its standard length back. One bad side costs boxes their whole size,
// since a partial size would be invalid. Custom goods without a description cannot be repaired and
// give null.
it.each([
  [boxes({ quantity: "20000" }), boxes({ quantity: "10000" })],
  [boxes({ quantity: "abc" }), boxes()],
  [pallet({ lengthCm: "abc", heightCm: "x" }), pallet({ lengthCm: "120" })],
  [boxes({ lengthCm: "10", widthCm: "x" }), boxes()],
  [custom({ description: "", unitWeightKg: "3" }), null],
])("repairs goods %#", (goods, repaired) => {
  expect(sanitizeShipmentItem(goods)).toEqual(repaired);
});

// Older totals are spread over the pieces: 10 kg for 4 packages make 2.5 kg each. An unknown
// preset or a flag that is no boolean falls back to the default, while the id is kept.
describe("stored goods", () => {
  it.each([
    ["nothing", null, [DEFAULT_SHIPMENT_ITEM]],
    ["four packages", { packageCount: "4", totalWeightKg: "10" }, [item({ quantity: "4", unitWeightKg: "2.5" })]],
    ["a weight alone", { totalWeightKg: 10 }, [item({ unitWeightKg: "10" })]],
    ["an unknown size", { items: [{ id: "a", sizePreset: "huge", fragile: "yes" }] }, [item({ id: "a" })]],
  ])("of %s are read", (_name, stored, items) => {
    expect(normalizeGoodsProfile(stored).items).toEqual(items);
  });

  // All 150 stored items share one id, so the 100 distinct ones prove both the limit and the
  // replacement of duplicates.
  it("are a hundred at most, each with an id of its own", () => {
    const { items } = normalizeGoodsProfile({ items: Array.from({ length: 150 }, () => ({ id: "same" })) });
    expect(new Set(items.map(({ id }) => id)).size).toBe(100);
  });
});

describe("an order's goods lines", () => {
  const stored = create(ShipmentLineSchema, {
    lineId: "line-1",
    description: "Old name",
    quantity: "1",
    unit: "box",
    sku: "A-1",
    identifiers: [{ kind: ItemIdentifierKind.BARCODE, value: "400" }],
  });

  // Lines carry whole numbers in small units, so nothing is lost to fractions: 2 pieces are 2000
  // thousandths and 20,5 cm are 205 mm.
  it("are exact", () => {
    const size = { lengthCm: "100", widthCm: "20,5", heightCm: "20" };
    const profile = {
      items: [custom({ quantity: "2", unitWeightKg: "1.5", ...size }), boxes({ unitWeightKg: "0.001" })],
    };
    const { lines, ...totals } = shipmentTotals(profile);
    expect(lines[0]).toMatchObject({
      quantityMilli: 2000n,
      unitWeightGrams: 1500n,
      grossWeightKg: "3",
      dimensions: { lengthMm: 1000, widthMm: 205, heightMm: 200 },
    });
    // The boxes have no size, so the total volume stays empty instead of being too small. The
    // weight is known for both: 2 × 1.5 + 0.001 = 3.001 kg.
    expect(totals).toEqual({ packageCount: 3, grossWeightKg: "3.001", volumeM3: "" });
    // Without the boxes the volume is 2 × 1 × 0.205 × 0.2 = 0.082 m³.
    expect(shipmentTotals({ items: profile.items.slice(0, 1) }).volumeM3).toBe("0.082");
    // One pallet of unknown weight is enough to empty the total weight.
    expect(shipmentTotals({ items: [...profile.items, pallet()] }).grossWeightKg).toBe("");
  });

  it("keep what the server knows of them", () => {
    const profile = goodsProfileFromShipmentDetails({ lines: [stored] });
    const [goods] = profile?.items ?? [];
    if (!goods) throw new Error("The line is no item");
    // The new boxes come first, so the stored line has moved to second place and can only be found
    // by its id. Emptying the barcode must also remove the stored identifier.
    const edited = { items: [boxes({ id: "new" }), { ...goods, barcode: "" }] };
    const [added, kept] = goodsLinesFromProfile(edited, copyShipmentLines([stored]));
    expect([added?.sku, added?.unit]).toEqual([undefined, "piece"]);
    expect(kept).toMatchObject({ lineId: "line-1", sku: "A-1", unit: "box", identifiers: [], marksOrBarcode: "" });
    // Lines that the form never saw are known by their place alone.
    expect(goodsLinesFromProfile({ items: [boxes()] }, [stored])[0]).toMatchObject({
      description: "Old name",
      identifiers: [{ value: "400" }],
    });
  });

  // The way to lines and back must preserve half centimetres, quantities and handling.
  it("become goods again, unless a piece was cut", () => {
    const profile = { items: [pallet({ heightCm: "110.5", quantity: "3" }), custom({ id: "b", noStacking: true })] };
    const read = goodsProfileFromLines(goodsLinesFromProfile(profile));
    expect(read?.items.map(({ heightCm, quantity, noStacking }) => [heightCm, quantity, noStacking])).toEqual([
      ["110.5", "3", false],
      ["", "1", true],
    ]);
    // 1500 thousandths are one and a half pieces, which the form cannot express, so no profile is
    // returned at all.
    expect(goodsProfileFromLines([create(ShipmentLineSchema, { quantityMilli: 1500n })])).toBeUndefined();
    const named = create(ShipmentLineSchema, { lineId: "l", category: { key: "boxes" } });
    expect(goodsProfileFromLines([named])?.items).toEqual([boxes({ id: "l" })]);
  });

  // Removing the goods clears what was derived from them but not the reference, which the user
  // typed separately. An untouched default item counts as no goods, so without earlier details
  // there is nothing to return.
  it("leave the reference when the goods are gone", () => {
    const details = shipmentDetailsFromGoods({ items: [boxes()] });
    expect(details?.packageCount).toBe("1");
    const emptied = shipmentDetailsFromGoods({ items: [] }, details && { ...details, referenceNumber: "R1" });
    expect(emptied).toMatchObject({ referenceNumber: "R1", packageCount: "", lines: [] });
    expect(shipmentDetailsFromGoods({ items: [item({})] })).toBeUndefined();
  });
});

// The pallets have no height, so 1000 mm is assumed: 1200 × 800 × 1000 × 2 gives the 1,920,000,000
// mm³. They must also stay upright and unstacked, though the test sets no such flag.
it("asks for a vehicle with what is known or can be assumed", () => {
  expect(buildCargoProfile({ items: [pallet({ quantity: "2" })] })).toMatchObject({
    sizePreset: ItemSizePreset.EURO_PALLET,
    itemCount: 2,
    largestItem: { lengthMm: 1200, widthMm: 800, heightMm: 1000 },
    totalVolumeMm3: 1_920_000_000n,
    items: [{ stackingPolicy: StackingPolicy.PROHIBITED, orientationPolicy: OrientationPolicy.UPRIGHT_REQUIRED }],
  });
  // The largest item is put together side by side, from the longest, widest and highest: 1000 from
  // one, 600 from the other. The third item has no size and is left out of the count.
  const long = custom({ lengthCm: "100", widthCm: "20", heightCm: "20" });
  const wide = custom({ lengthCm: "30", widthCm: "60", heightCm: "10" });
  expect(buildCargoProfile({ items: [long, wide, custom({})] })).toMatchObject({
    sizePresetKey: "mixed",
    itemCount: 2,
    largestItem: { lengthMm: 1000, widthMm: 600, heightMm: 200 },
  });
  // Boxes without a size borrow the usual one of their category, 40 cm becoming 400 mm. Where the
  // category has none either, there is no profile.
  const usual = { key: "boxes", nameEn: "Boxes", nameDe: "Kartons", enabled: true };
  const defaultSizeCm = { length: 40, width: 30, height: 30 };
  expect(buildCargoProfile({ items: [boxes()] }, [{ ...usual, defaultSizeCm }])?.largestItem.lengthMm).toBe(400);
  expect(buildCargoProfile({ items: [boxes()] }, [usual])).toBeUndefined();
});
