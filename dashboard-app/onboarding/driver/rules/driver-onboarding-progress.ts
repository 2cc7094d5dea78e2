import type { DriverOnboardingDraft } from "./driver-onboarding-draft";
import type { DriverOnboardingSession } from "./driver-onboarding-session";

/** The steps of an application, in their order. */
export const DRIVER_ONBOARDING_STEPS = ["identity", "training", "accountType", "compliance", "payout"] as const;

export type DriverOnboardingStep = (typeof DRIVER_ONBOARDING_STEPS)[number];

/** The step that the platform asks for; the last one when it asks for nothing more. */
export const normalizeServerStep = (step: string | null | undefined): string =>
  !step || step === "complete" ? "payout" : step;

export const stepIndex = (step: string | null | undefined): number =>
  DRIVER_ONBOARDING_STEPS.indexOf(step as DriverOnboardingStep);

/** Where somebody is: back at any earlier step, but never ahead of the platform. */
export function resolveDriverOnboardingStep(serverStep: string, chosenStep: string | null | undefined): string {
  const latest = normalizeServerStep(serverStep);
  const [latestIndex, chosenIndex] = [stepIndex(latest), stepIndex(chosenStep)];
  return latestIndex < 0 || chosenIndex < 0 || chosenIndex > latestIndex || !chosenStep ? latest : chosenStep;
}

/** What is known of a payout account, in the draft and, when it is loaded, in the payout setup. */
export function driverPayoutDraftState(draft: DriverOnboardingDraft | undefined, isSetupComplete = false) {
  const hasSavedPayout = draft?.payout?.skipForNow === false;
  const hasSyncedExternalAccount = Boolean(draft?.payoutPayload?.externalAccountId?.trim());
  const hasPersistedOrSyncedPayout = hasSavedPayout || hasSyncedExternalAccount;
  return {
    hasSavedPayout,
    hasSyncedExternalAccount,
    hasPersistedOrSyncedPayout,
    payoutSetupComplete: hasPersistedOrSyncedPayout || isSetupComplete,
  };
}

const SUBMITTED: readonly string[] = ["submitted", "under_review", "approved"];

/** How far an application has come. A finished step behind an open one does not count yet. */
export function driverOnboardingProgress(
  session: Pick<DriverOnboardingSession, "draft" | "status" | "identityMode"> | null | undefined,
) {
  const steps = DRIVER_ONBOARDING_STEPS.map((name) => ({ name, complete: isStepComplete(name, session) }));
  const open = steps.findIndex(({ complete }) => !complete);
  const firstIncompleteIndex = open < 0 ? steps.length : open;
  return {
    steps,
    completedCount: firstIncompleteIndex,
    totalCount: steps.length,
    firstIncompleteIndex,
    activeStep: steps[firstIncompleteIndex]?.name ?? null,
    complete: open < 0,
  };
}

function isStepComplete(
  step: DriverOnboardingStep,
  session: Pick<DriverOnboardingSession, "draft" | "status" | "identityMode"> | null | undefined,
): boolean {
  if (!session) return false;
  const { draft, status, identityMode } = session;
  if (SUBMITTED.includes(status)) return true;
  const { identity, profile, compliance, accountType, payout } = draft;
  switch (step) {
    case "identity": {
      const { street, postalCode, city, country } = profile?.address ?? {};
      return [identity?.fullName, identity?.dateOfBirth, street, postalCode, city, country].every(Boolean);
    }
    case "training":
      return draft.training?.completed === true;
    case "accountType":
      return accountType !== undefined;
    case "compliance": {
      if (status === "changes_requested" || draft.smartInvalidation?.pendingComplianceReconfirm) return false;
      const { driverLicense, identityDocument, tradeLicense } = compliance ?? {};
      const papers = [driverLicense?.front, driverLicense?.back];
      if (identityMode !== "check") papers.push(identityDocument?.front, identityDocument?.back);
      if (accountType === "independent") papers.push(tradeLicense?.pages[0], tradeLicense?.pages[1]);
      return papers.every((paper) => paper?.id);
    }
    case "payout":
      if (!accountType) return false;
      return accountType === "fleet"
        ? payout?.skipForNow === true
        : driverPayoutDraftState(draft).hasPersistedOrSyncedPayout;
  }
}

/** Whether the payout step belongs in front of somebody: not for drivers whom their fleet pays. */
export function driverPayoutStepAction(
  session: Pick<DriverOnboardingSession, "draft" | "status"> | null | undefined,
): "hidden" | "open_payout_setup" | "continue_onboarding" {
  if (!session || session.draft.accountType === "fleet") return "hidden";
  if (driverPayoutDraftState(session.draft).hasPersistedOrSyncedPayout) return "hidden";
  return session.status === "approved" ? "open_payout_setup" : "continue_onboarding";
}
