/*
 * Shows the state of the verification case in a drawer: its status with dates and reason, the
 * documents with their scan results, and the follow-up steps that fit the status. The case is
 * requested only while the drawer is open. `VerificationReviewDialog` deals with loading and
 * failure, so `Review` can rely on having a case. Replacing a document is left to the caller
 * through `onOpenRegistration`.
 */
import { hasFailedToLoad, useDateFormats } from "#app/runtime";
import {
  FAILED_SCAN_STATUSES,
  type FleetVerificationCase,
  normalizeVerificationCaseStatus,
  normalizeVerificationScanStatus,
  ReadinessNotice,
  type ReadinessNoticeTone,
  ReadinessPendingStatus,
  useFleetVerificationCase,
  useVatRetry,
} from "#app/verification/readiness";
import { useTranslations } from "#ui/environment";
import { Button, cn, Spinner } from "#ui/foundation";
import { Drawer, DrawerPanel, DrawerPanelBody, DrawerPanelFooter, DrawerPanelHeader } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";

type VerificationReviewDialogProps = {
  open: boolean;
  onOpenChange: (open: boolean) => void;
  /** Leads to the paper that has to be replaced. */
  onOpenRegistration: () => void;
};

/** How the platform's review of the company goes. */
export function VerificationReviewDialog({ open, onOpenChange, onOpenRegistration }: VerificationReviewDialogProps) {
  const t = useTranslations("fleetMarketplaceReadiness.review");
  const tCommon = useTranslations("common");
  // Tied to `open`, so a dialog that is mounted but closed does not ask for the case.
  const review = useFleetVerificationCase({ enabled: open });
  const close = () => onOpenChange(false);

  function content() {
    // Data is checked first, so a case that is already there stays visible even if a later request
    // fails. Without data, anything short of a failure counts as loading.
    if (review.data) return <Review review={review.data} onOpenRegistration={onOpenRegistration} />;
    if (!hasFailedToLoad(review)) return <ReadinessPendingStatus label={tCommon("loading")} />;
    return <LoadFailure inline message={t("loadFailed")} onRetry={review.refetch} />;
  }

  return (
    <Drawer open={open} onOpenChange={onOpenChange}>
      <DrawerPanel showBackdrop>
        <DrawerPanelHeader title={t("title")} description={t("intro")} closeLabel={tCommon("close")} />
        <DrawerPanelBody className="flex flex-col gap-6 text-sm">{content()}</DrawerPanelBody>
        <DrawerPanelFooter>
          <Button variant="outline" size="sm" className="px-4" onClick={close}>
            {tCommon("close")}
          </Button>
        </DrawerPanelFooter>
      </DrawerPanel>
    </Drawer>
  );
}

type ReviewProps = { review: FleetVerificationCase; onOpenRegistration: () => void };

function Review({ review, onOpenRegistration }: ReviewProps) {
  const t = useTranslations("fleetMarketplaceReadiness.review");
  const tForm = useTranslations("fleetMarketplaceReadiness.form");
  const tCase = useTranslations("documentCase");
  const dates = useDateFormats();
  // Called on each render although its button is shown conditionally, since a hook may not sit
  // inside a condition.
  const vat = useVatRetry({ enabled: true });
  // The normalized status picks the wording and the tone. The raw `review.status` is still used
  // below, to tell whether there is a status at all and whether checks are pending.
  const status = normalizeVerificationCaseStatus(review.status);
  // Both outcomes send the fleet back to its documents, so they share the warning tone, the
  // reviewer's reason and the button that leads to the registration paper.
  const needsChanges = status === "changes_requested" || status === "rejected";
  const tone: ReadinessNoticeTone = needsChanges ? "warning" : status === "approved" ? "success" : "neutral";
  // Returns a list of one or none, so that spreading it leaves no gap for a missing time. A case
  // that was submitted but not yet reviewed gives a single entry.
  const dated = (key: "submittedAt" | "reviewedAt") => {
    const time = review[key];
    return time ? [t(key, { date: dates.date(new Date(time)) })] : [];
  };
  // The VAT check can be repeated only while checks are pending and a normalized VAT number
  // exists, and its button is disabled while a retry runs. For documents, the raw scan status
  // decides the colour and the normalized one the text.
  return (
    <>
      {review.status && (
        <ReadinessNotice
          tone={tone}
          title={tCase(`caseStatuses.${status}`)}
          meta={[...dated("submittedAt"), ...dated("reviewedAt")]}
          note={needsChanges && review.latestReviewReason}
        />
      )}
      <section className="flex flex-col gap-2">
        <h3 className="font-semibold">{t("documentsTitle")}</h3>
        {review.documents.length === 0 && <p className="text-trovela-grey">{t("noDocuments")}</p>}
        <ul className="flex flex-col gap-2">
          {review.documents.map(({ id, filename, scanStatus }) => (
            <li key={id} className="flex justify-between gap-4">
              <span className="min-w-0 truncate">{filename}</span>
              <span
                className={cn(
                  "shrink-0",
                  FAILED_SCAN_STATUSES.has(scanStatus) ? "text-amber-text" : "text-trovela-grey",
                )}
              >
                {tCase(`scanStatuses.${normalizeVerificationScanStatus(scanStatus)}`)}
              </span>
            </li>
          ))}
        </ul>
        {review.duplicateVatFlag && <p className="text-amber-text">{t("duplicateVat")}</p>}
      </section>
      {review.status === "pending_checks" && review.normalizedVatId && (
        <Button variant="outline" size="chat" className="self-start" disabled={vat.isPending} onClick={vat.run}>
          {vat.isPending && <Spinner className="size-4" />}
          {tForm("retryVat")}
        </Button>
      )}
      {needsChanges && (
        <Button variant="outline" size="chat" className="self-start" onClick={onOpenRegistration}>
          {t("manageDocuments")}
        </Button>
      )}
    </>
  );
}
