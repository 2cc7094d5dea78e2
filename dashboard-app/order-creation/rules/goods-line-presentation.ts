/*
 * Prepares goods lines for display in two steps. `goodsLineFields` turns exact quantities, grams
 * and millimetres into plain texts and flags, and `goodsLinePresentation` adds the locale, picks a
 * title and blanks whatever would repeat it. Empty strings mean that there is nothing to show.
 */
import { OrientationPolicy, StackingPolicy } from "#sdk/gen/common/v1/types_pb";
import { scaledDecimal } from "./decimal-text";
import type { GoodsDimensions, GoodsLine } from "./goods-lines";
import { type GoodsCategory, goodsCategoryLabel } from "./item-catalog";
import { isLegacyPreset, LEGACY_PRESET_SIZES_CM, type SizePresetKey, sizePresetKey } from "./shipment-items";

export type GoodsHandling = "fragile" | "keepUpright" | "noStacking";

const pieceSizes = ({ lengthMm, widthMm, heightMm }: GoodsDimensions) => [lengthMm, widthMm, heightMm];

/**
 * Sides of 0 are left out, so 1200 by 800 by 0 millimetres reads "120 × 80".
 */
function sizeText(dimensions: GoodsDimensions | undefined, format: (cm: number) => string): string {
  // A pallet may come without a height.
  return dimensions
    ? pieceSizes(dimensions)
        .flatMap((mm) => (mm > 0 ? format(mm / 10) : []))
        .join(" × ")
    : "";
}

/** A goods line in plain texts. */
export function goodsLineFields(line: GoodsLine) {
  // A missing weight and a weight of 0 both end as an empty text; 2500 grams become "2.5".
  const grams = line.unitWeightGrams ?? 0n;
  return {
    presetKey: sizePresetKey(line.sizePreset),
    quantity: line.quantity.trim() || (line.quantityMilli > 0n ? scaledDecimal(line.quantityMilli, 3) : ""),
    dimensionsCm: sizeText(line.dimensions, String),
    unitWeightKg: grams > 0n ? scaledDecimal(grams, 3) : "",
    fragile: line.fragile,
    keepUpright: line.orientationPolicy === OrientationPolicy.UPRIGHT_REQUIRED,
    noStacking: line.stackingPolicy === StackingPolicy.PROHIBITED,
  };
}

type PresentationOptions = {
  index: number;
  lineCount: number;
  locale: string;
  presetLabel: (preset: SizePresetKey) => string;
  /** Names goods that have no name, by their number where there are several. */
  itemLabel: (number: number | null) => string;
  /** Names the categories of goods that no order carries yet. */
  categories?: readonly GoodsCategory[];
};

/** A goods line as reviews and orders show it. Nothing is said twice. */
export function goodsLinePresentation(
  line: GoodsLine,
  { index, lineCount, locale, presetLabel, itemLabel, categories = [] }: PresentationOptions,
) {
  const fields = goodsLineFields(line);
  // A line fresh from the form may carry a category key with empty names, so its names are looked
  // up in `categories` by that key.
  const named = line.category?.nameEn ? line.category : categories.find(({ key }) => key === line.category?.key);
  const category = named ? goodsCategoryLabel(named, locale) : "";
  const preset = fields.presetKey && fields.presetKey !== "custom" ? presetLabel(fields.presetKey) : "";
  // The first text that is not empty wins: description, category, preset, then the general label.
  // That label gets null for a single line and otherwise a number counted from 1.
  const title = line.description.trim() || category || preset || itemLabel(lineCount === 1 ? null : index + 1);
  // These names must match the flags of `goodsLineFields`, which the filter below reads by name.
  // Their order here is the order of display.
  const handling: GoodsHandling[] = ["fragile", "keepUpright", "noStacking"];
  const formatNumber = (value: number) => value.toLocaleString(locale, { maximumFractionDigits: 2 });
  const usualSize = isLegacyPreset(fields.presetKey) ? LEGACY_PRESET_SIZES_CM[fields.presetKey] : undefined;
  // Usual sizes are in centimetres, hence the factor of 10. A side that the preset does not list
  // counts as 0, so the line matches only if that side is 0 too.
  const hasUsualSize =
    usualSize && line.dimensions && pieceSizes(line.dimensions).every((mm, side) => mm === (usualSize[side] ?? 0) * 10);
  // The quantity text "0" is hidden. The weight is formatted only if there is one, since
  // `Number("")` would turn an unknown weight into 0. `perUnitWeight` is set above 1000
  // thousandths, that is, for more than one piece.
  return {
    // Goods may be named before anybody knows how many there are.
    quantity: line.quantityMilli > 0n || Number(fields.quantity) > 0 ? fields.quantity : "",
    title,
    category: category === title ? "" : category,
    preset: preset === title ? "" : preset,
    dimensions: hasUsualSize ? "" : sizeText(line.dimensions, formatNumber),
    unitWeightKg: fields.unitWeightKg && formatNumber(Number(fields.unitWeightKg)),
    perUnitWeight: line.quantityMilli > 1000n,
    handling: handling.filter((flag) => fields[flag]),
  };
}
