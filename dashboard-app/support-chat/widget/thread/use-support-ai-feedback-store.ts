/*
 * Gives a component the feedback on the assistant's answers in one conversation, as a snapshot to
 * render and a store to submit to. The store is made once there is a conversation and the caller
 * enables it, and is loaded right after. What it submits goes through a change that can look up on
 * the server whether the feedback has arrived.
 */
import { useEffect, useMemo, useSyncExternalStore } from "react";
import { shows, useChange } from "#app/runtime/changes";
import { type AiFeedbackState, createAiFeedbackStore, type FeedbackClient } from "#app/support-chat/messages";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { supportAIFeedbackClient, useSupportChatContext } from "../session";

/**
 * One constant object, since useSyncExternalStore compares snapshots by identity; a new object on
 * each call would make it render without end.
 */
const EMPTY: AiFeedbackState = { status: "idle", values: {}, pending: new Set(), failed: new Set() };

type Submission = Parameters<FeedbackClient["submitSupportAIFeedback"]>[0];
type Submitted = Awaited<ReturnType<FeedbackClient["submitSupportAIFeedback"]>>;

/** What the user thinks of the assistant's answers in a conversation. */
export function useSupportAiFeedbackStore(conversationId: string | undefined, enabled: boolean) {
  const { clients } = useSupportChatContext();
  const { mutateAsync: submitSupportAIFeedback } = useChange<Submission, Submitted>({
    send: (given) => supportAIFeedbackClient(clients.messaging).submitSupportAIFeedback(given),
    // Looks up the stored feedback for the same message. If there is some, it has to show what was
    // given. If there is none, that counts as done just when neither a rating nor a confirmation
    // was given; a new rating that is not found gives undefined.
    async ifUnanswered({ organizationId, ...given }) {
      const request = { organizationId, conversationId: given.conversationId };
      const { feedback: stored } = await supportAIFeedbackClient(clients.messaging).listSupportAIFeedback(request);
      const feedback = stored.find(({ messageId }) => messageId === given.messageId);
      // What was taken back is not there any more.
      const isTakenBack = !given.rating && !given.resolvedConfirmed;
      return (feedback ? shows(feedback, given) : isTakenBack) ? { feedback } : undefined;
    },
  });
  // Another conversation gets a store of its own, so ratings are not mixed. The client is copied
  // with its submit method replaced by the change above.
  const store = useMemo(
    () =>
      conversationId && enabled
        ? createAiFeedbackStore({
            client: { ...supportAIFeedbackClient(clients.messaging), submitSupportAIFeedback },
            organizationId: SUPPORT_ORGANIZATION_ID,
            conversationId,
          })
        : undefined,
    [clients, conversationId, enabled, submitSupportAIFeedback],
  );
  const snapshot = useSyncExternalStore(store?.subscribe ?? (() => () => {}), () => store?.getSnapshot() ?? EMPTY);
  useEffect(() => {
    if (!store) return;
    const controller = new AbortController();
    // The signal is aborted when the store is replaced or the component goes, so a late load can
    // be given up.
    store.load(controller.signal);
    return () => controller.abort();
  }, [store]);
  return { snapshot, store };
}
