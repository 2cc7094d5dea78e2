/*
 * Derives billing previews and overdue invoices from two small tables, with dates counted from the
 * setting's day so that they keep their distance from it. `billableCustomers` wraps the previews
 * and adds one customer who cannot be billed.
 */
import type { AgentInvoice, AgentInvoicePreview } from "#sdk/agent";
import type { FixtureSetting } from "./fixture-setting";

const VAT = 1.19;
const TERM_DAYS = 30;

const BILLABLE = [
  ["preview-sonnfeld", "Sonnfeld Büromöbel", 14, 482_300, "r•••••••@sonnfeld.example"],
  ["preview-kornblum", "Kornblum Backwaren", 22, 318_920, "b•••••••@kornblum.example"],
  ["preview-talhof", "Talhof Gartenbau", 5, 96_450, "o•••••@talhof.example"],
] as const;

/** What could be billed today, for the month so far. */
export const invoicePreviews = ({ day }: Pick<FixtureSetting, "day">): AgentInvoicePreview[] =>
  BILLABLE.map(([previewId, customerName, orderCount, grossCents, recipient]) => {
    // Tax is what remains after the net amount is rounded, so both add up to the gross: 96,450
    // gives 81,050 net and 15,400 tax.
    const netCents = Math.round(grossCents / VAT);
    // The first eight characters of an ISO date are year and month with their hyphens, so adding
    // `01` gives the first of the month.
    return {
      previewId,
      customerName,
      orderCount,
      grossCents,
      netCents,
      taxCents: grossCents - netCents,
      currency: "EUR",
      paymentTermDays: TERM_DAYS,
      servicePeriod: { from: `${day(0).slice(0, 8)}01`, to: day(0) },
      dueOn: day(TERM_DAYS),
      format: "zugferd",
      recipient,
      problems: [],
    };
  });

/**
 * Index 1 ties the unpriced order to the second row of `BILLABLE`.
 */
export const billableCustomers = (setting: Pick<FixtureSetting, "day">) => [
  ...invoicePreviews(setting).map((preview, index) => ({
    customerName: preview.customerName,
    preview,
    problems: [],
    unpricedOrderRefs: index === 1 ? ["RT-1987"] : [],
  })),
  {
    customerName: "Wiesengrund Catering",
    preview: null,
    problems: ["customer_address_incomplete"],
    unpricedOrderRefs: [],
  },
];

/**
 * The last three columns are open cents, days overdue and next reminder level.
 */
const OVERDUE = [
  ["invoice-1041", "RE-2026-1041", "Talhof Gartenbau", 96_450, 24, 2],
  ["invoice-1052", "RE-2026-1052", "Kornblum Backwaren", 214_200, 9, 1],
  ["invoice-1057", "RE-2026-1057", "Sonnfeld Büromöbel", 59_500, 4, 1],
] as const;

/**
 * A next level above 1 means that a reminder has gone out, so only the first invoice gets a date
 * for it.
 */
export const overdueInvoices = ({ day }: Pick<FixtureSetting, "day">): AgentInvoice[] =>
  OVERDUE.map(([invoiceId, number, customerName, openCents, daysOverdue, nextReminderLevel]) => ({
    invoiceId,
    number,
    customerName,
    openCents,
    currency: "EUR",
    dueOn: day(-daysOverdue),
    daysOverdue,
    nextReminderLevel,
    ...(nextReminderLevel > 1 && { lastReminderOn: day(-10) }),
    recipient: `b•••••••@${customerName.split(" ")[0]?.toLowerCase()}.example`,
  }));
