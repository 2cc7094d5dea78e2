/*
 * Shows one card for payout details and one for tax details, each opening a drawer, and a button
 * that finishes the application or, once approved, the activation. What the cards say and whether
 * the button is enabled derive from one activation record, which is fetched again after a drawer
 * saves or closes, so progress shows up without local copies. One state value names the open
 * drawer, so both can't be open together. The cards and the list of missing items below the button
 * set that same value.
 */
import { Check, ChevronRight, Clock, Landmark, type LucideIcon, ReceiptText } from "lucide-react";
import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { Badge, Button, Spinner, useLateCode } from "#ui/foundation";
import { toast } from "#ui/toast";
import { onboardingFailureText } from "../data/driver-onboarding-client";
import type { DriverIdentityCheck } from "../data/use-driver-identity-check";
import { useDriverPayoutActivation } from "../data/use-driver-payout-activation";
import type { DriverWizard } from "../data/use-driver-wizard";
import { useFinishDriverOnboarding } from "../data/use-finish-driver-onboarding";
import { type DriverPayoutActivation, missingPayoutItems } from "../rules/driver-payout-activation";
import { StepCard } from "./step-card";

/**
 * Wrapped in functions so that the import starts when the loader is called, not when this module
 * is evaluated. Defined at module level, they also keep the same identity across renders.
 */
const loadPayoutDrawer = () => import("#app/billing/payout-account");
const loadTaxDrawer = () => import("#app/billing/tax");

/**
 * Gives each missing item its button text and the drawer where it is supplied; two items share
 * each drawer. The keys have to cover whatever `missingPayoutItems` returns, since the result is
 * used as an index here.
 */
const MISSING = {
  bank_details: ["payout.missingBankDetailsCta", "payout"],
  payout_terms: ["payout.missingPayoutTermsCta", "payout"],
  tax_details: ["payout.missingTaxDetailsCta", "tax"],
  tax_evidence: ["payout.missingTaxEvidenceCta", "tax"],
} as const;

type CardStatus = "complete" | "pending" | "required";

/** What the tax card says. A missing letter comes before everything but a finished check. */
function taxCard(activation: DriverPayoutActivation, isApproved: boolean) {
  // The order of the checks below matters, as several of these flags can be true at once and the
  // first match wins.
  const { taxComplete, taxDetailsSaved, taxEvidenceProvided, taxVerificationPending } = activation;
  // A profile marked complete while a verification is still pending doesn't stop here; it falls
  // through to the checks below.
  if (taxComplete && !taxVerificationPending) return ["payout.taxProfileComplete", "complete"] as const;
  // Stands before the pending check, so saved details without evidence ask the driver to act even
  // while a verification is pending.
  if (taxDetailsSaved && !taxEvidenceProvided) return ["payout.taxEvidenceRequired", "required"] as const;
  if (taxVerificationPending) return ["payout.taxProfilePendingBlock", "pending"] as const;
  // Before approval, saved details with evidence are enough for this card. With details and
  // evidence present, nothing pending and `taxComplete` false, the card reads "complete" for an
  // applicant but falls through to "required" once the application is approved.
  if (!isApproved && taxDetailsSaved) return ["payout.taxProfileSaved", "complete"] as const;
  return ["payout.taxProfileActionRequired", "required"] as const;
}

/** The last step of drivers who are paid directly: bank account, taxes, and the end. */
export function DriverPayoutTaxStep({ wizard, check }: { wizard: DriverWizard; check: DriverIdentityCheck }) {
  const { t, session, user, organizationId, isBusy } = wizard;
  const tAccess = useTranslations("fleetPlatformAccess");
  const isApproved = session?.status === "approved";
  // Stays disabled until a session exists whose draft names an independent account, so a missing
  // session counts as not enabled and not approved.
  const payout = useDriverPayoutActivation({
    driverId: user?.id,
    organizationId,
    enabled: session?.draft.accountType === "independent",
    applicationApproved: isApproved,
  });
  // While `isUnknown` holds, neither the cards nor the finish button are rendered, because their
  // texts would rest on an activation that isn't known. The alert is independent of it and can
  // still offer a new attempt.
  const { activation, loading, hasFailed, isUnknown } = payout;
  const [openDrawer, setOpenDrawer] = useState<"payout" | "tax" | null>(null);
  // Each drawer's code is requested with its first opening, and the drawer is rendered only once
  // the module is there. Until then `openDrawer` is already set, so the drawer appears open as
  // soon as it mounts.
  const payoutDrawer = useLateCode(loadPayoutDrawer, openDrawer === "payout");
  const taxDrawer = useLateCode(loadTaxDrawer, openDrawer === "tax");
  // An error from finishing takes precedence over a failed load in the alert below, and hides the
  // refresh button, which would only repeat the load.
  const { error, finishDriverOnboarding } = useFinishDriverOnboarding({ wizard, check, payout });
  // Any entry keeps the finish button disabled; the list under it appears once loading is over, so
  // it doesn't name items from an unfinished load.
  const missing = missingPayoutItems(activation);
  const [taxText, taxStatus] = taxCard(activation, isApproved);

  // Runs after the payout drawer has saved. It sends the payout channel from the activation of the
  // current render, then refreshes, whether or not the note was accepted.
  async function notePayout(): Promise<void> {
    try {
      await wizard.notePayout({ channel: activation.payoutChannel });
    } catch (failure) {
      // The failure is shown and not thrown again, so the refresh below still runs and the
      // drawer's save isn't reported as failed.
      toast.error(onboardingFailureText(failure, t("errors.payout")));
    }
    // Both requests run side by side and are awaited to their end; if one fails, the other still
    // completes and the promise doesn't reject.
    await Promise.allSettled([payout.refetch(), wizard.refetchDraft()]);
  }

  const statusLabel = (status: CardStatus) =>
    t(
      status === "complete"
        ? "payout.completeStatus"
        : status === "pending"
          ? "payout.verificationPending"
          : "payout.requiredStatus",
    );

  return (
    <StepCard title={t("payout.paymentsAndTaxTitle")} text={t("payout.paymentsAndTaxBody")}>
      {!isUnknown && (
        <div className="flex flex-col gap-3">
          <DriverSetupStatusCard
            icon={Landmark}
            title={t("payout.payoutDetailsTitle")}
            description={t(
              activation.payoutComplete
                ? "payout.payoutAccountReadyBody"
                : activation.payoutAccountSaved
                  ? "payout.payoutTermsRequiredBody"
                  : "payout.bankAccountButtonBody",
            )}
            status={activation.payoutComplete ? "complete" : "required"}
            statusLabel={statusLabel(activation.payoutComplete ? "complete" : "required")}
            disabled={loading}
            onOpen={() => setOpenDrawer("payout")}
          />
          <DriverSetupStatusCard
            icon={ReceiptText}
            title={t("payout.taxDetailsTitle")}
            description={t(taxText)}
            status={taxStatus}
            statusLabel={statusLabel(taxStatus)}
            disabled={loading}
            onOpen={() => setOpenDrawer("tax")}
          />
        </div>
      )}
      {(error || hasFailed) && (
        <p role="alert" className="text-destructive text-sm">
          {error || t("errors.payoutPreparation")}{" "}
          {hasFailed && !error && (
            <button type="button" className="font-semibold underline" onClick={() => payout.refetch()}>
              {t("completion.refreshCta")}
            </button>
          )}
        </p>
      )}
      {!isUnknown && (
        <div className="flex flex-col items-start gap-3">
          <Button size="sm" disabled={isBusy || loading || missing.length > 0} onClick={finishDriverOnboarding}>
            {isBusy && <Spinner />}
            {t(isApproved ? "payout.finishActivationCta" : "payout.finishApplicationCta")}
          </Button>
          {!loading && missing.length > 0 && (
            <ul className="flex flex-col gap-1">
              {missing.map((item) => {
                const [label, drawer] = MISSING[item];
                return (
                  <li key={item}>
                    <Button variant="link" size="sm" className="h-auto px-0 py-1" onClick={() => setOpenDrawer(drawer)}>
                      {t(label)}
                    </Button>
                  </li>
                );
              })}
            </ul>
          )}
        </div>
      )}
      {payoutDrawer && (
        <payoutDrawer.PayoutBankDetailsDrawer
          open={openDrawer === "payout"}
          onOpenChange={(isOpen) => {
            // Opening is driven by the cards and the missing list, so only closing is handled
            // here. The refetch on closing also covers a drawer that was left without saving.
            if (isOpen) return;
            setOpenDrawer(null);
            payout.refetch();
          }}
          onSaved={notePayout}
        />
      )}
      {taxDrawer && (
        <taxDrawer.OrganizationTaxProfileDrawer
          mode="save"
          title={t("payout.taxDetailsTitle")}
          primaryActionLabel={t("compliance.cta")}
          proofBeforeSave={{ note: tAccess("proofChosen") }}
          organizationId={organizationId}
          open={openDrawer === "tax"}
          onOpenChange={(isOpen) => {
            if (isOpen) return;
            setOpenDrawer(null);
            payout.refetch();
          }}
          onSuccess={() => payout.refetch()}
        />
      )}
    </StepCard>
  );
}

type DriverSetupStatusCardProps = {
  icon: LucideIcon;
  title: string;
  description: string;
  status: CardStatus;
  statusLabel: string;
  disabled: boolean;
  onOpen: () => void;
};

/**
 * Maps each status to a badge variant; a new `CardStatus` needs an entry here and in the icon
 * choice of the card below.
 */
const STATUS_LOOKS = { complete: "success", pending: "info", required: "warning" } as const;

function DriverSetupStatusCard({
  icon,
  title,
  description,
  status,
  statusLabel,
  disabled,
  onOpen,
}: DriverSetupStatusCardProps) {
  // Only a card that still requires action keeps its own icon; otherwise a check mark or a clock
  // replaces it.
  const Icon = { complete: Check, pending: Clock, required: icon }[status];
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onOpen}
      className="flex items-center gap-4 rounded-xl border border-trovela-creme-dark p-4 text-start outline-none transition-colors enabled:hover:border-trovela-navy focus-visible:ring-2 focus-visible:ring-trovela-blue disabled:opacity-60"
    >
      <span className="flex size-10 shrink-0 items-center justify-center rounded-lg bg-trovela-surface">
        <Icon aria-hidden="true" className="size-5" />
      </span>
      <span className="flex min-w-0 flex-1 flex-col gap-0.5">
        <span className="flex flex-wrap items-center gap-2 font-medium">
          {title}
          <Badge variant={STATUS_LOOKS[status]}>{statusLabel}</Badge>
        </span>
        <span className="text-sm text-trovela-grey">{description}</span>
      </span>
      <ChevronRight aria-hidden="true" className="size-5 text-trovela-grey" />
    </button>
  );
}
