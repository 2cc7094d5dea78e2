/*
 * Renders the driver application around a single wizard object that is handed down to every part
 * needing it. An error takes precedence over the session, and without either a loading line is
 * shown. With a session, Application picks one of three views: the state of a fleet request, the
 * state of the review, or the open step with its pills. For an approved independent driver it also
 * polls the onboarding status and leads on when the intent changes.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { OnboardingFrame } from "#app/onboarding/header";
import { useOnboardingStatus, WorkspaceContextError } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { Spinner, useArrival } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import { DriverAccountTypeStep } from "../components/driver-account-type-step";
import { DriverApplicationCompletion } from "../components/driver-application-completion";
import { DriverComplianceStep } from "../components/driver-compliance-step";
import { DriverFleetJoinStatus } from "../components/driver-fleet-join-status";
import { DriverIdentityStep, type IdentifierDialog } from "../components/driver-identity-step";
import { DriverOnboardingStepPills } from "../components/driver-onboarding-step-pills";
import { DriverOrganizationContextCard } from "../components/driver-organization-context-card";
import { DriverPayoutTaxStep } from "../components/driver-payout-tax-step";
import { DriverTrainingStep } from "../components/driver-training-step";
import { ensureIndependentOrganizationContext } from "../data/ensure-independent-organization";
import { useDriverIdentityCheck } from "../data/use-driver-identity-check";
import { type DriverWizard, useDriverWizard } from "../data/use-driver-wizard";

/** How often somebody whose account is still being checked sees whether it is ready. */
const ACTIVATION_REFETCH_MS = 15_000;

/** Where somebody becomes a driver: five steps, then a fleet or the platform has the word. */
export function DriverOnboardingPage({ IdentifierDialog }: { IdentifierDialog: IdentifierDialog }) {
  // Called once here and passed on as a prop; a second call further down would hold its own form
  // values and its own open step.
  const wizard = useDriverWizard();
  const { t, session, error, isBusy } = wizard;
  return (
    <OnboardingFrame title={t("driver.title")} isBusy={isBusy}>
      <div className="flex flex-col gap-1">
        <h1 className="text-balance font-semibold text-2xl">{t("driver.title")}</h1>
        {session?.status === "draft" && <p className="text-trovela-grey">{t("driver.description")}</p>}
      </div>
      {error ? (
        <DraftFailure wizard={wizard} error={error} />
      ) : session ? (
        <Application wizard={wizard} IdentifierDialog={IdentifierDialog} />
      ) : (
        <Loading />
      )}
    </OnboardingFrame>
  );
}

function Loading() {
  const t = useTranslations("driverApplication");
  return (
    <p role="status" className="flex items-center gap-3 text-trovela-grey">
      <Spinner />
      {t("loading")}
    </p>
  );
}

/**
 * A missing or wrong workspace cannot be cured by loading again, so that error offers a switch,
 * while all others offer a retry.
 */
function DraftFailure({ wizard, error }: { wizard: DriverWizard; error: Error }) {
  const t = useTranslations("driverApplication");
  const [isSwitching, setSwitching] = useState(false);
  if (error instanceof WorkspaceContextError) {
    const switchWorkspace = async () => {
      setSwitching(true);
      // wizard.run catches what the work throws and shows it as a toast, so the line that ends the
      // switching state is reached after a failure too. The workspace has to be ensured before the
      // draft is fetched, since the draft is read in its context.
      await wizard.run(wizard.t("errors.organizationContextRequired"), async () => {
        await ensureIndependentOrganizationContext(wizard.form.values);
        await wizard.refetchDraft();
      });
      setSwitching(false);
    };
    return <DriverOrganizationContextCard isSwitching={isSwitching} onSwitch={switchWorkspace} />;
  }
  return <LoadFailure message={t("loadFailed")} onRetry={wizard.refetchDraft} />;
}

type ApplicationProps = { wizard: DriverWizard; IdentifierDialog: IdentifierDialog };

function Application({ wizard, IdentifierDialog }: ApplicationProps) {
  const { session } = wizard;
  // Held here rather than in a step, so the compliance and payout steps share one check and it
  // outlives a change between them.
  const check = useDriverIdentityCheck(wizard);
  // A driver approved for a fleet is left out, so neither the polling nor the leading on below
  // starts for him.
  const isApproved = session?.status === "approved" && session.draft.accountType === "independent";
  const { data: onboarding } = useOnboardingStatus({
    enabled: isApproved,
    refetchIntervalMs: ACTIVATION_REFETCH_MS,
  });
  const intent = onboarding?.startupIntent?.type;
  // As an effect event it uses the wizard of the latest render without becoming a dependency,
  // which would run the effect far more often.
  const openWhenReady = useEffectEvent(wizard.refreshStatus);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with another intent the platform has decided anew.
  useEffect(() => {
    // Runs on approval and again whenever the intent changes, including the change from undefined
    // to the first loaded value.
    if (isApproved) openWhenReady();
  }, [isApproved, intent]);

  // All three conditions are needed. A fleet driver whose status goes back to "changes_requested"
  // sees the steps again, even though the join request still exists.
  const isWithFleets =
    session?.draft.accountType === "fleet" &&
    Boolean(session.joinRequest) &&
    !["draft", "changes_requested"].includes(session.status);
  // The platform may still check the account of somebody whom it has approved, or want more of him.
  const reviewState = isApproved && intent !== "onboarding" ? "activation_verification" : session?.status;
  // An approved independent driver counts as in review while the intent is unknown or is, say,
  // "workspace". With the intent "onboarding" the state stays "approved", which matches none of
  // these, so the steps are shown and can be completed.
  const isInReview =
    reviewState === "submitted" || reviewState === "under_review" || reviewState === "activation_verification";
  // The key names the view, not the status: going from "submitted" to "under_review" keeps
  // "review", while going from one step to the next gives a new key.
  const place = useArrival(isWithFleets ? "fleets" : isInReview ? "review" : wizard.step);

  // Placed after the hooks, because React needs the same hooks to run in each render, with or
  // without a session.
  if (!session) return null;
  return (
    <>
      {!isWithFleets && !isInReview && (
        <DriverOnboardingStepPills
          activeStep={wizard.step}
          serverStep={wizard.serverStep}
          showPayout={session.draft.accountType !== "fleet"}
          onSelect={wizard.chooseStep}
        />
      )}
      <div ref={place} tabIndex={-1} className="scroll-mt-6 outline-none">
        {isWithFleets ? (
          <DriverFleetJoinStatus wizard={wizard} />
        ) : isInReview ? (
          <DriverApplicationCompletion
            reviewState={reviewState}
            isRefreshing={wizard.isRefreshingStatus}
            onRefresh={wizard.refreshStatus}
          />
        ) : (
          <Step wizard={wizard} check={check} IdentifierDialog={IdentifierDialog} />
        )}
      </div>
    </>
  );
}

/**
 * Maps the wizard's step name to its component; the check is passed only to the two steps that use
 * it.
 */
function Step({
  wizard,
  check,
  IdentifierDialog,
}: ApplicationProps & { check: ReturnType<typeof useDriverIdentityCheck> }) {
  switch (wizard.step) {
    case "training":
      return <DriverTrainingStep wizard={wizard} />;
    case "accountType":
      return <DriverAccountTypeStep wizard={wizard} />;
    case "compliance":
      return <DriverComplianceStep wizard={wizard} check={check} />;
    case "payout":
      return <DriverPayoutTaxStep wizard={wizard} check={check} />;
    // Serves "identity" and also any name not listed above, so an unexpected step still shows a
    // form.
    default:
      return <DriverIdentityStep wizard={wizard} IdentifierDialog={IdentifierDialog} />;
  }
}
