/** Reads a number as users type it, with a point or a comma; null for everything else. */
export function parseDecimal(text: string): number | null {
  const typed = text.trim();
  return /^(?:\d+(?:[.,]\d*)?|[.,]\d+)$/.test(typed) ? Number(typed.replace(",", ".")) : null;
}

/** A whole number of small units as text in larger ones, exactly: 2500 grams are "2.5" kilograms. */
export function scaledDecimal(value: bigint, digits: number): string {
  const text = value.toString().padStart(digits + 1, "0");
  const decimals = text.slice(-digits).replace(/0+$/, "");
  return text.slice(0, -digits) + (decimals && `.${decimals}`);
}
