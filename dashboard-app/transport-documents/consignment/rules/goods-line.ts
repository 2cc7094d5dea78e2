/*
 * Turns goods lines into short display texts and holds the unit codes on offer. Quantities and
 * weights are bigints formatted as thousandths, so grams come out as kilograms, and a zero gives
 * an empty text that details leaves out.
 */
import { formatMilliQuantity } from "#app/orders/goods";
import type { ConsignmentGoodsLine } from "#sdk/gen/documents/v1/consignments_pb";

/** The units that people choose from; codes of UN/ECE Recommendations 20 and 21. */
export const CONSIGNMENT_UNIT_CODES = [
  "C62",
  "XPK",
  "XPX",
  "XCT",
  "XBX",
  "XCR",
  "XCG",
  "XBG",
  "XSA",
  "XDR",
  "XBE",
  "XRO",
  "XWA",
  "KGM",
  "GRM",
  "TNE",
  "LTR",
  "MTR",
  "MTK",
  "MTQ",
] as const;

export type ConsignmentUnitCode = (typeof CONSIGNMENT_UNIT_CODES)[number];

export const isKnownUnitCode = (code: string): code is ConsignmentUnitCode =>
  (CONSIGNMENT_UNIT_CODES as readonly string[]).includes(code);

/** A goods line in a few words: "2 × Euro pallets", "480 kg". */
export function summarizeGoodsLine(
  line: ConsignmentGoodsLine,
  locale: string,
  translate: (unitCode: string) => string,
) {
  const { packageCount, packingMethod, quantityMilli, unitCode, grossWeightGrams } = line;
  const packages = packageCount > 0 ? `${packageCount} × ${packingMethod || translate("XPK")}` : "";
  const quantity =
    quantityMilli > 0n ? `${formatMilliQuantity(quantityMilli, locale)} ${translate(unitCode)}`.trim() : "";
  const grossWeight =
    grossWeightGrams > 0n ? `${formatMilliQuantity(grossWeightGrams, locale)} ${translate("KGM")}` : "";
  // The quantity repeats the package count only if its unit is a package code and the numbers
  // agree: 2 packages and 2000n of XPX do, 3000n of XPX or 2000n of C62 don't.
  const isRepeated = packageCount > 0 && unitCode.startsWith("X") && quantityMilli === BigInt(packageCount) * 1000n;
  return {
    description: line.description.replace(/\s+/g, " ").trim(),
    packages,
    quantity,
    grossWeight,
    details: [packages, isRepeated ? "" : quantity, grossWeight].filter(Boolean),
  };
}

/** How reservations name a line of the goods. */
export function goodsLineLabel(goods: readonly ConsignmentGoodsLine[], lineId: string): string {
  // An empty lineId finds nothing; otherwise it would match the first line that has no id.
  const index = goods.findIndex((line) => lineId !== "" && line.lineId === lineId);
  // A line without a description goes by its position, counted from 1.
  return index < 0 ? "" : goods[index]?.description.replace(/\s+/g, " ").trim() || String(index + 1);
}
