/*
 * Translates the stored catalogs of goods, the platform's and a fleet's, into the shapes that the
 * order form works with. Enum numbers become text keys, and millimetres become centimetres:
 * numbers for goods categories, texts for named items. A named item can then be turned into the
 * fields of a shipment item. Nothing here writes back to the stored messages.
 */
import { ItemSizePreset } from "#sdk/gen/common/v1/types_pb";
import {
  GoodsCategoryImage,
  InternalOrderVehicleLayout,
  type FleetItemCatalog as StoredFleetItemCatalog,
  type ItemCatalog as StoredItemCatalog,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { scaledDecimal } from "./decimal-text";
import type { ShipmentItem } from "./shipment-items";

/**
 * ShipmentImageKey is derived from these values, so a picture added here joins the type by itself.
 */
const IMAGE_KEYS = {
  [GoodsCategoryImage.ENVELOPE]: "envelope",
  [GoodsCategoryImage.PARCEL]: "parcel",
  [GoodsCategoryImage.ARMCHAIR]: "armchair",
  [GoodsCategoryImage.APPLIANCE]: "appliance",
  [GoodsCategoryImage.WARDROBE]: "wardrobe",
  [GoodsCategoryImage.EURO_PALLET]: "euro_pallet",
  [GoodsCategoryImage.CUSTOM]: "custom",
} as const;

/** The pictures that stand for goods. */
export type ShipmentImageKey = (typeof IMAGE_KEYS)[keyof typeof IMAGE_KEYS];

/** A kind of goods that users pick instead of describing it. */
export type GoodsCategory = {
  key: string;
  nameEn: string;
  nameDe: string;
  enabled: boolean;
  image?: ShipmentImageKey;
  /** Assumed while no size is entered. */
  defaultSizeCm?: { length: number; width: number; height: number };
};

export type VehicleLayout = "carousel" | "tiles";

/** The goods that the platform offers for choice, and how its vehicle types are laid out. */
export type ItemCatalog = { revision: bigint; vehicleLayout: VehicleLayout; goodsCategories: GoodsCategory[] };

export function toItemCatalog(catalog: StoredItemCatalog): ItemCatalog {
  return {
    revision: catalog.revision,
    vehicleLayout: toVehicleLayout(catalog.vehicleLayout),
    goodsCategories: catalog.goodsCategories.map(({ key, nameEn, nameDe, enabled, image, defaultDimensions }) => {
      // Missing dimensions count as 0, and a size needs all three sides above 0. So 1200 × 800 × 0
      // mm gives no default size, while 1200 × 800 × 1000 mm gives 120 × 80 × 100 cm.
      const { lengthMm = 0, widthMm = 0, heightMm = 0 } = defaultDimensions ?? {};
      const hasSize = lengthMm > 0 && widthMm > 0 && heightMm > 0;
      // An image value without an entry in IMAGE_KEYS leaves the field out altogether, as does an
      // incomplete size, so readers must expect both to be absent.
      return {
        key,
        nameEn,
        nameDe,
        enabled,
        ...(image in IMAGE_KEYS && { image: IMAGE_KEYS[image as keyof typeof IMAGE_KEYS] }),
        ...(hasSize && { defaultSizeCm: { length: lengthMm / 10, width: widthMm / 10, height: heightMm / 10 } }),
      };
    }),
  };
}

export function toVehicleLayout(layout: InternalOrderVehicleLayout): VehicleLayout {
  // Any value other than TILES, even one that this code does not know, falls back to the carousel.
  return layout === InternalOrderVehicleLayout.TILES ? "tiles" : "carousel";
}

export function goodsCategoryLabel({ nameDe, nameEn }: Pick<GoodsCategory, "nameDe" | "nameEn">, locale: string) {
  // Matches by prefix and ignores case, so "de", "de-AT" and "DE" give the German name and every
  // other locale the English one.
  return locale.toLowerCase().startsWith("de") ? nameDe : nameEn;
}

/** Goods that a fleet transports often. Sizes and weight are texts, as in the form. */
export type FleetNamedItem = Pick<
  ShipmentItem,
  "id" | "lengthCm" | "widthCm" | "heightCm" | "unitWeightKg" | "fragile" | "keepUpright" | "noStacking"
> & { name: string; enabled: boolean };

export type FleetItemPreset = "euro_pallet" | "custom";

/** What a fleet offers to its dispatchers and customers. */
export type FleetItemCatalog = {
  revision: bigint;
  enabledPresets: FleetItemPreset[];
  namedItems: FleetNamedItem[];
  hiddenCategoryKeys?: string[];
};

/**
 * The satisfies clause makes the compiler demand a code for each FleetItemPreset. The list in
 * mapFleetItemCatalog is not checked that way and must be extended by hand.
 */
export const ITEM_PRESET_CODES = Object.freeze({
  euro_pallet: ItemSizePreset.EURO_PALLET,
  custom: ItemSizePreset.CUSTOM,
} satisfies Record<FleetItemPreset, ItemSizePreset>);

export function mapFleetItemCatalog(catalog: StoredFleetItemCatalog): FleetItemCatalog {
  const hiddenCategoryKeys = [...catalog.hiddenGoodsCategoryKeys];
  // This list sets the order of enabledPresets, whatever the stored order; stored duplicates and
  // codes outside the list drop out.
  const presets: FleetItemPreset[] = ["euro_pallet", "custom"];
  return {
    revision: catalog.revision,
    enabledPresets: presets.filter((preset) => catalog.enabledPresets.includes(ITEM_PRESET_CODES[preset])),
    namedItems: catalog.namedItems.map((item) => ({
      id: item.id,
      name: item.name,
      enabled: item.enabled,
      lengthCm: String((item.dimensions?.lengthMm ?? 0) / 10),
      widthCm: String((item.dimensions?.widthMm ?? 0) / 10),
      heightCm: String((item.dimensions?.heightMm ?? 0) / 10),
      unitWeightKg: scaledDecimal(item.unitWeightGrams, 3),
      fragile: item.fragile,
      keepUpright: item.keepUpright,
      noStacking: item.noStacking,
    })),
    ...(hiddenCategoryKeys.length > 0 && { hiddenCategoryKeys }),
  };
}

/** The goods that a named item stands for. */
export function namedItemToShipmentItem(item: FleetNamedItem) {
  // The id and the enabled flag stay behind, and the name becomes the description. Sizes and
  // weight pass on as the texts they are.
  const { name, lengthCm, widthCm, heightCm, unitWeightKg, fragile, keepUpright, noStacking } = item;
  const size = { lengthCm, widthCm, heightCm, unitWeightKg };
  return { sizePreset: "custom" as const, description: name, ...size, fragile, keepUpright, noStacking };
}
