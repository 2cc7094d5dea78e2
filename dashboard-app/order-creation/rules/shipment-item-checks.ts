/*
 * Checks the typed texts of a shipment item and turns its amounts into the whole numbers that
 * orders carry: pieces, millimetres and grams. All amounts go through one scaling step, where null
 * stands for a value that cannot be used. Validation builds on these conversions and reports
 * problems by field. Repair starts from that report, changes the fields at fault and validates the
 * result once more before handing it on.
 */
import { parseDecimal } from "./decimal-text";
import {
  EURO_PALLET_SIZE,
  type GoodsProfile,
  isShipmentItemFilled,
  MAX_ITEM_QUANTITY,
  type ShipmentItem,
} from "./shipment-items";
import { shipmentItemKind } from "./shipment-tiles";

const MAX_DESCRIPTION_LENGTH = 200;
const MAX_SIZE_CM = 5_000;
const MAX_UNIT_WEIGHT_KG = 100_000;

const SIZE_FIELDS = ["lengthCm", "widthCm", "heightCm"] as const;
type CheckedField = "quantity" | "description" | "unitWeightKg" | (typeof SIZE_FIELDS)[number];

/** What is wrong with an item, by field. */
export type ShipmentItemErrors = Partial<Record<CheckedField, "required" | "invalid">>;

/** The whole number of smaller units that a typed amount means, or null when orders cannot carry it. */
function scaledAmount(text: string, unitsEach: number, max: number): number | null {
  const amount = parseDecimal(text);
  // A null amount counts as 0 here only for the arithmetic; the next line still answers null.
  // Rounding comes before the lower limit: 0.04 cm is 0.4 mm, rounds to 0 and is refused, while
  // 12.34 cm becomes 123 mm. The upper limit applies to the amount as typed.
  const scaled = Math.round((amount ?? 0) * unitsEach);
  return amount !== null && amount <= max && scaled >= 1 ? scaled : null;
}

/**
 * Digits only, since the rounding in scaledAmount would otherwise turn 1.5 pieces into 2.
 */
export const itemPieces = ({ quantity }: ShipmentItem): number | null =>
  /^\d+$/.test(quantity.trim()) ? scaledAmount(quantity, 1, MAX_ITEM_QUANTITY) : null;
export const itemSizeMm = (sizeCm: string): number | null => scaledAmount(sizeCm, 10, MAX_SIZE_CM);
export const itemWeightGrams = ({ unitWeightKg }: ShipmentItem): number | null =>
  scaledAmount(unitWeightKg, 1000, MAX_UNIT_WEIGHT_KG);

export function validateShipmentItem(item: ShipmentItem): ShipmentItemErrors {
  const errors: ShipmentItemErrors = {};
  const kind = shipmentItemKind(item);

  if (!item.quantity.trim()) errors.quantity = "required";
  else if (itemPieces(item) === null) errors.quantity = "invalid";

  const description = item.description?.trim() ?? "";
  if (!description && (kind === "custom" || kind === "fleet_item")) errors.description = "required";
  else if (description.length > MAX_DESCRIPTION_LENGTH) errors.description = "invalid";

  // A fleet item needs all three sizes and a euro pallet may leave any of them blank. For the
  // other kinds one entered size makes the other two required.
  const needsEverySize =
    kind === "fleet_item" || (kind !== "euro_pallet" && SIZE_FIELDS.some((field) => item[field].trim()));
  for (const field of SIZE_FIELDS) {
    if (!item[field].trim()) {
      if (needsEverySize) errors[field] = "required";
    } else if (itemSizeMm(item[field]) === null) errors[field] = "invalid";
  }

  if (item.unitWeightKg.trim() && itemWeightGrams(item) === null) errors.unitWeightKg = "invalid";
  return errors;
}

export function isShipmentItemValid(item: ShipmentItem): boolean {
  return Object.keys(validateShipmentItem(item)).length === 0;
}

/** Repairs what an order cannot carry, or gives null when nothing sensible is left. */
export function sanitizeShipmentItem(item: ShipmentItem): ShipmentItem | null {
  if (isShipmentItemValid(item)) return item;
  const errors = validateShipmentItem(item);
  const repaired = { ...item };
  if (errors.quantity) {
    // 2.7 pieces become 2, 0 becomes 1, 20000 becomes 10000, and text that gives no number becomes
    // 1.
    const pieces = Math.trunc(parseDecimal(item.quantity) ?? 1);
    repaired.quantity = String(Math.min(Math.max(pieces, 1), MAX_ITEM_QUANTITY));
  }
  if (errors.description) repaired.description = item.description?.trim().slice(0, MAX_DESCRIPTION_LENGTH) ?? "";
  if (errors.unitWeightKg) repaired.unitWeightKg = "";
  if (item.sizePreset === "euro_pallet") {
    if (errors.lengthCm) repaired.lengthCm = String(EURO_PALLET_SIZE.lengthCm);
    if (errors.widthCm) repaired.widthCm = String(EURO_PALLET_SIZE.widthCm);
    if (errors.heightCm) repaired.heightCm = "";
  } else if (SIZE_FIELDS.some((field) => errors[field])) {
    // One bad size clears all three, because the two that are left would fail as incomplete.
    Object.assign(repaired, { lengthCm: "", widthCm: "", heightCm: "" });
  }
  // A fleet item needs a description and sizes, so the link goes when either is lacking. The rest
  // can still pass by its category or as a custom item with a description.
  if (repaired.sizePreset === "custom" && (errors.description || !repaired.lengthCm.trim())) {
    repaired.sizePreset = "";
    delete repaired.fleetItemId;
  }
  // Repairs do not cure everything: a custom item without a description and category still fails
  // here and gives null.
  return isShipmentItemFilled(repaired) && isShipmentItemValid(repaired) ? repaired : null;
}

/** The goods that an order is priced and made with. */
export function sanitizeGoodsProfile(profile: GoodsProfile): GoodsProfile {
  return { items: profile.items.filter(isShipmentItemFilled).flatMap((item) => sanitizeShipmentItem(item) ?? []) };
}
