/*
 * Sends a driver's answers to fleets and tells how each one went. Every answer is a change with a
 * way to send it and a way to find out, from the application or its messages, whether it took
 * effect though no reply came. The handlers run these changes inside tell, which turns a failure
 * into a toast, and reload the affected queries once the change went through.
 */
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import {
  type DriverOnboardingDraft,
  type DriverOnboardingSubmission,
  normalizeDriverOnboardingDraft,
} from "../rules/driver-onboarding-draft";
import { fleetJoinMatchingState } from "../rules/fleet-join-matching";
import { driverOnboardingClient as client, onboardingFailureText } from "./driver-onboarding-client";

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

/** Whether the application shows what the driver has answered, though nobody has said so. */
const isShown = async (joinRequestShows: (request: { status: string; hasOffer: boolean }) => boolean) => {
  // Asks the platform anew, as a saved copy could not show what has just changed. Without a join
  // request the status is empty and there is no offer.
  const { joinRequest } = await client.getSession();
  const { status, offer } = joinRequest ?? {};
  return joinRequestShows({ status: status ?? "", hasOffer: Boolean(offer) });
};

/** What a driver answers to fleets. Nothing here fails: each failure is told, and can be tried again. */
export function useDriverFleetJoinActions({ joinRequestId, savedDraft, onReopened, ...queries }: FleetJoinActions) {
  const t = useTranslations("driverOnboarding.fleetJoin.toast");
  const tApplication = useTranslations("driverApplication");

  const confirmation = useChange({
    send: client.confirmJoinRequest,
    // A status of confirmed counts as finalized, so the driver then reads that he is confirmed and
    // not merely that his answer was recorded.
    ifUnanswered: async () =>
      (await isShown(({ status }) => status === "confirmed")) ? { finalized: true } : undefined,
  });
  const refusal = useChange({
    send: client.declineOffer,
    // A refusal has no status of its own here: it counts as done when the offer is gone and the
    // request is not confirmed. A join request that no longer exists meets this too.
    ifUnanswered: async () =>
      (await isShown(({ status, hasOffer }) => status !== "confirmed" && !hasOffer)) ? {} : undefined,
  });
  const restart = useChange({
    send: client.submitDriverOnboardingDraft,
    // Any state but closed shows that the application is running again. The session is returned
    // because a submission answers with the same shape.
    async ifUnanswered() {
      const now = await client.getSession();
      return fleetJoinMatchingState(now.joinRequest).state === "closed" ? undefined : now;
    },
  });
  const independence = useChange({
    send: client.driveIndependently,
    ifUnanswered: async () => ((await isShown(({ status }) => status === "withdrawn")) ? {} : undefined),
  });
  const message = useChange({
    send: client.sendEngagementMessage,
    ifUnanswered: {
      newIn: () => client.getEngagementMessages(),
      // The author is compared as well, so that a fleet's message with the same words is not taken
      // for the driver's own.
      isIt: ({ author, message: text }, sent) => author === "driver" && text === sent.message,
    },
  });

  // Resolves to true when all of the work went through, and to false once the failure has been
  // shown. Callers need no catch of their own.
  async function tell(work: () => Promise<void>, describe: (error: unknown) => string): Promise<boolean> {
    try {
      await work();
      return true;
    } catch (error) {
      toast.error(describe(error));
      return false;
    }
  }

  // The status is invalidated before the three reloads start. These run together, and one that
  // fails does not turn an answer that went through into an error.
  const refresh = async () => {
    await queries.invalidateOnboardingStatus();
    await Promise.allSettled([queries.refetchDraft(), queries.refetchMessages(), queries.refetchOnboardingStatus()]);
  };

  return {
    confirmJoinPending: confirmation.isPending,
    declineOfferPending: refusal.isPending,
    restartApplicationPending: restart.isPending,
    driveIndependentlyPending: independence.isPending,
    sendMessagePending: message.isPending,

    handleConfirmJoinRequest: () =>
      tell(
        async () => {
          const { finalized } = await confirmation.mutateAsync({ joinRequestId });
          toast.success(t(finalized ? "confirmed" : "confirmRecorded"));
          await refresh();
        },
        () => t("confirmError"),
      ),

    // Declining and confirming show a fixed text on failure, whereas restarting and driving
    // independently show the platform's own reason if it gave a code.
    handleDeclineOffer: () =>
      tell(
        async () => {
          await refusal.mutateAsync({ joinRequestId });
          toast.success(t("declined"));
          await refresh();
        },
        () => t("declineError"),
      ),

    async handleRestartApplication(): Promise<void> {
      // There is nothing to submit without a saved draft, so no request is made.
      if (!savedDraft) {
        toast.error(tApplication("savedDraftMissing"));
        return;
      }
      const draft = normalizeDriverOnboardingDraft(savedDraft) as DriverOnboardingSubmission;
      await tell(
        async () => {
          await restart.mutateAsync(draft);
          toast.success(t("restarted"));
          await refresh();
        },
        (error) => onboardingFailureText(error, t("restartError")),
      );
    },

    handleDriveIndependently: () =>
      tell(
        async () => {
          await independence.mutateAsync({ joinRequestId });
          await refresh();
          // Called after the refresh, when the reloads have finished, and not at all if the change
          // failed.
          onReopened();
        },
        (error) => onboardingFailureText(error, t("driveIndependentlyError")),
      ),

    /** Whether it was sent. */
    handleSendEngagementMessage: (text: string): Promise<boolean> =>
      tell(
        async () => {
          await message.mutateAsync({ joinRequestId, message: text });
          // A message changes neither the draft nor the onboarding status, so only the messages
          // are loaded again before the success is told.
          await queries.refetchMessages();
          toast.success(t("messageSent"));
        },
        () => t("messageError"),
      ),
  };
}
