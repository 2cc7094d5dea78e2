import { type FleetInvoice, FleetInvoiceReminderBlock, FleetInvoiceState } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { computeInvoiceTotals, type InvoiceTotals } from "#sdk/invoicing";

export const INVOICE_STATUSES = ["draft", "open", "partial", "overdue", "paid", "credited"] as const;
export type InvoiceStatus = (typeof INVOICE_STATUSES)[number] | "unknown";

export const outstandingCents = ({ grossTotalCents, paidCents }: FleetInvoice): bigint => grossTotalCents - paidCents;

/** A credit note takes back another invoice; nobody pays it. */
export const isCreditNote = ({ creditedInvoiceId }: FleetInvoice): boolean => creditedInvoiceId !== "";

/** What an invoice comes to. A credit note holds the lines that it takes back, so its amounts are below zero. */
export function signedTotals(invoice: FleetInvoice): InvoiceTotals {
  const totals = computeInvoiceTotals(invoice.draft?.lines ?? []);
  if (!isCreditNote(invoice)) return totals;
  const negative = <Sums extends { net: bigint; tax: bigint; gross: bigint }>(sums: Sums): Sums => ({
    ...sums,
    net: -sums.net,
    tax: -sums.tax,
    gross: -sums.gross,
  });
  return { ...negative(totals), lines: totals.lines.map(negative) };
}

/** Where an invoice stands on a day such as "2026-03-31". */
export function invoiceStatus(invoice: FleetInvoice, today: string): InvoiceStatus {
  if (invoice.state === FleetInvoiceState.DRAFT) return "draft";
  if (invoice.state === FleetInvoiceState.CREDITED || isCreditNote(invoice)) return "credited";
  if (invoice.state !== FleetInvoiceState.ISSUED) return "unknown";
  if (outstandingCents(invoice) <= 0n) return "paid";
  const dueDate = invoice.draft?.dueDate;
  if (dueDate && dueDate < today) return "overdue";
  return invoice.paidCents > 0n ? "partial" : "open";
}

export const isPayable = (invoice: FleetInvoice): boolean =>
  invoice.state === FleetInvoiceState.ISSUED && !isCreditNote(invoice) && outstandingCents(invoice) > 0n;

export const isRemindable = (invoice: FleetInvoice): boolean =>
  isPayable(invoice) && invoice.reminderBlock === FleetInvoiceReminderBlock.NONE;

const NAMED_LEVELS = [1, 2, 3] as const;

/** The text key of a stage of reminders. */
export const reminderLevelKey = (level: number) => NAMED_LEVELS.find((named) => named === level) ?? "unknown";

/** What people call an invoice that has no number yet: the beginning of its id. */
export const invoiceLabel = ({ documentNumber, id }: FleetInvoice): string => documentNumber || id.slice(0, 8);
