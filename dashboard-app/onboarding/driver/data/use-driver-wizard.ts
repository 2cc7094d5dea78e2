import { useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import {
  ONBOARDING_STATUS_QUERY_KEY,
  useDashboardLocation,
  useRefreshOnboardingStatus,
  useSession,
  WorkspaceContextError,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { registerReferral } from "#app/session";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import type {
  DriverOnboardingDraft,
  DriverOnboardingPatch,
  DriverOnboardingSubmission,
} from "../rules/driver-onboarding-draft";
import { normalizeServerStep, resolveDriverOnboardingStep } from "../rules/driver-onboarding-progress";
import type { DriverOnboardingSession } from "../rules/driver-onboarding-session";
import { driverOnboardingClient, onboardingFailureText } from "./driver-onboarding-client";
import { ensureIndependentOrganizationContext } from "./ensure-independent-organization";
import { type EditedDraft, useDriverOnboardingDraftForm } from "./use-driver-onboarding-draft-form";
import { useDriverOnboardingDraftQuery } from "./use-driver-onboarding-draft-query";
import { useDriverOnboardingStatusRefresh } from "./use-driver-onboarding-status-refresh";

/** How often somebody who waits for a fleet or for the reviewers sees what is new. */
const WAITING_REFETCH_MS = 15_000;

/** Without a workspace the platform keeps nothing of anybody: the first one is founded with the first step. */
const NEW_APPLICATION: DriverOnboardingSession = {
  draft: {},
  status: "draft",
  updatedAt: "",
  currentStep: "identity",
};

const isWithReviewers = ({ status }: DriverOnboardingSession) => ["submitted", "under_review"].includes(status);

export const isPayoutNoted = ({ draft }: DriverOnboardingSession): boolean => draft.payout?.skipForNow === false;

export type DriverWizard = ReturnType<typeof useDriverWizard>;

/** Somebody's way through the application: what is saved, what is being filled in, and the step that is open. */
export function useDriverWizard() {
  const t = useTranslations("driverOnboarding");
  const tReferral = useTranslations("referralApply");
  const tSelect = useTranslations("AccountSelect.errors");
  const { locale } = useDashboardLocation();
  const queryClient = useQueryClient();
  const auth = useSession();
  const user = auth.data?.user;
  const organizationId = auth.data?.session.activeOrganizationId ?? null;
  const hasWorkspace = organizationId !== null;
  const refreshOnboardingStatus = useRefreshOnboardingStatus();
  const invalidateOnboardingStatus = () => queryClient.invalidateQueries({ queryKey: ONBOARDING_STATUS_QUERY_KEY });

  const [isWaiting, setWaiting] = useState(false);
  const query = useDriverOnboardingDraftQuery({
    enabled: hasWorkspace,
    // The next user of this window never sees what was the last one's.
    queryKey: ["driver-onboarding-draft", user?.id ?? "anonymous"],
    ...(isWaiting && { refetchIntervalMs: WAITING_REFETCH_MS }),
  });
  const [isNew, setNew] = useState(false);
  if (auth.data && !hasWorkspace && !isNew) setNew(true);
  const session = query.data ?? (isNew ? NEW_APPLICATION : undefined);
  const isHandedIn = session !== undefined && isWithReviewers(session);
  if (isHandedIn !== isWaiting) setWaiting(isHandedIn);

  const form = useDriverOnboardingDraftForm(session);
  const serverStep = session?.currentStep || "identity";
  // What is uploaded or saved on the way moves nobody on; that is for the step's own button.
  const [chosenStep, setChosenStep] = useState<string | null>(null);
  if (session && chosenStep === null) setChosenStep(normalizeServerStep(serverStep));

  const submission = useChange({
    send: driverOnboardingClient.submitDriverOnboardingDraft,
    async ifUnanswered() {
      const now = await driverOnboardingClient.getSession();
      return isWithReviewers(now) ? now : undefined;
    },
  });

  const payoutNote = useChange({
    send: driverOnboardingClient.savePayout,
    async ifUnanswered() {
      const now = await driverOnboardingClient.getSession();
      return isPayoutNoted(now) ? now : undefined;
    },
  });

  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);

  const { isRefreshingStatus, refreshStatus, leaveFor } = useDriverOnboardingStatusRefresh({
    refreshOnboardingStatus,
    invalidateOnboardingStatus,
    // What the platform says as long as this page is the right one.
    currentIntentType: session?.draft.accountType === "fleet" ? "fleet_matching" : "pending_review",
    activeOrganizationId: organizationId,
    locale,
    // Whoever still fills in the form is not led away from it.
    enableAutoRefresh: isHandedIn,
  });

  return {
    t,
    locale,
    user,
    organizationId,
    session,
    form,
    serverStep,
    step: resolveDriverOnboardingStep(serverStep, chosenStep),
    chooseStep: setChosenStep,
    isBusy,
    // What was read stays on the page, but nobody goes on with it in another workspace.
    error: session && !(query.data && query.error instanceof WorkspaceContextError) ? null : query.error,
    isRefreshingStatus,
    leaveFor,

    /** What was entered, over what is stored by now. */
    async latestValues(): Promise<EditedDraft> {
      const { data: now } = hasWorkspace ? await query.refetch() : { data: undefined };
      return now ? form.over(now.draft) : form.values;
    },
    async persistDraft(patch: DriverOnboardingPatch): Promise<DriverOnboardingSession> {
      if (!hasWorkspace) {
        await ensureIndependentOrganizationContext({ ...form.values, ...(patch as EditedDraft) });
        registerReferral({ failureMessage: tReferral("failed") });
      }
      return query.update(patch);
    },
    /** Hands the application in, or shows it to fleets. */
    submitDraft: (draft: DriverOnboardingDraft) => submission.mutateAsync(draft as DriverOnboardingSubmission),
    /** The application has to know that its driver has a bank account now. */
    notePayout: payoutNote.mutateAsync,
    refetchDraft: query.refetch,
    invalidateOnboardingStatus,
    refetchOnboardingStatus: refreshOnboardingStatus,

    /** Moves on to where the platform is after a save. */
    syncUpdatedDraftStep: (saved: DriverOnboardingSession) =>
      setChosenStep(normalizeServerStep(saved.currentStep || "identity")),

    /** Reads how the application stands, and leads on when it is decided. */
    async refreshStatus(): Promise<void> {
      await query.refetch();
      await refreshStatus().catch((error: unknown) =>
        toast.error(onboardingFailureText(error, tSelect("switchFailed"))),
      );
    },

    /** Does one thing at a time. A failure is told, and nothing that was entered is lost. */
    async run(failureText: string, work: () => Promise<void>): Promise<void> {
      if (isRunning.current) return;
      isRunning.current = true;
      setBusy(true);
      try {
        await work();
      } catch (error) {
        toast.error(onboardingFailureText(error, failureText));
      } finally {
        isRunning.current = false;
        setBusy(false);
      }
    },
  };
}
