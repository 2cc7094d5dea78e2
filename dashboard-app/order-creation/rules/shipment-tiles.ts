/*
 * Connects the menu of goods with the items of an order. Tiles are built from categories, the
 * fleet's named items and two presets, and each has a string key. The same key can be worked out
 * from an existing item, which is how adding a tile finds a row to count up and how changing a
 * kind notices that nothing changes. Both operations return a new profile or, when they can't act,
 * the one they were given. Pictures and labels are chosen from the same item fields.
 */
import {
  type FleetItemCatalog,
  type FleetNamedItem,
  type GoodsCategory,
  goodsCategoryLabel,
  namedItemToShipmentItem,
  type ShipmentImageKey,
} from "./item-catalog";
import {
  DEFAULT_SHIPMENT_ITEM,
  type GoodsProfile,
  isLegacyPreset,
  type LegacyPresetKey,
  MAX_ITEM_QUANTITY,
  MAX_SHIPMENT_ITEMS,
  newShipmentItemId,
  type ShipmentItem,
} from "./shipment-items";

export const SHIPMENT_ITEM_KINDS = ["category", "fleet_item", "euro_pallet", "custom", "legacy"] as const;
export type ShipmentItemKind = (typeof SHIPMENT_ITEM_KINDS)[number];

/** One choice in the menu that asks what is transported. */
export type ShipmentTile =
  | { key: string; kind: "category"; category: GoodsCategory }
  | { key: string; kind: "fleet_item"; item: FleetNamedItem }
  | { key: string; kind: "euro_pallet" | "custom" };

/**
 * The prefixes keep category keys and fleet ids apart from each other and from the bare preset
 * keys. Building a key and reading it back must use the same ones.
 */
const CATEGORY_PREFIX = "category:";
const FLEET_PREFIX = "fleet:";

export function shipmentTilesFor(
  categories: readonly GoodsCategory[],
  fleetCatalog?: FleetItemCatalog,
): ShipmentTile[] {
  const { hiddenCategoryKeys = [], namedItems = [], enabledPresets } = fleetCatalog ?? {};
  // Without a catalogue, or without a preset list in it, both presets are offered; an empty list
  // offers neither.
  const presets = (["euro_pallet", "custom"] as const).filter((preset) => enabledPresets?.includes(preset) ?? true);
  return [
    ...categories
      .filter((category) => category.enabled && !hiddenCategoryKeys.includes(category.key))
      .map((category) => ({ key: CATEGORY_PREFIX + category.key, kind: "category" as const, category })),
    ...namedItems
      .filter((item) => item.enabled)
      .map((item) => ({ key: FLEET_PREFIX + item.id, kind: "fleet_item" as const, item })),
    ...presets.map((preset) => ({ key: preset, kind: preset })),
  ];
}

/**
 * The order of the checks decides when several fields are set: an item with a fleet id and the
 * euro pallet preset is a fleet item. Custom is what remains, so a blank preset without a category
 * counts as custom too.
 */
export function shipmentItemKind(item: ShipmentItem): ShipmentItemKind {
  if (item.fleetItemId) return "fleet_item";
  if (item.sizePreset === "euro_pallet") return "euro_pallet";
  if (item.categoryKey) return "category";
  return isLegacyPreset(item.sizePreset) ? "legacy" : "custom";
}

/** The tile that an item was made from. Items with a size of older versions belong to none. */
export function shipmentItemTileKey(item: ShipmentItem): string {
  const kind = shipmentItemKind(item);
  if (kind === "category") return CATEGORY_PREFIX + item.categoryKey;
  if (kind === "fleet_item") return FLEET_PREFIX + item.fleetItemId;
  // A legacy item answers with its preset, such as "small_item", which is not the key of any tile
  // in the menu.
  return kind === "legacy" ? item.sizePreset : kind;
}

export function shipmentTileImage(tile: ShipmentTile): ShipmentImageKey {
  if (tile.kind === "category") return tile.category.image ?? "parcel";
  // For the two presets the kind doubles as the image key.
  return tile.kind === "fleet_item" ? "parcel" : tile.kind;
}

const legacyImages: Record<LegacyPresetKey, ShipmentImageKey> = {
  small_item: "parcel",
  large_item: "parcel",
  bulky_item: "armchair",
  extra_large_item: "wardrobe",
};

export function shipmentItemImage(item: ShipmentItem, categories: readonly GoodsCategory[]): ShipmentImageKey {
  // This comes before the kind, so an item with both a category and a legacy size keeps the legacy
  // picture.
  if (isLegacyPreset(item.sizePreset)) return legacyImages[item.sizePreset];
  const kind = shipmentItemKind(item);
  if (kind === "category") return categories.find(({ key }) => key === item.categoryKey)?.image ?? "parcel";
  return kind === "euro_pallet" || kind === "custom" ? kind : "parcel";
}

/** What a tile says about a new item; null for goods that the fleet no longer has. */
function itemFieldsOfTile(tileKey: string, fleetCatalog?: FleetItemCatalog): Partial<ShipmentItem> | null {
  // "category:sofa" gives the category key "sofa", without a check that such a category is on
  // offer.
  if (tileKey.startsWith(CATEGORY_PREFIX)) return { categoryKey: tileKey.slice(CATEGORY_PREFIX.length) };
  if (!tileKey.startsWith(FLEET_PREFIX)) return { sizePreset: tileKey === "euro_pallet" ? "euro_pallet" : "custom" };
  const fleetItemId = tileKey.slice(FLEET_PREFIX.length);
  const named = fleetCatalog?.namedItems.find((item) => item.id === fleetItemId);
  return named ? { ...namedItemToShipmentItem(named), fleetItemId } : null;
}

/**
 * Adds goods of a kind. A second piece of the same kind counts up the first; what users describe themselves is always new.
 * There is no `itemId` when nothing could be added.
 */
export function addShipmentTile(
  profile: GoodsProfile,
  tileKey: string,
  fleetCatalog?: FleetItemCatalog,
  newId = newShipmentItemId,
): { profile: GoodsProfile; itemId?: string } {
  // Custom items are never merged, as two of them share a tile key but may describe different
  // goods.
  const same = tileKey === "custom" ? undefined : profile.items.find((item) => shipmentItemTileKey(item) === tileKey);
  if (same) {
    // Quantities are typed text: "2.7" counts up to 3, and text that Number cannot read, such as
    // "2,5", starts again at 1.
    const quantity = Math.trunc(Number(same.quantity) || 0) + 1;
    if (quantity > MAX_ITEM_QUANTITY) return { profile };
    const increased = { ...same, quantity: String(quantity) };
    return { profile: { items: profile.items.map((item) => (item === same ? increased : item)) }, itemId: same.id };
  }
  const fields = itemFieldsOfTile(tileKey, fleetCatalog);
  // The limit concerns new rows only; in a full list an existing row can still be counted up
  // above.
  if (!fields || profile.items.length >= MAX_SHIPMENT_ITEMS) return { profile };
  // The id is set last, because the default item brings the fixed id "item-1".
  const item = { ...DEFAULT_SHIPMENT_ITEM, ...fields, id: newId() };
  return { profile: { items: [...profile.items, item] }, itemId: item.id };
}

/** Makes an item another kind of goods; its amount, weight, words and handling stay. */
export function changeShipmentItemKind(
  profile: GoodsProfile,
  itemId: string,
  tileKey: string,
  fleetCatalog?: FleetItemCatalog,
): GoodsProfile {
  const item = profile.items.find(({ id }) => id === itemId);
  const fields = itemFieldsOfTile(tileKey, fleetCatalog);
  if (!item || !fields || shipmentItemTileKey(item) === tileKey) return profile;
  // Both links must go: a fleet id left behind would make shipmentItemKind report a fleet item
  // whatever the new tile is.
  const { categoryKey: _category, fleetItemId: _fleetItem, ...kept } = item;
  const { sizePreset, lengthCm, widthCm, heightCm } = DEFAULT_SHIPMENT_ITEM;
  // Later spreads win: the old preset and sizes are blanked first, then the tile's own fields are
  // laid over them. A custom item of 120 x 80 x 60 that becomes a category item thus ends with
  // blank sizes.
  const changed = { ...kept, sizePreset, lengthCm, widthCm, heightCm, ...fields };
  return { items: profile.items.map((candidate) => (candidate === item ? changed : candidate)) };
}

/** The words for goods that have no name of their own. */
export type ShipmentLabels = {
  euroPallet: string;
  custom: string;
  legacyPreset?: (preset: LegacyPresetKey) => string;
};

export function shipmentItemLabel(
  item: ShipmentItem,
  categories: readonly GoodsCategory[],
  locale: string,
  labels: ShipmentLabels,
  fleetCatalog?: FleetItemCatalog,
): string {
  const category = categories.find(({ key }) => key === item.categoryKey);
  const named = fleetCatalog?.namedItems.find(({ id }) => id === item.fleetItemId);
  // The item's own description comes first, then category, fleet name and preset. The || operator
  // matters, since blank texts have to fall through to the next choice as missing ones do.
  return (
    item.description?.trim() ||
    (category && goodsCategoryLabel(category, locale)) ||
    named?.name.trim() ||
    (item.sizePreset === "euro_pallet" && labels.euroPallet) ||
    (isLegacyPreset(item.sizePreset) && labels.legacyPreset?.(item.sizePreset)) ||
    labels.custom
  );
}
