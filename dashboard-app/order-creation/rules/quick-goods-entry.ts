/*
 * Turns one free text into shipment items. Grouped thousands are resolved first, then the text is
 * split into entries, and each entry is worn down step by step: count, sizes, weight and a single
 * length are cut out in that order, and what remains is the description, which alone decides the
 * category. The patterns are shared between calls; those run with `exec` or `test` carry no `g`
 * flag, so no search position leaks from one entry into the next.
 */
import { plainNumber } from "#sdk/locale";
import {
  DEFAULT_SHIPMENT_ITEM,
  EURO_PALLET_SIZE,
  MAX_SHIPMENT_ITEMS,
  newShipmentItemId,
  type ShipmentItem,
} from "./shipment-items";

/** Words end here; `\b` does not know umlauts. */
const END = "(?![\\p{L}\\p{N}])";

/**
 * Nothing guards the start of a word, so "Kleiderschrank" fits through its end "schrank". The end
 * is guarded: "Tischler" does not fit "tisch", because a letter follows.
 */
const anyOf = (...words: string[]) => new RegExp(`(?:${words.join("|")})${END}`, "iu");

/**
 * What goods are by their German or English name, also as the end of a longer word. The first row that fits counts: a
 * "Gefrierschrank" is an appliance, a "Kleiderschrank" furniture.
 */
export const GOODS_CATEGORY_PATTERNS: readonly { category: string; pattern: RegExp }[] = Object.freeze([
  { category: "euro_pallet", pattern: anyOf("(?:euro)?palett?e[ns]?", "pallets?") },
  {
    category: "appliances",
    pattern: anyOf(
      "waschmaschinen?|k[üu]hlschr[aä]nke?|gefrierschr[aä]nke?|gefriertruhen?|sp[üu]lmaschinen?|geschirrsp[üu]ler|trockner",
      "herde?|back[oö]fen|mikrowellen?|fernseher|tvs?|monitore?|drucker|(?<!\\p{L})elektro\\p{L}*",
      "washing machines?|washers?|fridges?|refrigerators?|freezers?|dishwashers?|dryers?|ovens?|microwaves?",
      "televisions?|printers?|appliances?",
    ),
  },
  {
    category: "furniture",
    pattern: anyOf(
      "m[öo]bel(?:st[üu]cke?)?|schr[aä]nke?|sofas?|couch(?:es)?|betten?|matratzen?|tische?|st[üu]hle?|stuhl|sessel|hocker",
      "regale?|kommoden?|sideboards?|vitrinen?",
      "furniture|wardrobes?|closets?|cabinets?|beds?|mattress(?:es)?|tables?|desks?|chairs?|armchairs?|stools?",
      "shelf|shelves|dressers?",
    ),
  },
  {
    category: "boxes",
    pattern: anyOf("kartons?|pakete?|p[äa]ckchen|boxen|box|kisten?|cartons?|boxes|parcels?|packages?|crates?"),
  },
  {
    category: "documents",
    pattern: anyOf(
      "dokumente?n?|unterlagen|briefe?|umschl[aä]ge?|akten?|ordner",
      "documents?|papers|letters?|envelopes?|folders?",
    ),
  },
]);

/**
 * A comma between two digits belongs to a number, as in "12,5 kg"; any other comma separates. The
 * words need blanks on both sides, or "Sandkasten" would break at its "and".
 */
const SEPARATOR = /\r?\n|[;+]|(?<!\d),|,(?!\d)|\s(?:und|and|&)(?=\s)/i;
const MAX_DESCRIPTION_LENGTH = 200;

const NUMBER = "\\d+(?:[.,]\\d+)?";
const PIECE_WORD = "(?:x|×|st[üu]ck|stk\\.?|pcs?\\.?|pieces?)";
/** "10 kg flour" says how heavy the flour is, not how many pieces there are. */
const NO_MEASURE = `(?!\\s*(?:kg|kilo|kilogramm|g|cm|mm|m)${END})`;
/**
 * A sixth digit or a decimal part rules a count out altogether, so "100000 Schrauben" stays
 * description and the quantity keeps its default.
 */
const LEADING_COUNT = new RegExp(`^(\\d{1,5})(?![\\d]|[.,]\\d)${NO_MEASURE}\\s*${PIECE_WORD}?(?:\\s+|$)`, "iu");
/**
 * At the end a number counts pieces only with a piece word after it: "Stühle 4 Stk" is four
 * chairs.
 */
const TRAILING_COUNT = new RegExp(`(?<![\\p{L}\\p{N}])(\\d{1,5})\\s*${PIECE_WORD}$`, "iu");

const SIDE = `(${NUMBER})(?:\\s*(cm|mm|m)(?!\\p{L}))?`;
const BETWEEN = "\\s*[x×*]\\s*";
const SIZES = new RegExp(`${SIDE}${BETWEEN}${SIDE}(?:${BETWEEN}${SIDE})?(?!\\d)`, "iu");
const WEIGHT = new RegExp(`(${NUMBER})\\s*(kilogramm|kilo|kg|g)${END}`, "iu");
const SINGLE_LENGTH = new RegExp(`(${NUMBER})\\s*(cm|m)${END}`, "iu");

const CM_PER_UNIT: Record<string, number> = { mm: 0.1, cm: 1, m: 100 };

/** "1.200 kg" is more than a ton in German; spreadsheets write it with a blank that does not break. */
const LARGE_MEASURE =
  /(?<![\d.,])\d{1,3}(?:[.,\u00a0\u202f'’]\d{3})+(?:[.,]\d+)?(?=\s*(?:k?g|kilo|[cm]?m|[x×*]\s*\d))/giu;

/** A number in another unit, written with the decimal sign that the user took. */
function converted(typed: string, factor: number, digits: number): string {
  // Rounding drops the noise of binary fractions: 1.1 m times 100 is 110.00000000000001 before it
  // and 110 after it.
  const value = Number((Number(typed.replace(",", ".")) * factor).toFixed(digits));
  return typed.includes(",") ? String(value).replace(".", ",") : String(value);
}

const toCm = (typed: string, unit: string | undefined) =>
  converted(typed, CM_PER_UNIT[unit?.toLowerCase() ?? "cm"] ?? 1, 1);

/** Goods typed as one text: "2 office chairs, 1 desk 180x80x75 cm 40 kg, 1 pallet". */
export function parseQuickGoodsEntry(text: string, locale = "en", newId = newShipmentItemId): ShipmentItem[] {
  // Thousands must be resolved before the entries are parsed, because `NUMBER` knows a single
  // separator and would read a German "1.200 kg" as 1.2. Blank entries go before the limit
  // applies, so they use up no places.
  return text
    .replace(LARGE_MEASURE, (number) => plainNumber(number, locale) ?? number)
    .split(SEPARATOR)
    .map((entry) => entry.trim())
    .filter(Boolean)
    .slice(0, MAX_SHIPMENT_ITEMS)
    .map((entry) => ({ ...parseEntry(entry), id: newId() }));
}

function parseEntry(entry: string): ShipmentItem {
  const item = { ...DEFAULT_SHIPMENT_ITEM };
  let rest = entry;
  /** Cuts what a pattern finds out of the text. */
  const take = (pattern: RegExp): RegExpExecArray | null => {
    const found = pattern.exec(rest);
    // The blank left in place of the match keeps the words on either side apart. Later patterns
    // see only what is left, so no number is read twice.
    if (found) rest = `${rest.slice(0, found.index)} ${rest.slice(found.index + found[0].length)}`.trim();
    return found;
  };

  // The count has to go before the sizes: in "2 x 120x80x100 cm" the size pattern would otherwise
  // take the 2 as the length.
  const count = take(LEADING_COUNT) ?? take(TRAILING_COUNT);
  if (count) item.quantity = String(Number(count[1]));

  const sizes = take(SIZES);
  if (sizes) {
    const [, length = "", lengthUnit, width = "", widthUnit, height, heightUnit] = sizes;
    // The last unit written also holds for sides without one: "1,2 x 0,8 m" gives 120 and 80 cm. A
    // side with its own unit keeps it.
    const unit = heightUnit ?? widthUnit ?? lengthUnit;
    item.lengthCm = toCm(length, lengthUnit ?? unit);
    item.widthCm = toCm(width, widthUnit ?? unit);
    if (height) item.heightCm = toCm(height, heightUnit ?? unit);
  }
  const weight = take(WEIGHT);
  if (weight) item.unitWeightKg = converted(weight[1] ?? "", weight[2]?.toLowerCase() === "g" ? 0.001 : 1, 3);
  // A lone length counts only where no sizes were found, so "Rohr 3 m" becomes 300 cm long.
  const length = sizes ? null : take(SINGLE_LENGTH);
  if (length) item.lengthCm = toCm(length[1] ?? "", length[2]);

  const description = rest
    .replace(/\s+/g, " ")
    .replace(/^[\s\-–:]+|[\s\-–:]+$/g, "")
    .slice(0, MAX_DESCRIPTION_LENGTH);
  if (description) item.description = description;
  return classified(item, description);
}

/**
 * A pallet becomes the preset only if its typed length and width are empty or exactly the standard
 * ones. "Palette 100x100" therefore keeps its own size and gets no kind, while a typed height
 * never matters here.
 */
function classified(item: ShipmentItem, description: string): ShipmentItem {
  const categoryKey = GOODS_CATEGORY_PATTERNS.find(({ pattern }) => pattern.test(description))?.category;
  if (!categoryKey) return item;
  if (categoryKey !== "euro_pallet") return { ...item, categoryKey };
  const length = String(EURO_PALLET_SIZE.lengthCm);
  const width = String(EURO_PALLET_SIZE.widthCm);
  const isEuroPallet = ["", length].includes(item.lengthCm) && ["", width].includes(item.widthCm);
  return isEuroPallet ? { ...item, sizePreset: "euro_pallet", lengthCm: length, widthCm: width } : item;
}
