/*
 * Compact tables for vehicle types, extras and goods are expanded here into store records. For
 * each type, seedVehicleTypes writes the German record, an English translation, the platform's
 * standard tariff and every extra in both languages; one item catalogue for the whole platform
 * follows. VEHICLE_TYPE_IDS and CARGO_HOLDS are derived from the same type table when the module
 * loads, so they need no store and cannot drift from what is seeded. Position in a table matters,
 * as it becomes the display or sort order.
 */
import { create } from "@bufbuild/protobuf";
import { FleetTariffSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import {
  ExtraType,
  GoodsCategoryImage,
  InternalOrderVehicleLayout,
  ItemCatalogSchema,
  VehicleExtraSchema,
  VehicleRegistrationPolicy,
  VehicleTypeSchema,
  VehicleTypeTranslationSchema,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { PLATFORM_TARIFF_OWNER } from "../pricing/tariff-owner";
import type { Store } from "../store/store";
import type { CargoHold } from "../vehicles/vehicle-fit";

/**
 * One row of the type table. The tuples are read by position, and their labels have no effect at
 * run time: swapping width and height, or the near and far price, still compiles.
 */
type TypeSeed = {
  id: string;
  category: "transporter" | "lkw";
  /**
   * German fills the main record, while the English tuple below goes into a separate translation.
   * Both must keep the same order of texts.
   */
  de: [name: string, description: string, loads: string];
  en: [name: string, description: string, loads: string];
  /**
   * A single text for display, with several models separated by commas.
   */
  models: string;
  /** Length, width and height of the hold in metres, payload in kilograms, pallets. */
  hold: [length: number, width: number, height: number, payloadKg: number, pallets: number];
  /** Base fare, price per kilometre on the first 50 km and after them, minimum fare: all in cents. */
  fares: [base: bigint, near: bigint, far: bigint, minimum: bigint];
};

/** Smallest first. */
const TYPES: TypeSeed[] = [
  {
    id: "small-van",
    category: "transporter",
    de: [
      "Kleintransporter",
      "Für Pakete und einzelne Möbel in der Stadt.",
      "10 Umzugskartons, Waschmaschine, 1 Europalette",
    ],
    en: [
      "Small van",
      "For parcels and single pieces of furniture in town.",
      "10 moving boxes, washing machine, 1 Euro pallet",
    ],
    models: "Corvo City",
    hold: [1.8, 1.2, 1.2, 600, 1],
    fares: [1900n, 135n, 85n, 3900n],
  },
  {
    id: "long-van",
    category: "transporter",
    de: ["Transporter lang", "Hoch und lang, für Paletten und sperrige Ware.", "4 Europaletten, Sofa, Küchenzeile"],
    en: ["Van, long", "High and long, for pallets and bulky goods.", "4 Euro pallets, sofa, kitchen units"],
    models: "Halvar Transit 35",
    hold: [4.2, 1.75, 1.9, 1200, 4],
    fares: [2900n, 165n, 110n, 5900n],
  },
  {
    id: "box-van",
    category: "transporter",
    de: ["Kofferfahrzeug", "Gerader Koffer mit Ladebordwand.", "8 Europaletten, 2-Zimmer-Wohnung"],
    en: ["Box van", "Straight box with a tail lift.", "8 Euro pallets, two-room flat"],
    models: "Halvar Cargo L2, Halvar Cargo L3",
    hold: [4.9, 2.1, 2.2, 900, 8],
    fares: [3900n, 195n, 130n, 7900n],
  },
  {
    id: "truck-7-5",
    category: "lkw",
    de: ["Lkw 7,5 t", "Für Teilladungen bis zweieinhalb Tonnen.", "15 Europaletten, Maschinen"],
    en: ["Truck 7.5 t", "For part loads of up to two and a half tonnes.", "15 Euro pallets, machines"],
    models: "Norvik T75",
    hold: [6.1, 2.45, 2.4, 2600, 15],
    fares: [5900n, 235n, 165n, 12900n],
  },
  {
    id: "truck-12",
    category: "lkw",
    de: ["Lkw 12 t", "Für schwere Teilladungen mit Ladebordwand.", "18 Europaletten, Baustoffe"],
    en: ["Truck 12 t", "For heavy part loads, with a tail lift.", "18 Euro pallets, building materials"],
    models: "Norvik T120",
    hold: [7.2, 2.45, 2.5, 5500, 18],
    fares: [7900n, 275n, 190n, 16900n],
  },
  {
    id: "semi-trailer",
    category: "lkw",
    de: ["Sattelzug", "Für ganze Ladungen.", "33 Europaletten, 24 t Ladung"],
    en: ["Semi-trailer", "For full loads.", "33 Euro pallets, 24 t of goods"],
    models: "Norvik Longline 460",
    hold: [13.6, 2.48, 2.7, 24000, 33],
    fares: [14900n, 320n, 165n, 29900n],
  },
];

/**
 * Keeps the order of the table, smallest vehicle first.
 */
export const VEHICLE_TYPE_IDS = TYPES.map(({ id }) => id);

/**
 * Converts metres to millimetres and kilograms to grams, both by a factor of 1000: the small van's
 * 1.8 m and 600 kg become 1800 and 600,000. The pallet count is not taken over, so a hold is
 * described by size and payload alone.
 */
export const CARGO_HOLDS: CargoHold[] = TYPES.map(({ id, hold: [length, width, height, payloadKg] }) => ({
  vehicleTypeId: id,
  lengthMm: length * 1000,
  widthMm: width * 1000,
  heightMm: height * 1000,
  payloadGrams: payloadKg * 1000,
}));

/**
 * Here name is the German text and en the English one. The quantity limit is given for extras that
 * are counted, the options for the one where a customer picks from a list.
 */
type ExtraSeed = {
  id: string;
  name: string;
  en: string;
  type: ExtraType;
  basePriceCents: bigint;
  maxQuantity?: number;
  options?: { id: string; name: string; en: string; priceDeltaCents: bigint }[];
};

/**
 * Every vehicle type gets all of these. Six extras for six types in two languages make 72 entries,
 * so one more row here adds twelve.
 */
const EXTRAS: ExtraSeed[] = [
  {
    id: "loading_help",
    name: "Fahrer hilft beim Laden",
    en: "Driver helps with loading",
    type: ExtraType.BOOLEAN,
    basePriceCents: 1500n,
  },
  { id: "second_person", name: "Zweite Person", en: "Second person", type: ExtraType.BOOLEAN, basePriceCents: 4500n },
  {
    id: "loading_time",
    name: "Ladezeit",
    en: "Loading time",
    type: ExtraType.LOADING_TIME,
    basePriceCents: 1200n,
    maxQuantity: 16,
  },
  {
    id: "carry_upstairs",
    name: "Tragen ins Stockwerk",
    en: "Carry upstairs",
    type: ExtraType.SELECT_ONE,
    basePriceCents: 1000n,
    options: [
      { id: "lift", name: "Mit Aufzug", en: "With a lift", priceDeltaCents: 0n },
      { id: "floor_1_2", name: "1. bis 2. Stock", en: "1st or 2nd floor", priceDeltaCents: 1500n },
      { id: "floor_3_up", name: "Ab 3. Stock", en: "3rd floor and above", priceDeltaCents: 3500n },
    ],
  },
  {
    id: "straps",
    name: "Zusätzliche Spanngurte",
    en: "Additional straps",
    type: ExtraType.QUANTITY,
    basePriceCents: 200n,
    maxQuantity: 10,
  },
  {
    id: "neutral_delivery",
    name: "Neutrale Lieferung",
    en: "Neutral delivery",
    type: ExtraType.BOOLEAN,
    basePriceCents: 500n,
  },
];

/**
 * Sizes are length, width and height in millimetres, unlike the holds above, which are in metres.
 */
const GOODS: [key: string, de: string, en: string, image: GoodsCategoryImage, size: [number, number, number]][] = [
  ["documents", "Dokumente", "Documents", GoodsCategoryImage.ENVELOPE, [350, 250, 50]],
  ["boxes", "Paket", "Parcel", GoodsCategoryImage.PARCEL, [400, 300, 300]],
  ["furniture", "Möbel", "Furniture", GoodsCategoryImage.ARMCHAIR, [900, 900, 1000]],
  ["appliances", "Haushaltsgerät", "Appliance", GoodsCategoryImage.APPLIANCE, [600, 600, 850]],
  ["wardrobe", "Schrank", "Wardrobe", GoodsCategoryImage.WARDROBE, [1500, 600, 2000]],
];

/** The platform's vehicle types with their standard prices, extras and kinds of goods. */
export function seedVehicleTypes(store: Store): void {
  // The index becomes displayOrder, counted from 1, so moving a row in the table also moves the
  // type in that order.
  for (const [index, type] of TYPES.entries()) {
    const [length, width, height, payloadKg, pallets] = type.hold;
    const [name, description, loadExamples] = type.de;
    // Display texts are made from the same numbers that CARGO_HOLDS uses. Payloads from 1000 kg on
    // are shown in tonnes: 600 becomes "600 kg" and 2600 becomes "2.6 t". The base fare changes
    // from whole cents as a bigint to a plain number in euros, so 1900n is stored as 19.
    const record = create(VehicleTypeSchema, {
      id: type.id,
      name,
      description,
      loadExamples,
      maxDimensions: `${length} × ${width} × ${height} m`,
      maxWeight: payloadKg >= 1000 ? `${payloadKg / 1000} t` : `${payloadKg} kg`,
      modelExamples: type.models,
      palletCapacity: String(pallets),
      iconPath: `/vehicle-types/${type.id}.svg`,
      category: type.category,
      displayOrder: index + 1,
      basePrice: Number(type.fares[0]) / 100,
      active: true,
      registrationPolicy: VehicleRegistrationPolicy.LICENSE_PLATE_REQUIRED,
    });
    store.vehicleTypes.put(type.id, record);
    // Only the three texts are translated. Sizes, prices and order stay in the main record, so
    // they exist once.
    const [english, englishDescription, englishLoads] = type.en;
    const texts = { name: english, description: englishDescription, loadExamples: englishLoads };
    const translation = create(VehicleTypeTranslationSchema, { vehicleTypeId: type.id, language: "en", ...texts });
    store.vehicleTypeTranslations.put(`${type.id}/en`, translation);
    // The owner is both part of the key and the group, which sets the platform's tariff for a type
    // apart from those of other owners.
    store.fleetTariffs.put(`${PLATFORM_TARIFF_OWNER}/${type.id}`, standardTariff(type), PLATFORM_TARIFF_OWNER);
    for (const [order, extra] of EXTRAS.entries()) seedExtra(store, type.id, extra, order + 1);
  }

  // Unlike types and extras, a goods category holds both languages in one record, so no second
  // entry is written for English.
  const goodsCategories = GOODS.map(([key, nameDe, nameEn, image, [lengthMm, widthMm, heightMm]]) => {
    return { key, nameDe, nameEn, image, enabled: true, defaultDimensions: { lengthMm, widthMm, heightMm } };
  });
  const vehicleLayout = InternalOrderVehicleLayout.CAROUSEL;
  // Written once, after the loop, because the catalogue does not depend on a vehicle type.
  store.itemCatalogs.put("platform", create(ItemCatalogSchema, { revision: 1n, vehicleLayout, goodsCategories }));
}

/**
 * Stores one extra of one type twice: in German under type/extra, and in English under
 * type/extra/en with type/en as the group. The separate group keeps the two languages from being
 * mixed in one list. Both records have the same id, so only key and group tell them apart.
 */
function seedExtra(
  { vehicleExtras }: Store,
  typeId: string,
  { en, options = [], ...extra }: ExtraSeed,
  sortOrder: number,
) {
  const { id } = extra;
  // The English text is taken out of each option, since it is not a field of the stored message.
  // Extras without options end up with an empty list.
  const german = options.map(({ en: _, ...option }, index) => ({ ...option, sortOrder: index + 1 }));
  // Starting from the German options keeps ids, prices and order equal in both languages; only the
  // name is replaced. The index links the two lists, so neither may be sorted or filtered in
  // between.
  const english = german.map((option, index) => ({ ...option, name: options[index]?.en }));
  const shared = { ...extra, slug: id, sortOrder };
  vehicleExtras.put(`${typeId}/${id}`, create(VehicleExtraSchema, { ...shared, options: german }), typeId);
  // The English name has to follow the spread, which still contains the German one.
  const translated = create(VehicleExtraSchema, { ...shared, name: en, options: english });
  vehicleExtras.put(`${typeId}/${id}/en`, translated, `${typeId}/en`);
}

/**
 * Builds the tariff of one type from its four fares. Amounts stay bigint cents throughout, while
 * distances are plain numbers of metres.
 */
function standardTariff({ id, fares: [baseFareCents, near, far, minFareCents] }: TypeSeed) {
  // The second tier begins where the first ends, so no distance falls between them. Its end of 0
  // means that it has no upper limit. For the small van, 60 km comes to 1900 + 50 × 135 + 10 × 85
  // = 9500 cents; 10 km comes to 3250, which is below the minimum fare of 3900.
  const tiers = [
    { startMeters: 0, endMeters: 50_000, pricePerKmCents: near },
    { startMeters: 50_000, endMeters: 0, pricePerKmCents: far },
  ];
  const fares = { baseFareCents, minFareCents, tiers, currencyCode: "EUR" };
  return create(FleetTariffSchema, { vehicleTypeId: id, ...fares, version: 1n, pricingSource: "platform" });
}
