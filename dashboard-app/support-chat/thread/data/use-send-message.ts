import { onlineManager, useQueryClient } from "@tanstack/react-query";
import { useRef, useState } from "react";
import { classifyClientError } from "#app/runtime";
import { type ChatAttachmentQueueItem, useChatAttachmentQueue } from "#app/support-chat/attachments";
import {
  type ChatMessageToSend,
  chatQueryKeys,
  newMessageKey,
  prepareChatAttachmentUpload,
  sendChatMessage,
} from "#app/support-chat/client";
import {
  type ChatAttachmentPolicy,
  type ChatTimelineMessage,
  chatAttachmentType,
  clientKeyAttributes,
  hasArrived,
  mergeChatMessages,
  normalizeChatMessage,
  unsentMessage,
} from "#app/support-chat/messages";
import type { MessageAttachment } from "#sdk/gen/communications/v1/messages_pb";
import { keepDraft, readDraft } from "../state/composer-drafts";
import type { useInboxThread } from "./use-inbox-thread";

const RETRY_DELAYS_MS = [500, 2_000];

type SendOptions = {
  organizationId: string;
  conversationId: string;
  actorKey: string;
  userName: string;
  userAvatarUrl: string;
  policy: ChatAttachmentPolicy;
  thread: ReturnType<typeof useInboxThread>;
};

/** A message on its way, with all that is put back into the composer if it fails. */
type Delivery = {
  key: string;
  content: string;
  attachments: MessageAttachment[];
  taken: readonly ChatAttachmentQueueItem[];
};

const networkIsBack = () =>
  new Promise<void>((resolve) => {
    if (onlineManager.isOnline()) return resolve();
    const stop = onlineManager.subscribe(() => {
      stop();
      resolve();
    });
  });

/** Asks again under the same key when it is not known whether a message arrived: the platform keeps it once. */
async function sendSurely(message: ChatMessageToSend) {
  for (const delayMs of RETRY_DELAYS_MS) {
    await networkIsBack();
    try {
      return await sendChatMessage(message);
    } catch (error) {
      if (classifyClientError(error) !== "transient") throw error;
      await new Promise((resolve) => setTimeout(resolve, delayMs));
    }
  }
  await networkIsBack();
  return sendChatMessage(message);
}

/** The same message sent again after a failure is still the same message. */
const identityOf = ({ content, attachments }: Pick<Delivery, "content" | "attachments">) =>
  JSON.stringify([content, ...attachments.map(({ id }) => id)]);

/** What a conversation's composer holds, and the way to send it. Nothing of it is lost when that fails. */
export function useSendMessage({ policy, thread, userName, userAvatarUrl, ...chat }: SendOptions) {
  const queryClient = useQueryClient();
  const { conversationId } = chat;
  const [text, showText] = useState(() => readDraft(conversationId));
  const setText = (typed: string) => {
    keepDraft(conversationId, typed);
    showText(typed);
  };
  const [outgoing, setOutgoing] = useState<readonly ChatTimelineMessage[]>([]);
  const [hasFailed, setFailed] = useState(false);
  const isUploading = useRef(false);
  /** Messages arrive in the order in which they were written: only the first is being sent. */
  const deliveries = useRef<readonly Delivery[]>([]);
  const lastFailure = useRef<Delivery>(undefined);
  const files = useChatAttachmentQueue({
    policy,
    prepareUpload: ({ fileName, mimeType, sizeBytes }, signal) =>
      prepareChatAttachmentUpload(
        { ...chat, fileName, mimeType, sizeBytes, attachmentType: chatAttachmentType(mimeType) },
        signal,
      ),
  });

  function deliver(content: string, attachments: MessageAttachment[], taken: readonly ChatAttachmentQueueItem[]) {
    const failed = lastFailure.current;
    const isSame = failed && identityOf(failed) === identityOf({ content, attachments });
    const delivery = { key: isSame ? failed.key : newMessageKey(), content, attachments, taken };
    const local = unsentMessage(delivery.key, content, attachments, {
      author: userName,
      authorKind: "agent",
      actorKey: chat.actorKey,
      avatarUrl: userAvatarUrl,
    });
    setOutgoing((before) => [...before, local]);
    deliveries.current = [...deliveries.current, delivery];
    if (deliveries.current.length === 1) transmit(delivery);
  }

  async function transmit({ key, content, attachments, taken }: Delivery): Promise<void> {
    try {
      const sent = await sendSurely({
        ...chat,
        displayName: userName,
        avatarUrl: userAvatarUrl,
        text: content,
        attachments,
        attributes: clientKeyAttributes(key),
        idempotencyKey: key,
      });
      const shown = sent && normalizeChatMessage(sent, new Map());
      if (shown) {
        thread.update((snapshot) => ({ ...snapshot, messages: mergeChatMessages(snapshot.messages, [shown]) }));
      }
      lastFailure.current = undefined;
      queryClient.invalidateQueries({ queryKey: chatQueryKeys.conversations });
    } catch {
      const { data } = await thread.refetch();
      if (!data || !hasArrived(data.messages, key)) return putBack();
    }
    files.forget(taken);
    setOutgoing((before) => before.filter(({ localId }) => localId !== key));
    deliveries.current = deliveries.current.slice(1);
    if (deliveries.current[0]) transmit(deliveries.current[0]);
  }

  /** What was written after a message does not arrive without it. */
  function putBack(): void {
    const unsent = deliveries.current;
    deliveries.current = [];
    setOutgoing([]);
    lastFailure.current = unsent[0];
    // What was typed meanwhile stays below.
    setText([...unsent.map(({ content }) => content), readDraft(conversationId)].filter(Boolean).join("\n"));
    files.putBack(unsent.flatMap(({ taken }) => taken));
    setFailed(true);
  }

  async function send(): Promise<void> {
    const content = text.trim();
    if (isUploading.current || (!content && files.queue.length === 0)) return;
    isUploading.current = true;
    setFailed(false);
    try {
      const attachments = await files.uploadAll();
      if (!attachments) return;
      const taken = files.takeOut();
      setText("");
      deliver(content, attachments, taken);
    } finally {
      isUploading.current = false;
    }
  }

  return { text, setText, outgoing, hasFailed, files, send };
}
