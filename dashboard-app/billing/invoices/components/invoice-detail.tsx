/*
 * Shows one invoice or credit note in a drawer panel: facts and lines in the main column, totals,
 * payments and recipient beside it, actions in the footer. The buttons change nothing themselves.
 * They put an action kind into one shared state value, and that value mounts the dialog which is
 * handed the invoice. Which buttons and sections appear is worked out from the invoice prop on
 * render, so a change of state shows once a new invoice is passed in. The PDF button stands apart,
 * with its own request, error messages and preview.
 */
import { FileText } from "lucide-react";
import { type ReactNode, useState } from "react";
import { formatOrderReference } from "#app/orders";
import { DashboardLink } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  createOrderDocumentDownload,
  DocumentPreview,
  DocumentStillPreparingError,
  type PreviewedDocument,
} from "#app/transport-documents";
import { type FleetInvoice, type FleetInvoiceSettings, FleetInvoiceState } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DrawerPanelHeader } from "#ui/overlays";
import { toast } from "#ui/toast";
import { useFleetInvoice, useFleetInvoiceDocument } from "../data/use-fleet-invoices";
import { useInvoiceFormats } from "../data/use-invoice-formats";
import {
  invoiceLabel,
  isCreditNote,
  isPayable,
  isRemindable,
  outstandingCents,
  signedTotals,
} from "../rules/invoice-status";
import { InvoiceAction, type InvoiceActionKind } from "./invoice-actions";
import { InvoiceReminders } from "./invoice-reminders";
import { InvoiceDeliveryStateLabel, InvoiceStatusBadge } from "./invoice-status-badge";
import { InvoiceRecipient, InvoiceSummary } from "./invoice-summary";

/**
 * `settings` is passed through to the reminders section and plays no part in the rest of the
 * panel.
 */
type FleetInvoiceDetailProps = { organizationId: string; invoice: FleetInvoice; settings: FleetInvoiceSettings };

/** An issued invoice: what it says, what is still open, and what to do about that. */
export function FleetInvoiceDetail({ organizationId, invoice, settings }: FleetInvoiceDetailProps) {
  const t = useTranslations("fleetInvoices");
  const tCommon = useTranslations("common");
  const { money } = useInvoiceFormats();
  // Holds the kind of the open action, or null for none, so two actions cannot be open at once.
  // The footer buttons and the reminders section write to the same value. Going back to null
  // unmounts `InvoiceAction`, so whatever that component held in its own state is gone when it is
  // next opened.
  const [action, setAction] = useState<InvoiceActionKind | null>(null);
  // A credit note takes a different title and drops the reminders, the paid and outstanding rows,
  // the due date and the credit button.
  const isCredit = isCreditNote(invoice);
  const number = invoiceLabel(invoice);
  // Decides both the payment button and the outstanding amount. When the invoice is not payable,
  // the amount is shown as `0n` without asking `outstandingCents`, so a closed invoice cannot
  // display a remainder.
  const isOpen = isPayable(invoice);
  // Needs both conditions: the state must be exactly ISSUED, and a credit note cannot be credited
  // again.
  const canCredit = invoice.state === FleetInvoiceState.ISSUED && !isCredit;
  // An absent draft, an absent customer and an empty address all end up as false here, and the
  // send button is then left out rather than disabled.
  const hasEmail = Boolean(invoice.draft?.customer?.email);

  return (
    <>
      <DrawerPanelHeader
        title={
          <span className="flex items-center gap-3">
            {t(isCredit ? "detail.creditNoteTitle" : "detail.invoiceTitle", { number })}
            <InvoiceStatusBadge invoice={invoice} />
          </span>
        }
        closeLabel={tCommon("close")}
      />
      <div className="thin-scrollbar flex min-h-0 flex-1 flex-col overflow-y-auto md:flex-row md:overflow-hidden">
        <div className="thin-scrollbar flex min-w-0 flex-1 flex-col gap-8 p-6 md:overflow-y-auto">
          <InvoiceFacts organizationId={organizationId} invoice={invoice} />
          <InvoiceContent invoice={invoice} />
          {!isCredit && invoice.state === FleetInvoiceState.ISSUED && (
            <InvoiceReminders
              organizationId={organizationId}
              invoice={invoice}
              settings={settings}
              onAction={setAction}
            />
          )}
        </div>
        <aside className="flex shrink-0 flex-col gap-6 border-trovela-creme bg-trovela-surface p-6 max-md:border-t md:w-74 md:border-s">
          {invoice.draft && <InvoiceSummary draft={invoice.draft} totals={signedTotals(invoice)} />}
          {!isCredit && (
            <dl className="flex flex-col gap-1 border-trovela-creme-dark border-t pt-4 text-sm tabular-nums">
              <Row label={t("detail.paid")}>{money(invoice.paidCents)}</Row>
              <Row label={t("outstanding")}>
                <strong className="font-semibold">{money(isOpen ? outstandingCents(invoice) : 0n)}</strong>
              </Row>
            </dl>
          )}
          <div className="flex flex-col gap-2">
            <InvoiceRecipient customer={invoice.draft?.customer} />
            <InvoiceDeliveryStateLabel state={invoice.deliveryState} />
          </div>
        </aside>
      </div>
      <footer data-page-foot="" className="flex flex-wrap items-center gap-3 border-trovela-creme border-t px-6 py-4">
        {isOpen && (
          <Button size="sm" onClick={() => setAction("payment")}>
            {t("recordPayment")}
          </Button>
        )}
        {isRemindable(invoice) && (
          <Button variant="outline" size="sm" onClick={() => setAction("remind")}>
            {t("reminders.sendMany")}
          </Button>
        )}
        <OpenInvoicePdf organizationId={organizationId} invoice={invoice} />
        {hasEmail && (
          <Button variant="secondary" size="sm" onClick={() => setAction("send")}>
            {t("detail.send")}
          </Button>
        )}
        {canCredit && (
          <Button variant="ghost" size="sm" className="ms-auto" onClick={() => setAction("credit")}>
            {t("detail.credit")}
          </Button>
        )}
      </footer>
      {action && (
        <InvoiceAction
          kind={action}
          organizationId={organizationId}
          invoice={invoice}
          onClose={() => setAction(null)}
        />
      )}
    </>
  );
}

/**
 * Renders a `dt` and `dd` pair inside a `div`, so it has to sit directly within a `dl`, as it does
 * for the paid and outstanding amounts.
 */
const Row = ({ label, children }: { label: ReactNode; children: ReactNode }) => (
  <div className="flex justify-between gap-3">
    <dt className="text-trovela-grey">{label}</dt>
    <dd>{children}</dd>
  </div>
);

/**
 * Lists who the invoice is for and its dates. A credit note also links to the invoice it credits.
 */
function InvoiceFacts({ organizationId, invoice }: { organizationId: string; invoice: FleetInvoice }) {
  const t = useTranslations("fleetInvoices");
  // Called on every render because a hook cannot be skipped, even when `creditedInvoiceId` is
  // empty. The link depends on the id and not on this result: until the document number is there,
  // the link shows its label alone, and `trim` takes off the trailing space.
  const credited = useFleetInvoice(organizationId, invoice.creditedInvoiceId);
  const { day, instant } = useInvoiceFormats();
  // The draft may be absent, and so may its customer and address. The empty objects let the
  // destructuring go through, after which the name falls back to a dash and the address line to an
  // empty string.
  const { customer, servicePeriodStart, servicePeriodEnd, dueDate, purchaseOrderReference } = invoice.draft ?? {};
  const { address } = customer ?? {};
  // A period that starts and ends on the same day is written as a single date instead of a range
  // with two equal ends.
  const isOneDay = servicePeriodStart === servicePeriodEnd;
  // Optional facts are spread in as a list of one or none, which keeps the order fixed without
  // leaving gaps. The `satisfies` clauses make the inner arrays check as pairs rather than as
  // plain arrays. The labels serve as React keys further down, so two facts must not share one.
  const facts: [string, ReactNode][] = [
    [t("issuedDate"), instant(invoice.issuedAt)],
    ...(isCreditNote(invoice) ? [] : [[t("dueDate"), day(dueDate)] satisfies [string, ReactNode]]),
    [t("detail.period"), isOneDay ? day(servicePeriodStart) : `${day(servicePeriodStart)} – ${day(servicePeriodEnd)}`],
    ...(purchaseOrderReference ? [[t("editor.orderNumber"), purchaseOrderReference] satisfies [string, string]] : []),
  ];
  // Empty address parts are filtered out before joining, so no stray commas remain. With line one
  // "Hauptstr. 1", no line two, postal code "10115" and city "Berlin", the result is "Hauptstr. 1,
  // 10115 Berlin". Without code and city, the template gives a single space, which `trim` empties
  // and the filter drops.
  return (
    <section className="flex flex-col gap-5">
      <div className="text-sm">
        <p className="font-semibold text-base">{customer?.legalName || "—"}</p>
        <p className="text-trovela-grey">
          {[address?.line1, address?.line2, `${address?.postalCode ?? ""} ${address?.city ?? ""}`.trim()]
            .filter(Boolean)
            .join(", ")}
        </p>
        {invoice.creditedInvoiceId && (
          <DashboardLink href={`/fleet/invoices/${invoice.creditedInvoiceId}`} className="mt-2 inline-block underline">
            {`${t("detail.creditedInvoice")} ${credited.data?.documentNumber ?? ""}`.trim()}
          </DashboardLink>
        )}
      </div>
      <dl className="grid grid-cols-2 gap-4 text-sm lg:grid-cols-4">
        {facts.map(([label, value]) => (
          <div key={label}>
            <dt className="text-trovela-grey">{label}</dt>
            <dd className="mt-0.5 font-medium">{value}</dd>
          </div>
        ))}
      </dl>
    </section>
  );
}

function InvoiceContent({ invoice }: { invoice: FleetInvoice }) {
  const t = useTranslations("fleetInvoices");
  const locale = useLocale();
  const { money } = useInvoiceFormats();
  const { lines = [], currency } = invoice.draft ?? {};
  // Matched to the draft's lines by position, so both lists must keep the same order. A line
  // without a counterpart shows a net of zero.
  const totals = signedTotals(invoice);
  // Rounds for display to three decimals at most and adds no padding: 1.23456 appears as 1.235 in
  // an English locale, and 2 stays 2. The stored quantity is left as it is.
  const quantities = new Intl.NumberFormat(locale, { maximumFractionDigits: 3 });
  return (
    <section className="flex flex-col gap-2">
      <h3 className="font-semibold text-caps text-trovela-grey uppercase">{t("detail.lines")}</h3>
      <ul className="text-sm [&>*+*]:border-trovela-creme [&>*+*]:border-t">
        {lines.map(({ description, quantity, unitNetCents }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines of an issued invoice never change.
          <li key={index} className="flex gap-4 py-2.5">
            <span className="min-w-0 flex-1">{description}</span>
            <span className="shrink-0 text-trovela-grey tabular-nums">
              {`${quantities.format(Number(quantity))} × ${money(unitNetCents, currency)}`}
            </span>
            <span className="w-24 shrink-0 text-end font-medium tabular-nums">
              {money(totals.lines[index]?.net ?? 0n, currency)}
            </span>
          </li>
        ))}
      </ul>
      {invoice.orderIds.length > 0 && (
        <p className="flex flex-wrap gap-x-3 gap-y-1 text-sm">
          <span className="text-trovela-grey">{t("detail.orders")}</span>
          {invoice.orderIds.map((id) => (
            <DashboardLink key={id} href={`/fleet/orders?orderId=${encodeURIComponent(id)}`} className="underline">
              {formatOrderReference(id)}
            </DashboardLink>
          ))}
        </p>
      )}
    </section>
  );
}

function OpenInvoicePdf({ organizationId, invoice }: { organizationId: string; invoice: FleetInvoice }) {
  const t = useTranslations("fleetInvoices.detail");
  // Looked up when the panel renders, so the document's id is often at hand before the button is
  // pressed.
  const document = useFleetInvoiceDocument(organizationId, invoice.id);
  const [preview, setPreview] = useState<PreviewedDocument | null>(null);
  // Runs on a click, not on render, so a download link is requested for each opening and no
  // earlier one is reused.
  const open = useChange({
    send: async () => {
      // Uses the document already loaded and refetches when there is none, since it may have come
      // into being after the panel was opened.
      const documentId = (document.data ?? (await document.refetch()).data)?.id;
      // Thrown before any download is requested. The error's class matters more than its text,
      // because `onError` chooses the message by it.
      if (!documentId) throw new DocumentStillPreparingError("", invoice.documentNumber);
      return createOrderDocumentDownload({ documentId });
    },
    ifUnanswered: "again",
    // Filling the preview state is what opens the preview; closing sets it back to null.
    onSuccess: ({ downloadUrl, fileName }) =>
      setPreview({ title: invoice.documentNumber, fileName, sourceUrl: downloadUrl }),
    // A document that does not exist yet gets a message of its own, so that it does not read as a
    // failure. Other errors share the general one.
    onError: (error) => toast.error(t(error instanceof DocumentStillPreparingError ? "pdfPreparing" : "pdfFailed")),
  });
  // The button is disabled while a request is pending, which keeps a second click from starting
  // another.
  return (
    <>
      <Button variant="outline" size="sm" disabled={open.isPending} onClick={() => open.mutate()}>
        {open.isPending ? <Spinner className="size-4" /> : <FileText aria-hidden="true" />}
        {t("openPdf")}
      </Button>
      <DocumentPreview document={preview} onClose={() => setPreview(null)} />
    </>
  );
}
