/*
 * Renders one row of the invoice list: period, status badge, number and dates, amount, file
 * downloads and a payment link. The status is mapped to a key that picks both the badge's label
 * and its color; a credit note uses a key of its own instead. Downloads run through a handle
 * passed in by the parent, which tells the row whether one is pending and for which file.
 */
import { Download } from "lucide-react";
import { formatTmsDate, formatTmsMoney, isTmsInvoiceToPay, tmsInvoicePayPath } from "#app/plans-payments/contract";
import { useTmsPeriodLabel } from "#app/plans-payments/contract-view";
import type { TmsFile, useTmsInvoiceDownload } from "#app/plans-payments/invoice-data";
import { DashboardLink } from "#app/runtime";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import { type TmsInvoice, TmsInvoiceStatus } from "#sdk/gen/payments/v1/tms_contract_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, type BadgeProps, Button, buttonVariants, cn, Spinner } from "#ui/foundation";

/**
 * An unspecified status has no key and therefore gets no badge.
 */
const TMS_INVOICE_STATUS_KEYS = {
  [TmsInvoiceStatus.UNSPECIFIED]: undefined,
  [TmsInvoiceStatus.PAID]: "paid",
  [TmsInvoiceStatus.OPEN]: "open",
  [TmsInvoiceStatus.COLLECTING]: "collecting",
  [TmsInvoiceStatus.ACTION_REQUIRED]: "actionRequired",
  [TmsInvoiceStatus.FAILED]: "failed",
  [TmsInvoiceStatus.OVERDUE]: "overdue",
  [TmsInvoiceStatus.CREDITED]: "credited",
} as const;

/**
 * Covers every key above plus creditNote, which is a kind of document and not a status. With
 * satisfies the exact keys are kept, so a lookup with a key that is missing here fails to compile.
 */
const TMS_INVOICE_BADGE_VARIANTS = {
  paid: "success",
  open: "info",
  collecting: "info",
  actionRequired: "warning",
  failed: "destructive",
  overdue: "destructive",
  credited: "secondary",
  creditNote: "secondary",
} satisfies Record<string, BadgeProps["variant"]>;

type TmsInvoiceItemProps = {
  invoice: TmsInvoice;
  files: readonly TmsFile[];
  /**
   * Taken from the hook's return type, so the row follows the hook when it changes.
   */
  download: ReturnType<typeof useTmsInvoiceDownload>;
};

/** One invoice or credit note with its files. */
export function TmsInvoiceItem({ invoice, files, download }: TmsInvoiceItemProps) {
  const t = useTranslations("billingPage.tmsInvoices");
  const locale = useLocale();
  const periodLabel = useTmsPeriodLabel();
  const { number, status, grossCents, currency, correctsInvoiceNumber, collectionAt, dueAt } = invoice;
  // Also flips the sign of the amount: a credit note with grossCents of 11900 is shown as -11900,
  // although its stored amount is positive.
  const isCreditNote = invoice.documentType === InvoiceDocumentKind.CREDIT_NOTE;
  // For a credit note its kind wins over the status, so one that is marked as paid still carries
  // the credit note badge.
  const key = isCreditNote ? "creditNote" : TMS_INVOICE_STATUS_KEYS[status];
  const dateOf = (moment: NonNullable<typeof dueAt>) => formatTmsDate(moment, locale, "long");
  const isUnpaid = status === TmsInvoiceStatus.OPEN || status === TmsInvoiceStatus.OVERDUE;
  // A collection date takes precedence: with both dates set, only the collection is mentioned. The
  // due date appears for open and overdue invoices alone, so a paid one without a collection date
  // shows no date.
  const day = () => {
    if (collectionAt) return t("collectionOn", { date: dateOf(collectionAt) });
    return isUnpaid && dueAt ? t("dueOn", { date: dateOf(dueAt) }) : undefined;
  };
  // The second entry is false, empty or undefined for ordinary invoices, and the third can be
  // undefined too.
  const details = [
    number,
    isCreditNote && correctsInvoiceNumber && t("creditNoteFor", { number: correctsInvoiceNumber }),
    day(),
  ];

  return (
    <li className="flex flex-wrap items-center gap-x-4 gap-y-3 py-4">
      <div className="min-w-48 flex-1 text-sm">
        <p className="flex flex-wrap items-center gap-2">
          <span className="font-medium">{periodLabel(invoice.periodStart, invoice.periodEnd) || number}</span>
          {key && <Badge variant={TMS_INVOICE_BADGE_VARIANTS[key]}>{t(`status.${key}`)}</Badge>}
        </p>
        <p className="mt-0.5 text-trovela-grey">{joinFacts(details)}</p>
        {status === TmsInvoiceStatus.ACTION_REQUIRED && <p className="mt-0.5">{t("actionRequiredHint")}</p>}
      </div>
      <span className="font-medium text-sm tabular-nums">
        {formatTmsMoney(isCreditNote ? -grossCents : grossCents, currency, locale)}
      </span>
      <div className="flex gap-2">
        {files.map((file) => {
          // A PDF button shows just an icon, with its format as a tooltip, while other formats are
          // written out. The aria label names format and number in both cases. One pending
          // download disables all the buttons, but the spinner appears only on the file being
          // fetched.
          const isPdf = file.format === "pdf";
          const format = t(`format.${file.format}`);
          return (
            <Button
              key={file.format}
              variant="outline"
              size="chat"
              className={cn("h-11", isPdf && "w-11 px-0")}
              aria-label={t("downloadAria", { format, number })}
              title={isPdf ? format : undefined}
              disabled={download.isPending}
              onClick={() => download.start(file)}
            >
              {download.isDownloading(file) ? <Spinner className="size-4" /> : <Download aria-hidden="true" />}
              {!isPdf && format}
            </Button>
          );
        })}
        {isTmsInvoiceToPay(status) && (
          <DashboardLink href={tmsInvoicePayPath(invoice.id)} className={buttonVariants({ size: "sm" })}>
            {t("pay")}
          </DashboardLink>
        )}
      </div>
    </li>
  );
}
