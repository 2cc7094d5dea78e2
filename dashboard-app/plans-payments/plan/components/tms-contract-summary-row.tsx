/*
 * Shows the most recently committed contract summary with a button to download its PDF. The list
 * comes from a query; a failed read turns the row into an error with a retry button. While the PDF
 * is missing, the row says it is being prepared and offers no download.
 */
import { Download } from "lucide-react";
import { formatTmsDate } from "#app/plans-payments/contract";
import { useTmsContractSummaries, useTmsInvoiceDownload } from "#app/plans-payments/invoice-data";
import { useDashboardPlatform } from "#app/runtime";
import { FleetCompanyDetailRow } from "#app/verification/legal-forms";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";

/** What was agreed last, as a file. */
export function TmsContractSummaryRow({ organizationId }: { organizationId: string }) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.contractSection");
  const locale = useLocale();
  const { capabilities } = useDashboardPlatform();
  const { summaries = [], isError, refetch } = useTmsContractSummaries(organizationId);
  const download = useTmsInvoiceDownload();

  if (isError) {
    return (
      <FleetCompanyDetailRow
        label={t("summary")}
        action={
          <Button variant="outline" size="chat" onClick={() => refetch()}>
            {t("retry")}
          </Button>
        }
      >
        <span role="alert">{t("summaryLoadFailed")}</span>
      </FleetCompanyDetailRow>
    );
  }
  // Sorting is not assumed. With commit times of 50, 80 and 80 seconds the second summary wins,
  // since a tie keeps the earlier entry. The undefined seed makes an empty list yield undefined
  // instead of throwing.
  const latest = summaries.reduce<(typeof summaries)[number] | undefined>(
    (best, one) => (best && secondsOf(best) >= secondsOf(one) ? best : one),
    undefined,
  );
  // Covers both an empty list and one still loading, as summaries defaults to [].
  if (!latest) return null;
  const { number, committedAt, pdf } = latest;
  return (
    <FleetCompanyDetailRow
      label={t("summary")}
      action={
        pdf &&
        capabilities.presignedFileTransfers && (
          <Button
            variant="outline"
            size="chat"
            aria-label={t("summaryDownload")}
            disabled={download.isPending}
            onClick={() => download.start(pdf)}
          >
            {download.isDownloading(pdf) ? <Spinner className="size-4" /> : <Download aria-hidden="true" />}
            {t("pdf")}
          </Button>
        )
      }
    >
      {committedAt ? t("summaryCommitted", { date: formatTmsDate(committedAt, locale, "long") }) : number}
      {!pdf && <span className="mt-1 block text-trovela-grey">{t("summaryPreparing")}</span>}
      {download.failed && (
        <span role="alert" className="mt-1 block text-destructive">
          {t("summaryDownloadFailed")}
        </span>
      )}
    </FleetCompanyDetailRow>
  );
}

/**
 * A summary without a commit time counts as 0n and so loses to a dated one; the bigint fallback
 * matches the type of seconds.
 */
const secondsOf = ({ committedAt }: { committedAt?: { seconds: bigint } | undefined }) => committedAt?.seconds ?? 0n;
