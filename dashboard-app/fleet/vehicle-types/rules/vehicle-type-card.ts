/*
 * Turns vehicle types from the platform into cards with trimmed texts, localized sizes and a fixed
 * category, then sorts and groups those cards for display. A list is converted first, dropping
 * types without an id or a name; grouping relies on the order numbers and the category that the
 * conversion filled in. Initials and the picture source are worked out separately, from a name or
 * from a finished card.
 */
import type { VehicleType } from "#sdk/gen/vehicles/v1/vehicles_pb";

const CATEGORIES = ["pkw", "transporter", "lkw", "special", "other"] as const;
export type VehicleCategory = (typeof CATEGORIES)[number];

/** Other names of the categories, as older types have them. */
const categoryNames = new Map<string, VehicleCategory>([
  ...CATEGORIES.map((category) => [category, category] as const),
  ["car", "pkw"],
  ["van", "transporter"],
  ["truck", "lkw"],
]);

type Picture = "iconPath" | "iconUrl" | "svgIcon";

/** A vehicle type as pickers and cards show it. What it does not say is left out. */
export type VehicleTypeCard = Record<Picture, string | undefined> & {
  id: string;
  name: string;
  description?: string;
  maxDimensions?: string;
  maxWeight?: string;
  palletCapacity?: string;
  loadExamples?: string;
  modelExamples?: string;
  loadAreaLabel?: string;
  payloadLabel?: string;
  /**
   * Left out for a capacity of "0", although palletCapacity itself keeps the "0" and still counts
   * towards hasDetails.
   */
  palletsLabel?: string;
  loadExampleItems: string[];
  modelExampleItems: string[];
  /**
   * True as soon as one of the six descriptive texts is there; pictures and price do not count.
   */
  hasDetails: boolean;
  category: VehicleCategory;
  categoryLabelKey: `vehicleTypeCatalog.categories.${VehicleCategory}`;
  categoryOrder: number;
  /**
   * A missing, zero or negative place becomes the largest safe integer, so such types sort behind
   * the placed ones of their category.
   */
  displayOrder: number;
  /** Which of the three pictures is shown. */
  iconSource?: Picture;
  basePrice: number;
  active: boolean;
};

const textOf = (text: string | undefined) => text?.trim() || undefined;
/**
 * The empty array makes flatMap drop blank items: "Sofa, , 4 Paletten" gives "Sofa" and "4
 * Paletten".
 */
const itemsOf = (text: string | undefined) => (text ?? "").split(",").flatMap((item) => item.trim() || []);

/** Sizes arrive with a decimal point: "4.2 x 2.1 m". */
const withDecimalSign = (text: string | undefined, sign: string) =>
  text?.replace(/(\d)\.(\d{1,2})(?!\d)/g, `$1${sign}$2`);

/**
 * Formats 1.1 and takes its second character, so "de" writes "1,1" and gives a comma, while "en"
 * gives a point.
 */
const decimalSignOf = (locale = "en") => (1.1).toLocaleString(locale).charAt(1);

/** Null for a type that no picker could name. */
export function toVehicleTypeCard(
  type: Partial<VehicleType> | null | undefined,
  locale?: string,
  decimalSign = decimalSignOf(locale),
): VehicleTypeCard | null {
  const id = textOf(type?.id);
  const name = textOf(type?.name);
  // Blank ids and names were already turned into undefined above, so a name of spaces is refused
  // as well.
  if (!type || !id || !name) return null;
  const details = {
    description: textOf(type.description),
    maxDimensions: textOf(type.maxDimensions),
    maxWeight: textOf(type.maxWeight),
    loadExamples: textOf(type.loadExamples),
    modelExamples: textOf(type.modelExamples),
    palletCapacity: textOf(type.palletCapacity),
  };
  const pictures = {
    iconPath: textOf(type.iconPath),
    iconUrl: textOf(type.iconUrl),
    svgIcon: textOf(type.svgIcon),
  };
  // Case and outer spaces do not matter: "LKW" becomes lkw and "van" becomes transporter. An
  // unknown or missing category falls to "other", so the index in CATEGORIES is never -1.
  const category = categoryNames.get(type.category?.trim().toLowerCase() ?? "") ?? "other";
  return {
    id,
    name,
    ...details,
    ...pictures,
    loadAreaLabel: withDecimalSign(details.maxDimensions, decimalSign),
    payloadLabel: withDecimalSign(details.maxWeight, decimalSign),
    palletsLabel: details.palletCapacity === "0" ? undefined : details.palletCapacity,
    loadExampleItems: itemsOf(details.loadExamples),
    modelExampleItems: itemsOf(details.modelExamples),
    hasDetails: Object.values(details).some(Boolean),
    category,
    categoryLabelKey: `vehicleTypeCatalog.categories.${category}`,
    categoryOrder: CATEGORIES.indexOf(category),
    displayOrder: type.displayOrder && type.displayOrder > 0 ? type.displayOrder : Number.MAX_SAFE_INTEGER,
    iconSource: (["iconPath", "iconUrl", "svgIcon"] as const).find((picture) => pictures[picture]),
    basePrice: type.basePrice ?? 0,
    active: type.active ?? true,
  };
}

export function toVehicleTypeCards(types: readonly Partial<VehicleType>[], locale?: string): VehicleTypeCard[] {
  // Worked out once and handed to each card, which saves formatting a number per type.
  const decimalSign = decimalSignOf(locale);
  return types.flatMap((type) => toVehicleTypeCard(type, locale, decimalSign) ?? []);
}

/**
 * Two types without a place hold the same large number, their difference is 0, and the name
 * decides.
 */
const inOrder = (a: VehicleTypeCard, b: VehicleTypeCard) =>
  a.categoryOrder - b.categoryOrder || a.displayOrder - b.displayOrder || a.name.localeCompare(b.name);

/** The cards by category, from cars to whatever fits nowhere else. */
export function groupVehicleTypeCards(
  cards: readonly VehicleTypeCard[],
): { category: VehicleCategory; vehicleTypes: VehicleTypeCard[] }[] {
  // toSorted returns a new array, so the caller's cards keep their order; the filters below
  // preserve the sorted order within each category.
  const sorted = cards.toSorted(inOrder);
  return CATEGORIES.map((category) => ({
    category,
    vehicleTypes: sorted.filter((card) => card.category === category),
  })).filter(({ vehicleTypes }) => vehicleTypes.length > 0);
}

/** Stands in for the picture: "TL" for "Transporter lang". */
export function vehicleTypeInitials(name: string): string {
  // Commas and other signs separate words, so "Transporter, lang" also gives "TL". Spreading a
  // word takes its first whole code point instead of half a surrogate pair, and a name without
  // letters or digits gives an empty string.
  const words = name.match(/[\p{L}\p{N}]+/gu) ?? [];
  return words
    .slice(0, 2)
    .map((word) => [...word][0]?.toLocaleUpperCase())
    .join("");
}

export function vehicleTypeIconSrc({ iconSource, ...card }: Pick<VehicleTypeCard, Picture | "iconSource">) {
  const source = iconSource && card[iconSource];
  // Inline SVG has to be encoded, because characters such as # would end the data URL early. Paths
  // and URLs pass through as they are, and undefined comes back when there is no picture.
  return source && iconSource === "svgIcon" ? `data:image/svg+xml;utf8,${encodeURIComponent(source)}` : source;
}
