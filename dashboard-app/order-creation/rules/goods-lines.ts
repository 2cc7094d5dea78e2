/*
 * Converts goods between the items of the form and the lines of an order, in both directions, and
 * derives totals from them. Towards the order, filled items become lines that take over ids,
 * article numbers and similar data from the lines known before; `shipmentDetailsFromGoods` adds
 * totals and texts. Back to the form, lines are first copied with ids and quantities that can be
 * matched, then turned into items, or refused as a whole if one does not fit. Quantities and
 * weights are multiplied as bigint, so that totals stay exact.
 */
import { type ItemSizePreset, OrientationPolicy, StackingPolicy } from "#sdk/gen/common/v1/types_pb";
import { ItemIdentifierKind } from "#sdk/gen/orders/v1/order_pb";
import { scaledDecimal } from "./decimal-text";
import { itemPieces, itemSizeMm, itemWeightGrams, sanitizeGoodsProfile } from "./shipment-item-checks";
import {
  DEFAULT_SHIPMENT_ITEM,
  EURO_PALLET_SIZE,
  type GoodsProfile,
  isShipmentItemFilled,
  MAX_SHIPMENT_ITEMS,
  type ShipmentItem,
  sizePresetCode,
  sizePresetKey,
} from "./shipment-items";

/**
 * A side of 0 is one that is not known.
 */
export type GoodsDimensions = { lengthMm: number; widthMm: number; heightMm: number };

/** One line of an order's goods, exact to thousandths of a piece, grams and millimetres. */
export type GoodsLine = {
  /** The item in the form that the line was made from. */
  itemId: string;
  lineId?: string;
  description: string;
  quantity: string;
  unit: string;
  marksOrBarcode: string;
  grossWeightKg: string;
  /**
   * Thousandths of a piece, so 1500n is one and a half. Lines made from the form hold multiples of
   * 1000n.
   */
  quantityMilli: bigint;
  unitCode: string;
  sizePreset: ItemSizePreset;
  unitWeightGrams?: bigint;
  dimensions?: GoodsDimensions;
  sourceLineId?: string;
  sku?: string;
  identifiers?: { kind: ItemIdentifierKind; value: string }[];
  stackingPolicy: StackingPolicy;
  orientationPolicy: OrientationPolicy;
  fragile: boolean;
  /**
   * Both names are empty when the category was newly chosen in the form and only its key is known.
   */
  category?: { key: string; nameDe: string; nameEn: string };
};

/** What is transported, as an order that is being entered keeps it. */
export type ShipmentDetails = {
  referenceNumber: string;
  cargoDescription: string;
  packageCount: string;
  grossWeightKg: string;
  volumeM3: string;
  handlingInstructions: string;
  lines: GoodsLine[];
};

/** Code of the United Nations for one piece. */
const PIECE_UNIT_CODE = "C62";

/** The goods as order lines. What an order's lines already carried, such as ids and article numbers, stays with them. */
export function goodsLinesFromProfile(profile: GoodsProfile, existing: readonly GoodsLine[] = []): GoodsLine[] {
  // One line with an item id is enough to match all by id; a line without one then finds no
  // partner. Otherwise position decides, counted among the filled items only because the filter
  // runs first.
  const isKnownById = existing.some((line) => line.itemId);
  return profile.items
    .filter(isShipmentItemFilled)
    .map((item, index) =>
      toGoodsLine(item, isKnownById ? existing.find((line) => line.itemId === item.id) : existing[index]),
    );
}

function toGoodsLine(item: ShipmentItem, known: GoodsLine | undefined): GoodsLine {
  // `BigInt` throws on fractions, so `itemPieces` and `itemWeightGrams` have to deliver whole
  // numbers. An unknown count becomes 0.
  const pieces = BigInt(itemPieces(item) ?? 0);
  const grams = itemWeightGrams(item);
  const dimensions = itemDimensions(item);
  const barcode = item.barcode?.trim();
  const identifiers = goodsIdentifiers(barcode, known);
  // Description and barcode fall back to the known line only when the item has no such field; an
  // emptied text stays empty. The gross weight covers all pieces: 3 pieces of 2500 grams give
  // "7.5". A known category is kept with its names as long as its key is unchanged.
  return {
    itemId: item.id,
    ...(known?.lineId && { lineId: known.lineId }),
    description: item.description?.trim() ?? known?.description ?? "",
    quantity: String(pieces),
    unit: known?.unit || "piece",
    marksOrBarcode: barcode ?? known?.marksOrBarcode ?? "",
    grossWeightKg: grams === null ? "" : scaledDecimal(BigInt(grams) * pieces, 3),
    quantityMilli: pieces * 1000n,
    unitCode: PIECE_UNIT_CODE,
    sizePreset: sizePresetCode(item.sizePreset),
    ...(grams !== null && { unitWeightGrams: BigInt(grams) }),
    ...(dimensions && { dimensions }),
    ...(known?.sourceLineId && { sourceLineId: known.sourceLineId }),
    ...(known?.sku && { sku: known.sku }),
    ...(identifiers && { identifiers }),
    stackingPolicy: itemStackingPolicy(item),
    orientationPolicy: item.keepUpright ? OrientationPolicy.UPRIGHT_REQUIRED : OrientationPolicy.UNSPECIFIED,
    fragile: item.fragile,
    ...(item.categoryKey && {
      category:
        known?.category?.key === item.categoryKey ? known.category : { key: item.categoryKey, nameDe: "", nameEn: "" },
    }),
  };
}

function itemDimensions(item: ShipmentItem): GoodsDimensions | undefined {
  const heightMm = itemSizeMm(item.heightCm) ?? 0;
  // The standard footprint fills in for missing sides only once a height is given. A pallet
  // without any sizes therefore has no dimensions, instead of a footprint that nobody entered.
  const isPallet = item.sizePreset === "euro_pallet" && heightMm > 0;
  const lengthMm = itemSizeMm(item.lengthCm) ?? (isPallet ? EURO_PALLET_SIZE.lengthCm * 10 : 0);
  const widthMm = itemSizeMm(item.widthCm) ?? (isPallet ? EURO_PALLET_SIZE.widthCm * 10 : 0);
  // One known side is enough, and the others stay 0. The volume of such a line is then 0, which
  // the totals treat as unknown.
  return lengthMm || widthMm || heightMm ? { lengthMm, widthMm, heightMm } : undefined;
}

/** A barcode field that was never touched leaves the identifiers alone; an emptied one removes the barcode. */
function goodsIdentifiers(barcode: string | undefined, known: GoodsLine | undefined) {
  if (barcode === undefined) return known?.identifiers;
  const others = known?.identifiers?.filter(({ kind }) => kind !== ItemIdentifierKind.BARCODE) ?? [];
  // A new barcode replaces all earlier ones and goes last; identifiers of other kinds stay.
  // Emptying the field may leave an empty list, which is still written to the line.
  return barcode ? [...others, { kind: ItemIdentifierKind.BARCODE, value: barcode }] : others;
}

export function itemStackingPolicy(item: ShipmentItem): StackingPolicy {
  // This comes before the stackable presets, so a fragile small item is prohibited and not
  // allowed.
  if (item.fragile || item.noStacking || item.sizePreset === "euro_pallet") return StackingPolicy.PROHIBITED;
  const isStackable = item.sizePreset === "small_item" || item.sizePreset === "large_item";
  return isStackable ? StackingPolicy.ALLOWED : StackingPolicy.UNSPECIFIED;
}

/** The goods with their totals. A weight or volume that is missing for one line is missing for all. */
export function shipmentTotals(profile: GoodsProfile, existing: readonly GoodsLine[] = []) {
  const lines = goodsLinesFromProfile(profile, existing);
  // The division drops fractions of a piece, which cannot occur here because `toGoodsLine` writes
  // whole pieces.
  const total = (amountOfPiece: (line: GoodsLine) => bigint) =>
    lines.reduce((sum, line) => sum + amountOfPiece(line) * (line.quantityMilli / 1000n), 0n);
  // The length check is needed because `every` is true for an empty list, which would report a
  // weight of "0" for no goods.
  const isKnown = (amountOfPiece: (line: GoodsLine) => bigint) =>
    lines.length > 0 && lines.every((line) => amountOfPiece(line) > 0n);
  // Three pieces of 400 by 300 by 200 millimetres are 72,000,000 cubic millimetres; nine decimal
  // places turn that into "0.072" cubic metres.
  return {
    lines,
    packageCount: Number(total(() => 1n)),
    grossWeightKg: isKnown(pieceGrams) ? scaledDecimal(total(pieceGrams), 3) : "",
    volumeM3: isKnown(pieceVolumeMm3) ? scaledDecimal(total(pieceVolumeMm3), 9) : "",
  };
}

const pieceGrams = ({ unitWeightGrams = 0n }: GoodsLine): bigint => unitWeightGrams;

export function pieceVolumeMm3({ dimensions }: { dimensions?: GoodsDimensions }): bigint {
  const { lengthMm = 0, widthMm = 0, heightMm = 0 } = dimensions ?? {};
  return BigInt(lengthMm) * BigInt(widthMm) * BigInt(heightMm);
}

export function shipmentDetailsFromGoods(
  profile: GoodsProfile,
  existing?: ShipmentDetails,
): ShipmentDetails | undefined {
  const goods = sanitizeGoodsProfile(profile);
  const hasGoods = goods.items.length > 0;
  // Goods that were removed still give details if there were some before: reference, description
  // and instructions stay, while lines and totals become empty.
  if (!hasGoods && !existing) return undefined;
  const totals = shipmentTotals(goods, existing?.lines);
  return {
    referenceNumber: existing?.referenceNumber ?? "",
    cargoDescription: existing?.cargoDescription ?? "",
    handlingInstructions: existing?.handlingInstructions ?? "",
    ...totals,
    packageCount: hasGoods ? String(totals.packageCount) : "",
  };
}

/** An order has one reference, which its goods and labels carry too; also none. */
export function withShipmentReference(
  details: ShipmentDetails | undefined,
  reference: string,
): ShipmentDetails | undefined {
  const referenceNumber = reference.trim();
  if (!details && !referenceNumber) return undefined;
  const texts = { cargoDescription: "", packageCount: "", grossWeightKg: "", volumeM3: "", handlingInstructions: "" };
  // The order of the spreads matters: empty texts give way to existing details, and the reference
  // comes last so that an empty one also clears the old.
  return { ...texts, lines: [], ...details, referenceNumber };
}

/** Lines of an order, ready to be found again by their ids when the goods are edited. */
export function copyShipmentLines(lines: readonly GoodsLine[]): GoodsLine[] {
  // The line id becomes the item id, by which `goodsLinesFromProfile` finds the line again.
  // Without a line id it is empty, and if that holds for all lines, they are matched by position.
  return lines.map((line) => ({ ...line, itemId: line.lineId ?? "", quantityMilli: lineQuantityMilli(line) }));
}

/** Older lines have their quantity only as text. */
function lineQuantityMilli({ quantityMilli, quantity }: GoodsLine): bigint {
  if (quantityMilli > 0n) return quantityMilli;
  // Only whole numbers from 1 to 999999 without leading zeros are read: "12" becomes 12000n, while
  // "1.5" becomes 0n.
  return /^[1-9]\d{0,5}$/.test(quantity) ? BigInt(quantity) * 1000n : 0n;
}

export function goodsProfileFromShipmentDetails(details?: { lines: readonly GoodsLine[] }): GoodsProfile | undefined {
  // No lines are an empty form, whereas undefined means that there are goods which the form cannot
  // hold. Callers have to tell the two apart.
  if (!details?.lines.length) return { items: [] };
  return goodsProfileFromLines(copyShipmentLines(details.lines));
}

/** The goods as the form holds them, or nothing when it cannot, for example for one and a half pieces. */
export function goodsProfileFromLines(lines: readonly GoodsLine[]): GoodsProfile | undefined {
  if (lines.length === 0 || lines.length > MAX_SHIPMENT_ITEMS) return undefined;
  const items = lines.flatMap((line, index) => toShipmentItem(line, index) ?? []);
  // One line that cannot be converted rejects them all, so that no goods vanish unnoticed when the
  // order is edited.
  return items.length === lines.length ? { items } : undefined;
}

function toShipmentItem(line: GoodsLine, index: number): ShipmentItem | null {
  const id = line.itemId.trim() || line.lineId?.trim() || `item-${index + 1}`;
  const sizePreset = sizePresetKey(line.sizePreset);
  const grams = line.unitWeightGrams ?? 0n;
  const categoryKey = line.category?.key;
  // A category may be chosen before anything else is known. Such a line has no quantity and would
  // be refused below, so it returns as a default item with its category.
  if (categoryKey && !sizePreset && line.quantityMilli === 0n && grams === 0n) {
    return { ...DEFAULT_SHIPMENT_ITEM, id, categoryKey };
  }
  // 2000n passes as two pieces; 1500n and 0n do not.
  if (line.quantityMilli < 1000n || line.quantityMilli % 1000n !== 0n) return null;

  const { lengthMm = 0, widthMm = 0, heightMm = 0 } = line.dimensions ?? {};
  const sizeCm = (sizeMm: number) => (sizeMm > 0 ? String(sizeMm / 10) : "");
  const barcode = line.identifiers?.find(({ kind }) => kind === ItemIdentifierKind.BARCODE)?.value.trim();
  // The separate flag is set only if nothing else forbids stacking. Otherwise it would remain
  // after the user takes back "fragile" or picks another preset, and `itemStackingPolicy` would go
  // on prohibiting it.
  const impliesNoStacking = line.fragile || sizePreset === "euro_pallet";
  return {
    id,
    ...(categoryKey && { categoryKey }),
    description: line.description,
    barcode: barcode || line.marksOrBarcode.trim(),
    sizePreset,
    quantity: String(line.quantityMilli / 1000n),
    unitWeightKg: grams > 0n ? scaledDecimal(grams, 3) : "",
    lengthCm: sizeCm(lengthMm),
    widthCm: sizeCm(widthMm),
    heightCm: sizeCm(heightMm),
    fragile: line.fragile,
    keepUpright: line.orientationPolicy === OrientationPolicy.UPRIGHT_REQUIRED,
    noStacking: line.stackingPolicy === StackingPolicy.PROHIBITED && !impliesNoStacking,
  };
}
