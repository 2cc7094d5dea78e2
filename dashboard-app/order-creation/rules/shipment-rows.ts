import type { GoodsCategory } from "./item-catalog";
import { isShipmentItemValid, type ShipmentItemErrors, validateShipmentItem } from "./shipment-item-checks";
import {
  type GoodsProfile,
  isLegacyPreset,
  isShipmentItemFilled,
  LEGACY_PRESET_SIZES_CM,
  type ShipmentItem,
} from "./shipment-items";

export type SizeCm = { length: number | string; width: number | string; height: number | string };

export const formatSizeCm = ({ length, width, height }: SizeCm, locale: string): string =>
  [length, width, height].map((size) => Number(size).toLocaleString(locale, { useGrouping: false })).join(" × ");

export const filledShipmentItems = ({ items }: GoodsProfile): ShipmentItem[] => items.filter(isShipmentItemFilled);

/** Whether all that was entered about the goods can be sent. */
export const areGoodsValid = (profile: GoodsProfile): boolean =>
  filledShipmentItems(profile).every(isShipmentItemValid);

/** Whether an item that users describe themselves says nothing yet. */
export function isBlankCustomItem({ categoryKey, fleetItemId, ...item }: ShipmentItem): boolean {
  const texts = [item.description, item.barcode, item.unitWeightKg, item.lengthCm, item.widthCm, item.heightCm];
  const isCustom = !categoryKey && !fleetItemId && (item.sizePreset === "" || item.sizePreset === "custom");
  return isCustom && texts.every((text) => !text?.trim());
}

/** The size that is assumed for an item while nobody has entered one. */
export function assumedSizeCm(item: ShipmentItem, categories: readonly GoodsCategory[]): SizeCm | undefined {
  if ([item.lengthCm, item.widthCm, item.heightCm].some((size) => size.trim())) return undefined;
  if (isLegacyPreset(item.sizePreset)) {
    const [length, width, height] = LEGACY_PRESET_SIZES_CM[item.sizePreset];
    return { length, width, height };
  }
  return categories.find(({ key }) => key === item.categoryKey)?.defaultSizeCm;
}

export type ShipmentFieldGroup = "description" | "dimensions" | "weight";
type RowErrorKey = "descriptionRequired" | "dimensionInvalid" | "dimensionsRequired" | "weightInvalid";

/**
 * What a row says about its item's fields, the most important first. That something is missing waits until the user has
 * left the field.
 */
export function shipmentRowErrors(
  item: ShipmentItem,
  touched: ReadonlySet<ShipmentFieldGroup>,
): { group: ShipmentFieldGroup; key: RowErrorKey }[] {
  const errors: ShipmentItemErrors = validateShipmentItem(item);
  const sizes = [errors.lengthCm, errors.widthCm, errors.heightCm];
  const found: { group: ShipmentFieldGroup; key: RowErrorKey }[] = [];
  if (errors.description === "invalid" || (errors.description && touched.has("description"))) {
    found.push({ group: "description", key: "descriptionRequired" });
  }
  if (sizes.includes("invalid")) found.push({ group: "dimensions", key: "dimensionInvalid" });
  else if (sizes.includes("required") && touched.has("dimensions")) {
    found.push({ group: "dimensions", key: "dimensionsRequired" });
  }
  if (errors.unitWeightKg) found.push({ group: "weight", key: "weightInvalid" });
  return found;
}

const SIZE_FIELDS = ["lengthCm", "widthCm", "heightCm"] as const;

/** Spreads what was typed or pasted into one of three sizes over those that follow: "120x80x60" fills all of them. */
export function spreadSizes(
  typed: string,
  index: number,
): { patch: Partial<Pick<ShipmentItem, (typeof SIZE_FIELDS)[number]>>; focusIndex?: number } {
  const pieces = typed.split(/[x×*\s]+/i).map((piece) => piece.replace(/[^\d.,]/g, ""));
  const patch: Partial<Pick<ShipmentItem, (typeof SIZE_FIELDS)[number]>> = {};
  pieces.forEach((piece, offset) => {
    const field = SIZE_FIELDS[index + offset];
    if (field && (offset === 0 || piece)) patch[field] = piece;
  });
  return pieces.length > 1 ? { patch, focusIndex: Math.min(index + pieces.length - 1, 2) } : { patch };
}
