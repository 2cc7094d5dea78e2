import { plainNumber } from "#sdk/locale";

/**
 * Reads a quantity of goods in thousandths, as orders and papers count them: "12,5" is 12500. Anything that is not exact to
 * thousandths is null.
 */
export function parseMilliQuantity(text: string): bigint | null {
  const [, whole, decimals = ""] = /^(\d+)(?:\.(\d{0,3}))?$/.exec(text.trim().replace(",", ".")) ?? [];
  return whole === undefined ? null : BigInt(whole) * 1000n + BigInt(decimals.padEnd(3, "0"));
}

/** The same as somebody types it: "1.200" is a thousand in German, and a little more than one in English. */
export const typedMilliQuantity = (typed: string, locale: string): bigint | null =>
  parseMilliQuantity(plainNumber(typed, locale) ?? "");

/** Older lines have their quantity only as text. */
export const resolveLineQuantityMilli = (quantityMilli: bigint, text: string): bigint =>
  quantityMilli > 0n ? quantityMilli : (parseMilliQuantity(text) ?? 0n);

/** 12500 is "12.5", and "12,5" where people write a comma. */
export function formatMilliQuantity(milli: bigint, locale = "en"): string {
  const size = milli < 0n ? -milli : milli;
  const decimals = String(size % 1000n)
    .padStart(3, "0")
    .replace(/0+$/, "");
  const usesComma = new Intl.NumberFormat(locale, { numberingSystem: "latn" }).format(1.1) === "1,1";
  return `${milli < 0n ? "-" : ""}${size / 1000n}${decimals && (usesComma ? "," : ".") + decimals}`;
}
