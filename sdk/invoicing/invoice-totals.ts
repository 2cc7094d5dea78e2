/*
 * Works out net, tax and gross in whole cents with bigint, so no amount passes through a
 * floating-point number. Each line's net is rounded first, then added to its VAT group and to the
 * totals. The first broken rule throws, and no partial result is returned.
 */
import type { FleetInvoiceLine } from "../gen/payments/v1/fleet_invoice_pb";

/**
 * The error message spells this number out, so change both together.
 */
export const MAX_INVOICE_LINES = 500;
/**
 * Caps a unit price as well as the invoice's gross total; the limit itself is allowed.
 */
export const MAX_INVOICE_CENTS = 1_000_000_000_000n;

/** What a line says about its price. */
export type PricedLine = Pick<
  FleetInvoiceLine,
  "quantity" | "unitNetCents" | "taxRateBps" | "vatCategoryCode" | "vatExemptionReason"
>;

export type InvoiceAmounts = { net: bigint; tax: bigint; gross: bigint };
export type InvoiceTotals = InvoiceAmounts & { lines: InvoiceAmounts[] };

type VatGroup = { net: bigint; tax: bigint; reason: string };

const QUANTITY = /^(\d+)(?:\.(\d{0,3}))?$/;

/**
 * Adds an invoice up to the cent. Tax is rounded once for each VAT group, as the e-invoice standard asks: a line bears what it
 * adds to its group's tax.
 */
export function computeInvoiceTotals(lines: readonly PricedLine[]): InvoiceTotals {
  if (lines.length > MAX_INVOICE_LINES) throw new Error("At most 500 invoice lines are allowed");
  const groups = new Map<string, VatGroup>();
  const totals: InvoiceTotals = { net: 0n, tax: 0n, gross: 0n, lines: [] };
  for (const line of lines) {
    const net = lineNet(line);
    // The exemption reason stays out of the key, so that two reasons within one group meet and are
    // refused.
    const key = `${line.taxRateBps} ${line.vatCategoryCode}`;
    const group = groups.get(key) ?? { net: 0n, tax: 0n, reason: line.vatExemptionReason };
    groups.set(key, group);
    if (group.reason !== line.vatExemptionReason) throw new Error("One VAT category must use one exemption reason");
    group.net += net;
    // Adding half the divisor rounds half up. Two lines of 3 cents at 1900 give a group tax of 1
    // after each, so they bear 1 and 0; rounded singly they would make 2.
    const groupTax = (group.net * BigInt(line.taxRateBps) + 5000n) / 10_000n;
    const tax = groupTax - group.tax;
    group.tax = groupTax;
    totals.net += net;
    totals.tax += tax;
    if (totals.net + totals.tax > MAX_INVOICE_CENTS) throw new Error("Invoice total is out of range");
    totals.lines.push({ net, tax, gross: net + tax });
  }
  totals.gross = totals.net + totals.tax;
  return totals;
}

function lineNet({ quantity, unitNetCents }: PricedLine): bigint {
  const [, whole, fraction = ""] = QUANTITY.exec(quantity) ?? [];
  if (whole === undefined) throw new Error("Invalid quantity");
  // Padding on the right keeps the place value: "1.5" becomes 1500 thousandths. At 333 cents that
  // is 499.5, which the return below rounds to 500.
  const thousandths = BigInt(whole) * 1000n + BigInt(fraction.padEnd(3, "0"));
  if (thousandths <= 0n || unitNetCents < 0n || unitNetCents > MAX_INVOICE_CENTS) {
    throw new Error("Quantity and unit price are out of range");
  }
  return (thousandths * unitNetCents + 500n) / 1000n;
}
