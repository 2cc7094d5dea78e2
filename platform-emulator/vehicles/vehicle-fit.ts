/*
 * Judges for each hold whether the described goods go in, and recommends the first that takes
 * them. Goods are tested piece by piece for their measures, then together for volume and weight.
 * Sizes or weights that are not given are filled in from presets where there are any.
 */
import { create } from "@bufbuild/protobuf";
import { ItemSizePreset } from "#sdk/gen/common/v1/types_pb";
import {
  type CargoItem,
  type CargoProfile,
  VehicleFitStatus,
  VehicleRecommendationStatus,
  type VehicleTypeRecommendation,
  VehicleTypeRecommendationSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";

/** The hold of a vehicle type, in millimetres and grams. */
export type CargoHold = {
  vehicleTypeId: string;
  lengthMm: number;
  widthMm: number;
  heightMm: number;
  payloadGrams: number;
};

type Size = { lengthMm: number; widthMm: number; heightMm: number };

const PRESET_SIZES: Partial<Record<ItemSizePreset, Size & { grams: number }>> = {
  [ItemSizePreset.SMALL_ITEM]: { lengthMm: 400, widthMm: 300, heightMm: 300, grams: 10_000 },
  [ItemSizePreset.LARGE_ITEM]: { lengthMm: 800, widthMm: 600, heightMm: 600, grams: 30_000 },
  [ItemSizePreset.BULKY_ITEM]: { lengthMm: 1400, widthMm: 800, heightMm: 900, grams: 70_000 },
  [ItemSizePreset.EXTRA_LARGE_ITEM]: { lengthMm: 2200, widthMm: 1000, heightMm: 1200, grams: 120_000 },
  [ItemSizePreset.EURO_PALLET]: { lengthMm: 1200, widthMm: 800, heightMm: 1500, grams: 400_000 },
};

/** A tenth of the hold stays empty, however well it is packed. */
const USABLE_SHARE = 0.9;

/**
 * Without single items, the totals are treated as one kind of piece: 4 pieces of 100,000 g
 * together become 25,000 g each. A count of 0 is read as 1, which also avoids a division by zero.
 */
function fitOf(hold: CargoHold, profile: CargoProfile): VehicleFitStatus {
  const items: Pick<CargoItem, "sizePreset" | "quantity" | "unitWeightGrams" | "dimensions">[] = profile.items.length
    ? profile.items
    : [
        {
          sizePreset: profile.sizePreset,
          quantity: Math.max(1, profile.itemCount),
          unitWeightGrams: profile.totalWeightGrams / BigInt(Math.max(1, profile.itemCount)),
          dimensions: profile.largestItem,
        },
      ];
  let grams = 0;
  let volume = 0;
  for (const { sizePreset, quantity, unitWeightGrams, dimensions } of items) {
    const usual = PRESET_SIZES[sizePreset];
    const size = dimensions?.lengthMm ? dimensions : usual;
    if (size) {
      // Pieces may be turned on the floor, but not stood on end.
      const [long, short] = [Math.max(size.lengthMm, size.widthMm), Math.min(size.lengthMm, size.widthMm)];
      // Compares the longer side with the hold's length and the shorter with its width, so a piece
      // of 800 by 1200 mm fits a floor of 1300 by 900 mm.
      const stands = size.heightMm <= hold.heightMm && long <= hold.lengthMm && short <= hold.widthMm;
      if (!stands) return VehicleFitStatus.TOO_SMALL;
      volume += size.lengthMm * size.widthMm * size.heightMm * quantity;
    }
    // A weight of 0 means not given: the preset's weight is used, or 0 if weights are optional.
    grams += (Number(unitWeightGrams) || (profile.weightsOptional ? 0 : (usual?.grams ?? 0))) * quantity;
  }
  // Five euro pallets take 7.2 cubic metres and pass in a hold of 9.18, of which 8.262 are usable;
  // six take 8.64 and do not. Size is decided before weight, so goods that fail both are
  // TOO_SMALL.
  if (volume > hold.lengthMm * hold.widthMm * hold.heightMm * USABLE_SHARE) return VehicleFitStatus.TOO_SMALL;
  return grams > hold.payloadGrams ? VehicleFitStatus.TOO_HEAVY : VehicleFitStatus.FITS;
}

/** The smallest hold that takes the goods. Holds come smallest first. */
export function recommendVehicle(holds: readonly CargoHold[], profile: CargoProfile): VehicleTypeRecommendation {
  const fits = holds.map((hold) => ({ vehicleTypeId: hold.vehicleTypeId, status: fitOf(hold, profile) }));
  // Nothing is sorted here, so the recommendation depends on the order of the holds. Without a
  // match, or without holds, the status is NO_MATCH.
  const best = fits.find(({ status }) => status === VehicleFitStatus.FITS);
  return create(VehicleTypeRecommendationSchema, {
    status: best ? VehicleRecommendationStatus.RECOMMENDED : VehicleRecommendationStatus.NO_MATCH,
    vehicleTypeId: best?.vehicleTypeId,
    fits,
  });
}
