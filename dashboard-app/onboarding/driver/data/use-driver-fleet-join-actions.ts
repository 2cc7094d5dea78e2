import { useState } from "react";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  type DriverOnboardingDraft,
  type DriverOnboardingSubmission,
  normalizeDriverOnboardingDraft,
} from "../rules/driver-onboarding-draft";
import { driverOnboardingClient, onboardingFailureText } from "./driver-onboarding-client";

type FleetJoinActions = {
  joinRequestId: string | undefined;
  savedDraft: DriverOnboardingDraft | undefined;
  /** The application is open again, for somebody who drives for himself. */
  onReopened: () => void;
  invalidateOnboardingStatus: () => Promise<unknown>;
  refetchDraft: () => Promise<unknown>;
  refetchMessages: () => Promise<unknown>;
  refetchOnboardingStatus: () => Promise<unknown>;
};

type Action = "confirm" | "decline" | "restart" | "driveIndependently" | "message";

/** What a driver answers to fleets. Nothing here fails: each failure is told, and can be tried again. */
export function useDriverFleetJoinActions({ joinRequestId, savedDraft, onReopened, ...queries }: FleetJoinActions) {
  const t = useTranslations("driverOnboarding.fleetJoin.toast");
  const tApplication = useTranslations("driverApplication");
  const [pending, setPending] = useState<Action | null>(null);

  async function run(action: Action, work: () => Promise<void>, describe: (error: unknown) => string) {
    if (pending) return false;
    setPending(action);
    try {
      await work();
      return true;
    } catch (error) {
      toast.error(describe(error));
      return false;
    } finally {
      setPending(null);
    }
  }

  const refresh = async () => {
    await queries.invalidateOnboardingStatus();
    await Promise.allSettled([queries.refetchDraft(), queries.refetchMessages(), queries.refetchOnboardingStatus()]);
  };

  return {
    confirmJoinPending: pending === "confirm",
    declineOfferPending: pending === "decline",
    restartApplicationPending: pending === "restart",
    driveIndependentlyPending: pending === "driveIndependently",
    sendMessagePending: pending === "message",

    handleConfirmJoinRequest: () =>
      run(
        "confirm",
        async () => {
          const { finalized } = await driverOnboardingClient.confirmJoinRequest({ joinRequestId });
          toast.success(t(finalized ? "confirmed" : "confirmRecorded"));
          await refresh();
        },
        () => t("confirmError"),
      ),

    handleDeclineOffer: () =>
      run(
        "decline",
        async () => {
          await driverOnboardingClient.declineOffer({ joinRequestId });
          toast.success(t("declined"));
          await refresh();
        },
        () => t("declineError"),
      ),

    async handleRestartApplication(): Promise<void> {
      if (!savedDraft) {
        toast.error(tApplication("savedDraftMissing"));
        return;
      }
      const draft = normalizeDriverOnboardingDraft(savedDraft) as DriverOnboardingSubmission;
      await run(
        "restart",
        async () => {
          await driverOnboardingClient.submitDriverOnboardingDraft(draft);
          toast.success(t("restarted"));
          await refresh();
        },
        (error) => onboardingFailureText(error, t("restartError")),
      );
    },

    handleDriveIndependently: () =>
      run(
        "driveIndependently",
        async () => {
          await driverOnboardingClient.driveIndependently({ joinRequestId });
          await refresh();
          onReopened();
        },
        (error) => onboardingFailureText(error, t("driveIndependentlyError")),
      ),

    /** Whether it was sent. */
    handleSendEngagementMessage: (message: string): Promise<boolean> =>
      run(
        "message",
        async () => {
          await driverOnboardingClient.sendEngagementMessage({ joinRequestId, message });
          await queries.refetchMessages();
          toast.success(t("messageSent"));
        },
        () => t("messageError"),
      ),
  };
}
