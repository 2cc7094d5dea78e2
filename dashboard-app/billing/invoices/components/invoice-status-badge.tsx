/*
 * Turns an invoice's state into short labels: a status badge, a summary of its reminders and a
 * mark for its delivery. The status is worked out from the invoice and today's date on each call,
 * so it can change overnight without the invoice changing. Colours and icons come from lookup
 * tables, while the words come from translations keyed by the same status, level or delivery
 * state.
 */
import { Check, CircleAlert, Clock, Minus } from "lucide-react";
import { DISPLAY_TIME_ZONE, todayDateKey } from "#app/runtime";
import { type FleetInvoice, FleetInvoiceDeliveryState } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { joinWords } from "#sdk/locale";
import { useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, cn } from "#ui/foundation";
import { type InvoiceStatus, invoiceStatus, isCreditNote, reminderLevelKey } from "../rules/invoice-status";

/**
 * The satisfies clause makes the compiler reject this table if a status is added to InvoiceStatus
 * without a variant here.
 */
const VARIANTS = {
  draft: "outline",
  open: "info",
  partial: "warning",
  overdue: "destructive",
  paid: "success",
  credited: "secondary",
  unknown: "outline",
} as const satisfies Record<InvoiceStatus, BadgeProps["variant"]>;

/**
 * Today is taken in DISPLAY_TIME_ZONE and not in the browser's zone, so two people in different
 * zones see the same status at the same moment.
 */
export const currentInvoiceStatus = (invoice: FleetInvoice): InvoiceStatus =>
  invoiceStatus(invoice, todayDateKey(DISPLAY_TIME_ZONE));

/** Where an invoice stands, in a word. */
export function InvoiceStatusBadge({ invoice }: { invoice: FleetInvoice }) {
  const t = useTranslations("fleetInvoices.statuses");
  const status = currentInvoiceStatus(invoice);
  // A credit note changes the word but not the colour, which still follows its status.
  return <Badge variant={VARIANTS[status]}>{t(isCreditNote(invoice) ? "creditNote" : status)}</Badge>;
}

/** How far the reminders of an invoice have gone; nothing before the first. */
export function useReminderSummary(): (invoice: FleetInvoice) => string {
  const t = useTranslations("fleetInvoices.reminders");
  // Returned as a function so that one hook call can serve many invoices, for instance the rows of
  // a table. Level 0 passes false in place of a level text.
  return ({ reminderLevel, collectionPaused }) =>
    joinWords([
      reminderLevel > 0 && t(`levels.${reminderLevelKey(reminderLevel)}`),
      collectionPaused && t("pausedSuffix"),
    ]);
}

const MARKS = {
  [FleetInvoiceDeliveryState.SENT]: { Icon: Check, color: "text-green-text" },
  [FleetInvoiceDeliveryState.PENDING]: { Icon: Clock, color: "text-trovela-grey" },
  [FleetInvoiceDeliveryState.FAILED]: { Icon: CircleAlert, color: "text-destructive" },
};
const NEUTRAL = { Icon: Minus, color: "text-trovela-grey" };

/** Whether an invoice has reached its customer. */
export function InvoiceDeliveryStateLabel({ state }: { state: FleetInvoiceDeliveryState }) {
  const t = useTranslations("fleetInvoices.deliveries");
  // The cast lets a state without an entry be looked up; it then gets the neutral mark.
  const { Icon, color } = MARKS[state as keyof typeof MARKS] ?? NEUTRAL;
  const hasFailed = state === FleetInvoiceDeliveryState.FAILED;
  return (
    <span className={cn("flex items-center gap-1.5 text-xs", hasFailed ? "text-destructive" : "text-trovela-grey")}>
      <Icon aria-hidden="true" className={cn("size-3.5 shrink-0", color)} />
      {t(`${state}`)}
    </span>
  );
}
