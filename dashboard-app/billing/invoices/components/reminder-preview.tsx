/*
 * Renders a reminder e-mail as its customer would read it, and a dialog to show such a preview in.
 * NextReminderPreview loads the text for an invoice and a note, then hands it to
 * ReminderEmailPreview, which just draws what it is given and so also works with text from
 * elsewhere. The dialog takes its content as children and knows nothing of reminders.
 */
import type { ReactNode } from "react";
import type { FleetInvoiceReminderText } from "#sdk/gen/payments/v1/fleet_invoice_pb";
import { useTranslations } from "#ui/environment";
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from "#ui/overlays";
import { useFleetInvoiceReminderPreview } from "../data/use-fleet-invoices";
import { InvoiceErrorAlert } from "./invoice-error-alert";

type NextReminderPreviewProps = { organizationId: string; invoiceId: string; note: string };

/** The very e-mail that an invoice's customer would get next. */
export function NextReminderPreview({ organizationId, invoiceId, note }: NextReminderPreviewProps) {
  const t = useTranslations("fleetInvoices.reminders.preview");
  // The note is part of the request, so the preview follows the note the parent passes in.
  const { data, error } = useFleetInvoiceReminderPreview(organizationId, invoiceId, note);
  // An error replaces the preview only if there is nothing to show. If a later refresh fails, the
  // text loaded before stays.
  if (error && !data) return <InvoiceErrorAlert error={error} />;
  if (data?.text) return <ReminderEmailPreview text={data.text} recipient={data.recipient} />;
  // Reached while loading, and also if an answer comes without a text. The status role lets screen
  // readers announce it.
  return (
    <p role="status" className="text-sm text-trovela-grey">
      {t("loading")}
    </p>
  );
}

/**
 * Without a recipient the "to" row is left out, which suits a text that is not tied to an invoice.
 */
type ReminderEmailPreviewProps = { text: FleetInvoiceReminderText; recipient?: string };

export function ReminderEmailPreview({ text, recipient }: ReminderEmailPreviewProps) {
  const t = useTranslations("fleetInvoices.reminders.preview");
  // Rows with an empty or missing value are skipped when drawn.
  const head = [
    { label: t("to"), value: recipient },
    { label: t("subject"), value: text.subject },
  ];
  return (
    <article className="wrap-anywhere overflow-hidden rounded-lg border border-trovela-creme text-sm">
      <dl className="flex flex-col gap-1 border-trovela-creme border-b bg-trovela-surface px-4 py-3">
        {head.map(
          ({ label, value }) =>
            value && (
              <div key={label} className="flex gap-3">
                <dt className="w-16 shrink-0 text-trovela-grey">{label}</dt>
                <dd>{value}</dd>
              </div>
            ),
        )}
      </dl>
      <div className="flex flex-col gap-3 px-4 py-4">
        <p className="font-bold">{text.heading}</p>
        <Paragraphs texts={text.paragraphs} />
        {text.details.length > 0 && (
          <dl className="flex flex-col gap-1 rounded-md bg-trovela-surface p-3">
            {text.details.map(({ label, value }) => (
              <div key={label} className="flex justify-between gap-3">
                <dt className="text-trovela-grey">{label}</dt>
                <dd className="tabular-nums">{value}</dd>
              </div>
            ))}
          </dl>
        )}
        <Paragraphs texts={text.closing} />
      </div>
    </article>
  );
}

/**
 * Each text is its own React key, so the paragraphs within one list should differ. Line breaks
 * inside a paragraph are kept by whitespace-pre-line.
 */
const Paragraphs = ({ texts }: { texts: readonly string[] }) =>
  texts.map((text) => (
    <p key={text} className="whitespace-pre-line">
      {text}
    </p>
  ));

type ReminderPreviewDialogProps = {
  open: boolean;
  onOpenChange: (isOpen: boolean) => void;
  title: ReactNode;
  description?: ReactNode;
  /**
   * Rendered only while the dialog is open, so a preview placed here starts its query on opening
   * and not before.
   */
  children: ReactNode;
};

export function ReminderPreviewDialog({
  open,
  onOpenChange,
  title,
  description,
  children,
}: ReminderPreviewDialogProps) {
  // The parent controls opening and closing; the height limit keeps a long e-mail within the
  // screen.
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="max-h-[90dvh]">
        <DialogHeader>
          <DialogTitle>{title}</DialogTitle>
          {description && <DialogDescription>{description}</DialogDescription>}
        </DialogHeader>
        {open && children}
      </DialogContent>
    </Dialog>
  );
}
