import { onlineManager, type QueryClient } from "@tanstack/react-query";
import { classifyClientError } from "#app/runtime";
import { noteKeptChanges } from "#app/runtime/records";
import type { useChatAttachmentQueue } from "#app/support-chat/attachments";
import { sendChatMessage } from "#app/support-chat/client";
import { reloadWorkspaceChat } from "#app/support-chat/inbox";
import {
  type ChatTimelineMessage,
  hasArrived,
  mergeChatMessages,
  normalizeChatMessage,
} from "#app/support-chat/messages";
import { changeComposer, composerOf, type Delivery } from "../state/composers";
import { inboxThreadQuery } from "./inbox-thread-query";

const RETRY_DELAYS_MS = [500, 2_000];

const networkIsBack = () =>
  new Promise<void>((resolve) => {
    if (onlineManager.isOnline()) return resolve();
    const stop = onlineManager.subscribe(() => {
      stop();
      resolve();
    });
  });

/** Asks again under the same key when it is not known whether a message arrived: the platform keeps it once. */
async function sendSurely({ message }: Delivery, isWanted: () => boolean): Promise<ChatTimelineMessage[]> {
  const keptAs = `chat-message/${message.idempotencyKey}`;
  try {
    for (const delayMs of [...RETRY_DELAYS_MS, undefined]) {
      if (!onlineManager.isOnline()) noteKeptChanges(keptAs, true);
      await networkIsBack();
      if (!isWanted()) break;
      try {
        const sent = await sendChatMessage(message);
        const shown = sent && normalizeChatMessage(sent, new Map());
        return shown ? [shown] : [];
      } catch (error) {
        if (delayMs === undefined || classifyClientError(error) !== "transient") throw error;
        await new Promise((resolve) => setTimeout(resolve, delayMs));
      }
    }
    return [];
  } finally {
    noteKeptChanges(keptAs, false);
  }
}

type DeliveryOptions = {
  queryClient: QueryClient;
  conversationId: string;
  files: Pick<ReturnType<typeof useChatAttachmentQueue>, "putBack" | "forget">;
  /** Hears that what was written stands in the composer again. */
  onFailed: () => void;
};

/** Sends what waits in a conversation, one message after the other, whatever its writer looks at meanwhile. */
export async function deliverMessages(options: DeliveryOptions): Promise<void> {
  const { queryClient, conversationId, files, onFailed } = options;
  const [delivery] = composerOf(conversationId).deliveries;
  if (!delivery) return;
  const { message } = delivery;
  const thread = inboxThreadQuery(message);
  // The end of the session forgets what waits.
  const isWanted = () => composerOf(conversationId).deliveries[0] === delivery;

  const arrived = await sendSurely(delivery, isWanted).catch(async () => {
    if (!isWanted()) return undefined;
    // What is being read may be older than the message.
    await queryClient.cancelQueries({ queryKey: thread.queryKey });
    const now = await queryClient.fetchQuery({ ...thread, staleTime: 0 }).catch(() => undefined);
    return now && hasArrived(now.messages, message.idempotencyKey) ? now.messages : undefined;
  });
  if (!isWanted()) return;
  const { deliveries, text } = composerOf(conversationId);
  if (!arrived) {
    // What was written after a message does not arrive without it, and what was typed meanwhile stays below.
    const written = [...deliveries.map((unsent) => unsent.message.text), text].filter(Boolean).join("\n");
    changeComposer(conversationId, { text: written, deliveries: [], hasFailed: true, lastFailure: delivery });
    files.putBack(deliveries.flatMap((unsent) => unsent.files));
    return onFailed();
  }
  queryClient.setQueryData(
    thread.queryKey,
    (snapshot) => snapshot && { ...snapshot, messages: mergeChatMessages(snapshot.messages, arrived) },
  );
  reloadWorkspaceChat(queryClient, conversationId);
  files.forget(delivery.files);
  changeComposer(conversationId, { deliveries: deliveries.slice(1), lastFailure: undefined });
  return deliverMessages(options);
}
