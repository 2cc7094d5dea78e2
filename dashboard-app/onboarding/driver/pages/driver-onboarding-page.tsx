import { useEffect, useEffectEvent, useState } from "react";
import { OnboardingFrame } from "#app/onboarding/header";
import { useDashboardRouter, WorkspaceContextError } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { workspaceEntryPath } from "#app/session";
import { useTranslations } from "#ui/environment";
import { Button, Spinner } from "#ui/foundation";
import { DriverAccountTypeStep } from "../components/driver-account-type-step";
import { DriverApplicationCompletion } from "../components/driver-application-completion";
import { DriverComplianceStep } from "../components/driver-compliance-step";
import { DriverFleetJoinStatus } from "../components/driver-fleet-join-status";
import { DriverIdentityStep } from "../components/driver-identity-step";
import { DriverOnboardingStepPills } from "../components/driver-onboarding-step-pills";
import { DriverOrganizationContextCard } from "../components/driver-organization-context-card";
import { DriverPayoutTaxStep } from "../components/driver-payout-tax-step";
import { DriverTrainingStep } from "../components/driver-training-step";
import { ensureIndependentOrganizationContext } from "../data/ensure-independent-organization";
import { useDriverIdentityCheck } from "../data/use-driver-identity-check";
import { type DriverWizard, useDriverWizard } from "../data/use-driver-wizard";

let isActivationCounted = false;

/** Counts once that somebody may drive now. */
function countActivation(): void {
  if (isActivationCounted) return;
  isActivationCounted = true;
  trackEvent("driver_activation_ready", { account_type: "driver" });
}

/** Where somebody becomes a driver: five steps, then a fleet or the platform has the word. */
export function DriverOnboardingPage() {
  const wizard = useDriverWizard();
  const { t, session, error, isBusy } = wizard;
  return (
    <OnboardingFrame title={t("driver.title")} isBusy={isBusy}>
      <div className="flex flex-col gap-1">
        <h1 className="text-balance font-semibold text-2xl">{t("driver.title")}</h1>
        {session?.status === "draft" && <p className="text-trovela-grey">{t("driver.description")}</p>}
      </div>
      {session ? <Application wizard={wizard} /> : error ? <LoadFailure wizard={wizard} error={error} /> : <Loading />}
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

function LoadFailure({ wizard, error }: { wizard: DriverWizard; error: Error }) {
  const t = useTranslations("driverApplication");
  const [isSwitching, setSwitching] = useState(false);
  if (error instanceof WorkspaceContextError) {
    const switchWorkspace = async () => {
      setSwitching(true);
      await wizard.run(wizard.t("errors.organizationContextRequired"), async () => {
        await ensureIndependentOrganizationContext(wizard.form.values);
        await wizard.refetchDraft();
      });
      setSwitching(false);
    };
    return <DriverOrganizationContextCard isSwitching={isSwitching} onSwitch={switchWorkspace} />;
  }
  return (
    <section className="flex flex-col items-start gap-4 rounded-2xl bg-white p-6 shadow-xs">
      <p role="alert" className="font-semibold">
        {t("loadFailed")}
      </p>
      <Button size="sm" variant="outline" onClick={() => wizard.refetchDraft()}>
        {t("retry")}
      </Button>
    </section>
  );
}

function Application({ wizard }: { wizard: DriverWizard }) {
  const { session, locale } = wizard;
  const router = useDashboardRouter();
  const check = useDriverIdentityCheck(wizard);
  const isApproved = session?.status === "approved" && session.draft.accountType === "independent";
  /** The platform may still check the account of somebody whom it has approved. */
  const openWhenReady = useEffectEvent(async () => {
    const intent = (await wizard.refetchOnboardingStatus())?.startupIntent;
    if (intent?.type === "workspace" && intent.workspaceType === "driver:independent") {
      countActivation();
      await router.replace(workspaceEntryPath(locale, "driver"));
    }
  });
  useEffect(() => {
    if (isApproved) openWhenReady();
  }, [isApproved]);

  if (!session) return null;
  const { status, draft } = session;
  const isHandedIn = status === "submitted" || status === "under_review";
  if (draft.accountType === "fleet" && session.joinRequest && status !== "draft") {
    return <DriverFleetJoinStatus wizard={wizard} />;
  }
  if (isHandedIn) {
    return (
      <DriverApplicationCompletion
        reviewState={status}
        isRefreshing={wizard.isRefreshingStatus}
        onRefresh={wizard.refreshStatus}
      />
    );
  }
  return (
    <>
      <DriverOnboardingStepPills
        activeStep={wizard.step}
        serverStep={wizard.serverStep}
        showPayout={draft.accountType !== "fleet"}
        onSelect={wizard.chooseStep}
      />
      <Step wizard={wizard} check={check} />
    </>
  );
}

function Step({ wizard, check }: { wizard: DriverWizard; check: ReturnType<typeof useDriverIdentityCheck> }) {
  switch (wizard.step) {
    case "training":
      return <DriverTrainingStep wizard={wizard} />;
    case "accountType":
      return <DriverAccountTypeStep wizard={wizard} />;
    case "compliance":
      return <DriverComplianceStep wizard={wizard} check={check} />;
    case "payout":
      return <DriverPayoutTaxStep wizard={wizard} check={check} />;
    default:
      return <DriverIdentityStep wizard={wizard} />;
  }
}
