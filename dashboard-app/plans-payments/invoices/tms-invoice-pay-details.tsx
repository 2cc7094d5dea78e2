/*
 * Supplies the parts of the pay page that describe an invoice: rows for its due date and payment
 * method, and a link to its PDF. The rows come without a list around them, because the pay panel
 * places them in its own list. Each part reads what it needs by organization id and leaves out
 * what is not there yet, so neither holds up the rest of the page.
 */
import { formatTmsDate, useTmsContract } from "#app/plans-payments/contract";
import { TmsPaymentMethodLabel } from "#app/plans-payments/contract-view";
import { useTmsInvoiceDownload, useTmsInvoiceFiles } from "#app/plans-payments/invoice-data";
import { useDashboardPlatform } from "#app/runtime";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import type { TmsInvoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";

/**
 * The invoice may be undefined, as when the panel did not find it in the list. The due row is then
 * left out, while the method row still follows from the contract.
 */
type TmsInvoicePayDetailsProps = { organizationId: string; invoice: TmsInvoice | undefined };

/** Until when an invoice is due and how it is paid. */
export function TmsInvoicePayDetails({ organizationId, invoice }: TmsInvoicePayDetailsProps) {
  const t = useTranslations("billingPage.tmsInvoices.payPage");
  const locale = useLocale();
  const { data: contract } = useTmsContract({ organizationId });
  return (
    <>
      {invoice?.dueAt && (
        <FleetCompanyDetailRow label={t("due")}>{formatTmsDate(invoice.dueAt, locale, "long")}</FleetCompanyDetailRow>
      )}
      {contract && (
        <FleetCompanyDetailRow label={t("method")}>
          <TmsPaymentMethodLabel collection={contract.collectionMethod} method={contract.paymentMethod} />
        </FleetCompanyDetailRow>
      )}
    </>
  );
}

type TmsInvoicePdfLinkProps = { organizationId: string; invoiceId: string };

/**
 * Finds the first file of this invoice whose format is "pdf" and offers it for download. It
 * renders nothing while the files are not read, when there is no PDF, or when the platform lacks
 * presigned file transfers.
 */
export function TmsInvoicePdfLink({ organizationId, invoiceId }: TmsInvoicePdfLinkProps) {
  const t = useTranslations("billingPage.tmsInvoices");
  const { capabilities } = useDashboardPlatform();
  const { files } = useTmsInvoiceFiles(organizationId);
  // This download state belongs to this link alone, so its failure text cannot come from another
  // invoice's download.
  const download = useTmsInvoiceDownload();
  const pdf = files.get(invoiceId)?.find(({ format }) => format === "pdf");
  if (!capabilities.presignedFileTransfers || !pdf) return null;
  return (
    <div className="mt-3">
      <Button
        variant="link"
        size="auto"
        className="text-sm underline"
        disabled={download.isPending}
        onClick={() => download.start(pdf)}
      >
        {t("payPage.invoicePdf")}
      </Button>
      {download.failed && (
        <p role="alert" className="mt-1 text-destructive">
          {t("downloadFailed")}
        </p>
      )}
    </div>
  );
}
