/*
 * Renders an invoice as a table row that turns into a small grid on narrow screens. The row itself
 * acts as a link by mouse and keyboard, and also contains a real link and, during selection, a
 * checkbox; the handlers tell these apart so that one action does not trigger two. The status is
 * worked out once and steers the colour of the due date and the line with the remaining amount.
 */
import { ChevronRight } from "lucide-react";
import { DashboardLink, useDashboardRouter } from "#app/runtime";
import type { FleetInvoice } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Checkbox } from "#ui/fields";
import { cn } from "#ui/foundation";
import { TableCell, TableRow } from "#ui/tables";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import { isPayable, outstandingCents } from "../rules/invoice-status";
import {
  currentInvoiceStatus,
  InvoiceDeliveryStateLabel,
  InvoiceStatusBadge,
  useReminderSummary,
} from "./invoice-status-badge";

type FleetInvoiceRowProps = {
  invoice: FleetInvoice;
  /**
   * Whether this invoice is the one on display; marks the row by colour and for screen readers.
   */
  isOpen: boolean;
  /** Left out while nothing is being selected. */
  selection?: { isSelected: boolean; onSelect: (isSelected: boolean) => void } | undefined;
};

/**
 * Elements with a click behaviour of their own. A click inside one of them must not open the
 * invoice as well, or ticking the checkbox would navigate away.
 */
const CONTROL = "a, button, input, [role=checkbox]";

/** One invoice in the list. Clicking anywhere opens it. */
export function FleetInvoiceRow({ invoice, isOpen, selection }: FleetInvoiceRowProps) {
  const t = useTranslations("fleetInvoices");
  const router = useDashboardRouter();
  const { money, day, instant } = useInvoiceFormats();
  // The hook returns a function, which is applied to this invoice at once; an empty result leaves
  // out the line below the badge.
  const reminderSummary = useReminderSummary()(invoice);
  const status = currentInvoiceStatus(invoice);
  const { draft, documentNumber, importReference } = invoice;
  const href = `/fleet/invoices/${invoice.id}`;
  // An invoice without a document number goes by the word for a draft, in the link as well as in
  // the spoken labels.
  const label = documentNumber || t("statuses.draft");
  // The first that is not empty wins: the order reference, then the import reference, then the
  // description of the first line. With none of them the second line is left out.
  const subject = [draft?.purchaseOrderReference, importReference, draft?.lines[0]?.description].find(Boolean);
  // Keeps the scroll position, so the list does not jump to the top when an invoice opens.
  const open = () => router.push(href, { scroll: false });
  // On narrow screens the text in data-caption appears before the value, to say what it is; from
  // the sm width on it is hidden. A cell using these classes therefore needs that attribute.
  const caption = "sm:before:hidden before:me-2 before:text-trovela-grey before:content-[attr(data-caption)]";

  return (
    <TableRow
      tone="brand"
      tabIndex={0}
      aria-label={`${t("open")} ${label}`}
      aria-current={isOpen || undefined}
      data-state={isOpen ? "selected" : undefined}
      className={cn(
        "group/row cursor-pointer text-sm max-sm:grid max-sm:grid-cols-[minmax(0,1fr)_auto] max-sm:py-2",
        "focus-visible:outline-2 focus-visible:outline-trovela-navy focus-visible:-outline-offset-2",
        isOpen && "shadow-[inset_3px_0_var(--color-trovela-navy)]",
      )}
      onClick={({ target, currentTarget }) => {
        // What a dialog above the row is told reaches the row as well.
        if (!(target instanceof Element) || !currentTarget.contains(target) || target.closest(CONTROL)) return;
        open();
      }}
      onKeyDown={(event) => {
        // Reacts only when the row itself has the focus. Enter on the link or Space on the
        // checkbox bubbles up to here too and would otherwise open the invoice in addition.
        if (event.target !== event.currentTarget || (event.key !== "Enter" && event.key !== " ")) return;
        // Space would otherwise scroll the page.
        event.preventDefault();
        open();
      }}
    >
      {selection && (
        <Cell className="w-10 max-sm:hidden">
          {isPayable(invoice) && (
            <Checkbox
              aria-label={`${t("select")} ${label}`}
              checked={selection.isSelected}
              onCheckedChange={selection.onSelect}
            />
          )}
        </Cell>
      )}
      <Cell className="max-w-0 max-sm:col-span-1 max-sm:max-w-none">
        <DashboardLink href={href} tabIndex={-1} className="font-semibold">
          {label}
        </DashboardLink>
        {subject && (
          <p title={subject} className="truncate text-trovela-grey text-xs">
            {subject}
          </p>
        )}
      </Cell>
      <Cell data-caption={t("customer")} className={cn(caption, "max-w-0 whitespace-normal max-sm:max-w-none")}>
        <span className="wrap-break-word sm:line-clamp-2">{draft?.customer?.legalName || "—"}</span>
      </Cell>
      <Cell data-caption={t("issuedDate")} className={cn(caption, "text-trovela-grey sm:@max-5xl:hidden")}>
        {instant(invoice.issuedAt)}
      </Cell>
      <Cell
        data-caption={t("dueDate")}
        className={cn(
          caption,
          "sm:@max-3xl:hidden",
          status === "overdue" ? "font-semibold text-destructive" : "text-trovela-grey",
        )}
      >
        {day(draft?.dueDate)}
      </Cell>
      <Cell data-caption={t("total")} className={cn(caption, "text-end tabular-nums max-sm:text-start")}>
        <span className="font-semibold">{money(invoice.grossTotalCents)}</span>
        {status === "partial" && (
          <p className="text-trovela-grey text-xs">{`${t("statuses.open")} ${money(outstandingCents(invoice))}`}</p>
        )}
      </Cell>
      <Cell className="max-sm:col-span-1 max-sm:col-start-2 max-sm:row-start-1 max-sm:text-end">
        <InvoiceStatusBadge invoice={invoice} />
        {reminderSummary && <p className="mt-0.5 text-trovela-grey text-xs">{reminderSummary}</p>}
      </Cell>
      <Cell className="sm:@max-4xl:hidden">
        <InvoiceDeliveryStateLabel state={invoice.deliveryState} />
      </Cell>
      <Cell className="w-10 @max-3xl:hidden">
        <ChevronRight aria-hidden="true" className="size-4 text-trovela-grey-muted group-hover/row:text-trovela-navy" />
      </Cell>
    </TableRow>
  );
}

/**
 * Gives the cells a common height and lets them span both grid columns on narrow screens, unless
 * the caller's classes say otherwise. The size stands after the spread props, so a caller cannot
 * change it.
 */
function Cell({ className, ...props }: React.ComponentProps<typeof TableCell>) {
  return (
    <TableCell
      {...props}
      size="compact"
      className={cn("h-13 whitespace-nowrap max-sm:col-span-2 max-sm:h-auto max-sm:py-1", className)}
    />
  );
}
