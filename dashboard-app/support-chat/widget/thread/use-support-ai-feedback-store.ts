import { useEffect, useMemo, useSyncExternalStore } from "react";
import { type AiFeedbackState, createAiFeedbackStore } from "#app/support-chat/messages";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import { supportAIFeedbackClient, useSupportChatContext } from "../session";

const EMPTY: AiFeedbackState = { status: "idle", values: {}, pending: new Set(), failed: new Set() };

/** What the user thinks of the assistant's answers in a conversation. */
export function useSupportAiFeedbackStore(conversationId: string | undefined, enabled: boolean) {
  const { clients } = useSupportChatContext();
  const store = useMemo(
    () =>
      conversationId && enabled
        ? createAiFeedbackStore({
            client: supportAIFeedbackClient(clients.messaging),
            organizationId: SUPPORT_ORGANIZATION_ID,
            conversationId,
          })
        : undefined,
    [clients, conversationId, enabled],
  );
  const snapshot = useSyncExternalStore(store?.subscribe ?? (() => () => {}), () => store?.getSnapshot() ?? EMPTY);
  useEffect(() => {
    if (!store) return;
    const controller = new AbortController();
    store.load(controller.signal);
    return () => controller.abort();
  }, [store]);
  return { snapshot, store };
}
