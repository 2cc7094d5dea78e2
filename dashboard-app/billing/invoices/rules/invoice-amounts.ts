import { parseWrittenAmount } from "#app/runtime";

/** What somebody typed as an amount, in cents. */
export function parseInvoiceAmount(text: string): bigint {
  const cents = text.trim() === "" ? null : parseWrittenAmount(text);
  if (cents === null) throw new Error("Enter a non-negative amount with up to two decimal places.");
  return cents;
}

/** Cents as an amount field writes them, with a point: "12.50". */
export const formatInvoiceAmount = (cents: bigint): string =>
  `${cents / 100n}.${String(cents % 100n).padStart(2, "0")}`;
