/*
 * Condenses the goods of an order into a cargo profile, turns that into the protobuf message, and
 * reads the vehicle recommendation for the chosen type. Each filled item becomes a cargo item with
 * sizes in millimetres and weight in grams, where missing sizes may be replaced by assumed ones.
 * Totals and greatest sides are then computed over these items. Items without a piece count or a
 * complete size are left out, so a profile can cover less than was entered.
 */
import { create } from "@bufbuild/protobuf";
import { ItemSizePreset, OrientationPolicy, type StackingPolicy } from "#sdk/gen/common/v1/types_pb";
import {
  type CargoProfile as CargoProfileMessage,
  CargoProfileSchema,
  VehicleFitStatus,
  type VehicleTypeRecommendation,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type GoodsDimensions, itemStackingPolicy, pieceVolumeMm3 } from "./goods-lines";
import type { GoodsCategory } from "./item-catalog";
import { itemPieces, itemSizeMm, itemWeightGrams } from "./shipment-item-checks";
import {
  EURO_PALLET_SIZE,
  type GoodsProfile,
  isLegacyPreset,
  isShipmentItemFilled,
  LEGACY_PRESET_SIZES_CM,
  type ShipmentItem,
  SIZE_PRESET_CODES,
  type SizePresetKey,
} from "./shipment-items";

type CargoItem = {
  id: string;
  categoryKey?: string;
  description: string;
  sizePreset: ItemSizePreset;
  sizePresetKey: SizePresetKey;
  quantity: number;
  unitWeightGrams: bigint;
  dimensions: GoodsDimensions;
  stackingPolicy: StackingPolicy;
  orientationPolicy: OrientationPolicy;
  fragile: boolean;
};

/** What has to fit into a vehicle. */
export type CargoProfile = {
  /**
   * The size of the sole item, or MIXED as soon as there are several, even if they all have the
   * same preset.
   */
  sizePreset: ItemSizePreset;
  sizePresetKey: SizePresetKey | "mixed";
  /**
   * Counts pieces, not entries: 3 boxes and 2 pallets make 5.
   */
  itemCount: number;
  totalWeightGrams: bigint;
  totalVolumeMm3: bigint;
  /** The greatest length, width and height, each on its own. */
  largestItem: GoodsDimensions;
  items: CargoItem[];
  weightsOptional?: boolean;
};

/** The goods as far as their size is known or can be assumed; nothing when that holds for none. */
export function buildCargoProfile(
  profile: GoodsProfile,
  categories: readonly GoodsCategory[] = [],
): CargoProfile | undefined {
  // An item that cannot be converted comes back as null and is replaced by an empty list, which
  // flatMap removes.
  const items = profile.items.filter(isShipmentItemFilled).flatMap((item) => toCargoItem(item, categories) ?? []);
  const [first] = items;
  if (!first) return undefined;
  const single = items.length === 1;
  // Multiplies by the pieces of each item: 2 pieces of 15,000 g and 1 of 5,000 g give 35,000 g.
  // BigInt throws on fractions, so quantities have to be whole numbers.
  const total = (amount: (item: CargoItem) => bigint) =>
    items.reduce((sum, item) => sum + amount(item) * BigInt(item.quantity), 0n);
  // The result may match no real item: 1200 × 800 × 150 and 600 × 400 × 1000 mm give 1200 × 800 ×
  // 1000. It needs at least one item, which the check above ensures.
  const greatest = (side: keyof GoodsDimensions) => Math.max(...items.map(({ dimensions }) => dimensions[side]));
  return {
    sizePreset: single ? first.sizePreset : ItemSizePreset.MIXED,
    sizePresetKey: single ? first.sizePresetKey : "mixed",
    itemCount: items.reduce((sum, { quantity }) => sum + quantity, 0),
    totalWeightGrams: total((item) => item.unitWeightGrams),
    totalVolumeMm3: total(pieceVolumeMm3),
    largestItem: { lengthMm: greatest("lengthMm"), widthMm: greatest("widthMm"), heightMm: greatest("heightMm") },
    items,
    weightsOptional: true,
  };
}

/**
 * An unknown weight enters as 0 g and does not exclude the item, unlike an unknown size. Pallets
 * require upright transport whether or not keepUpright is set.
 */
function toCargoItem(item: ShipmentItem, categories: readonly GoodsCategory[]): CargoItem | null {
  const quantity = itemPieces(item);
  const dimensions = assumedDimensions(item, categories);
  if (!quantity || !dimensions) return null;
  const isPallet = item.sizePreset === "euro_pallet";
  // Presets that are neither the pallet nor a legacy one are reported as "custom".
  const sizePresetKey = isPallet ? "euro_pallet" : isLegacyPreset(item.sizePreset) ? item.sizePreset : "custom";
  return {
    id: item.id,
    ...(item.categoryKey && { categoryKey: item.categoryKey }),
    description: item.description?.trim() ?? "",
    sizePreset: SIZE_PRESET_CODES[sizePresetKey],
    sizePresetKey,
    quantity,
    unitWeightGrams: BigInt(itemWeightGrams(item) ?? 0),
    dimensions,
    stackingPolicy: itemStackingPolicy(item),
    orientationPolicy:
      isPallet || item.keepUpright ? OrientationPolicy.UPRIGHT_REQUIRED : OrientationPolicy.UNSPECIFIED,
    fragile: item.fragile,
  };
}

function assumedDimensions(item: ShipmentItem, categories: readonly GoodsCategory[]): GoodsDimensions | null {
  const entered = [item.lengthCm, item.widthCm, item.heightCm];
  // Assumed sizes fill in side by side, and centimetres times 10 give millimetres. A pallet with
  // only its height entered keeps that height and takes length and width from the standard size.
  const sides = entered.map((size, index) => itemSizeMm(size) ?? (assumedSizesCm(item, categories)?.[index] ?? 0) * 10);
  const [lengthMm, widthMm, heightMm] = sides;
  // A side of 0 counts as missing, so one unknown side is enough to drop the item.
  return lengthMm && widthMm && heightMm ? { lengthMm, widthMm, heightMm } : null;
}

/** Sizes that stand in for those that nobody entered. */
function assumedSizesCm(item: ShipmentItem, categories: readonly GoodsCategory[]): readonly number[] | undefined {
  if (item.sizePreset === "euro_pallet") {
    return [EURO_PALLET_SIZE.lengthCm, EURO_PALLET_SIZE.widthCm, EURO_PALLET_SIZE.minHeightCm];
  }
  if (isLegacyPreset(item.sizePreset)) return LEGACY_PRESET_SIZES_CM[item.sizePreset];
  // The usual size of a category applies only if no side was typed. A usual size of 200 × 90 × 80
  // cm is ignored once somebody enters 220 for the length, since mixing the two could describe an
  // object that does not exist.
  const hasSize = [item.lengthCm, item.widthCm, item.heightCm].some((size) => size.trim());
  const usual = categories.find(({ key }) => key === item.categoryKey)?.defaultSizeCm;
  return usual && !hasSize ? [usual.length, usual.width, usual.height] : undefined;
}

/**
 * Ids, descriptions, category keys and the total volume stay behind; only the fields listed here
 * go into the message.
 */
export function cargoProfileMessage(profile: CargoProfile): CargoProfileMessage {
  const { sizePreset, itemCount, totalWeightGrams, largestItem, weightsOptional = false, items } = profile;
  return create(CargoProfileSchema, {
    sizePreset,
    itemCount,
    totalWeightGrams,
    largestItem,
    weightsOptional,
    items: items.map((item) => ({
      sizePreset: item.sizePreset,
      quantity: item.quantity,
      unitWeightGrams: item.unitWeightGrams,
      dimensions: item.dimensions,
      stackingPolicy: item.stackingPolicy,
      fragile: item.fragile,
      orientationPolicy:
        item.sizePreset === ItemSizePreset.EURO_PALLET ? OrientationPolicy.UPRIGHT_REQUIRED : item.orientationPolicy,
    })),
  });
}

/** Whether the goods fit the chosen vehicle type, and which one they would fit. */
export type SelectedVehicleFit = {
  status: "unknown" | "fits" | "tooSmall" | "tooHeavy";
  recommendedVehicleTypeId?: string;
};

const fitStatuses: Record<VehicleFitStatus, SelectedVehicleFit["status"]> = {
  [VehicleFitStatus.UNSPECIFIED]: "unknown",
  [VehicleFitStatus.FITS]: "fits",
  [VehicleFitStatus.TOO_SMALL]: "tooSmall",
  [VehicleFitStatus.TOO_HEAVY]: "tooHeavy",
};

export function selectedVehicleFitStatus(
  fit: { data?: VehicleTypeRecommendation; hasCurrentResult: boolean },
  vehicleTypeId: string | null | undefined,
): SelectedVehicleFit {
  // Data from an earlier request does not count: without a current result the answer is "unknown",
  // with no recommendation.
  if (!vehicleTypeId || !fit.hasCurrentResult || !fit.data) return { status: "unknown" };
  // A vehicle type that the result does not list ends up as "unknown" too, but the recommendation
  // is still passed on.
  const status = fit.data.fits.find((candidate) => candidate.vehicleTypeId === vehicleTypeId)?.status;
  const recommended = fit.data.vehicleTypeId;
  return {
    status: fitStatuses[status ?? VehicleFitStatus.UNSPECIFIED],
    ...(recommended && { recommendedVehicleTypeId: recommended }),
  };
}
