import { isRecord } from "#app/runtime";
import { ItemSizePreset } from "#sdk/gen/common/v1/types_pb";

/** One kind of goods in an order that is being entered. Numbers stay as the user typed them. */
export type ShipmentItem = {
  id: string;
  categoryKey?: string;
  /** The fleet's named item that this one was copied from. */
  fleetItemId?: string;
  description?: string;
  barcode?: string;
  sizePreset: SizePresetKey | "";
  quantity: string;
  unitWeightKg: string;
  lengthCm: string;
  widthCm: string;
  heightCm: string;
  fragile: boolean;
  keepUpright: boolean;
  noStacking: boolean;
};

export type GoodsProfile = { items: ShipmentItem[] };

export const MAX_SHIPMENT_ITEMS = 100;
export const MAX_ITEM_QUANTITY = 10_000;

/** Sizes from older orders; they are still read and shown but no longer offered. */
export const LEGACY_PRESET_SIZES_CM = Object.freeze({
  small_item: [40, 30, 30],
  large_item: [80, 60, 60],
  bulky_item: [120, 80, 80],
  extra_large_item: [120, 80, 200],
} as const);

export type LegacyPresetKey = keyof typeof LEGACY_PRESET_SIZES_CM;
export type SizePresetKey = LegacyPresetKey | "euro_pallet" | "custom";

/** A euro pallet's footprint is fixed. Without a height it counts as one metre high. */
export const EURO_PALLET_SIZE = Object.freeze({ lengthCm: 120, widthCm: 80, minHeightCm: 100 });

export const SIZE_PRESET_CODES: Readonly<Record<SizePresetKey, ItemSizePreset>> = Object.freeze({
  small_item: ItemSizePreset.SMALL_ITEM,
  large_item: ItemSizePreset.LARGE_ITEM,
  bulky_item: ItemSizePreset.BULKY_ITEM,
  extra_large_item: ItemSizePreset.EXTRA_LARGE_ITEM,
  euro_pallet: ItemSizePreset.EURO_PALLET,
  custom: ItemSizePreset.CUSTOM,
});

export function isLegacyPreset(preset: string): preset is LegacyPresetKey {
  return Object.hasOwn(LEGACY_PRESET_SIZES_CM, preset);
}

export function normalizeSizePreset(value: unknown): SizePresetKey | "" {
  return typeof value === "string" && Object.hasOwn(SIZE_PRESET_CODES, value) ? (value as SizePresetKey) : "";
}

export function sizePresetCode(preset: SizePresetKey | ""): ItemSizePreset {
  return preset ? SIZE_PRESET_CODES[preset] : ItemSizePreset.UNSPECIFIED;
}

export function sizePresetKey(code: ItemSizePreset): SizePresetKey | "" {
  return normalizeSizePreset(Object.entries(SIZE_PRESET_CODES).find(([, known]) => known === code)?.[0]);
}

export const DEFAULT_SHIPMENT_ITEM: Readonly<ShipmentItem> = Object.freeze({
  id: "item-1",
  sizePreset: "",
  quantity: "1",
  unitWeightKg: "",
  lengthCm: "",
  widthCm: "",
  heightCm: "",
  fragile: false,
  keepUpright: false,
  noStacking: false,
});

export function defaultGoodsProfile(): GoodsProfile {
  return { items: [{ ...DEFAULT_SHIPMENT_ITEM }] };
}

/** Whether somebody has said anything about the goods. Handling marks alone describe nothing. */
export function isShipmentItemFilled(item: ShipmentItem): boolean {
  const { categoryKey, fleetItemId, description, barcode, unitWeightKg, lengthCm, widthCm, heightCm } = item;
  const texts = [categoryKey, fleetItemId, description, barcode, unitWeightKg, lengthCm, widthCm, heightCm];
  return item.sizePreset !== "" || item.quantity.trim() !== "1" || texts.some((text) => text?.trim());
}

/** Two items never share an id, nor does a new one inherit that of an item that was removed. */
export const newShipmentItemId = (): string => crypto.randomUUID();

const text = (value: unknown) => (typeof value === "string" || typeof value === "number" ? String(value) : "");

/** Reads goods that were stored, also by older versions, which knew a single item. */
export function normalizeGoodsProfile(stored: unknown, newId = newShipmentItemId): GoodsProfile {
  if (!isRecord(stored)) return defaultGoodsProfile();
  if (Array.isArray(stored.items) && stored.items.length > 0) {
    const taken = new Set<string>();
    const items = stored.items.slice(0, MAX_SHIPMENT_ITEMS).map((entry) => {
      const item = readItem(isRecord(entry) ? entry : {});
      if (!item.id || taken.has(item.id)) item.id = newId();
      taken.add(item.id);
      return item;
    });
    return { items };
  }
  const singleItemFields = ["sizePreset", "packageCount", "totalWeightKg", "lengthCm", "widthCm", "heightCm"];
  if (!singleItemFields.some((field) => field in stored)) return defaultGoodsProfile();
  const { id } = DEFAULT_SHIPMENT_ITEM;
  return { items: [readItem({ ...stored, id, quantity: stored.packageCount, unitWeightKg: unitWeight(stored) })] };
}

function readItem(stored: Record<string, unknown>): ShipmentItem {
  return {
    id: text(stored.id),
    ...(text(stored.categoryKey) && { categoryKey: text(stored.categoryKey) }),
    ...(text(stored.fleetItemId) && { fleetItemId: text(stored.fleetItemId) }),
    ...("description" in stored && { description: text(stored.description) }),
    ...("barcode" in stored && { barcode: text(stored.barcode) }),
    sizePreset: normalizeSizePreset(stored.sizePreset),
    quantity: text(stored.quantity) || "1",
    unitWeightKg: text(stored.unitWeightKg),
    lengthCm: text(stored.lengthCm),
    widthCm: text(stored.widthCm),
    heightCm: text(stored.heightCm),
    fragile: stored.fragile === true,
    keepUpright: stored.keepUpright === true,
    noStacking: stored.noStacking === true,
  };
}

/** Older versions kept the weight of all packages together. */
function unitWeight(stored: Record<string, unknown>): string {
  const total = text(stored.totalWeightKg);
  const packages = Number(text(stored.packageCount));
  const weight = Number(total.trim().replace(",", "."));
  if (!total.trim() || Number.isNaN(weight) || !Number.isInteger(packages) || packages <= 0) return total;
  return String(Math.round((weight / packages) * 1000) / 1000);
}
