import { useQueryClient } from "@tanstack/react-query";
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
  mergeChatMessages,
  normalizeChatMessage,
  unsentMessage,
} from "#app/support-chat/messages";
import type { MessageAttachment } from "#sdk/gen/communications/v1/messages_pb";
import { clientKeyAttributes, hasArrived } from "../rules/outgoing-message";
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

/** Asks again under the same key when it is not known whether a message arrived: the platform keeps it once. */
async function sendSurely(message: ChatMessageToSend) {
  for (const delayMs of RETRY_DELAYS_MS) {
    try {
      return await sendChatMessage(message);
    } catch (error) {
      if (classifyClientError(error) !== "transient") throw error;
      await new Promise((resolve) => setTimeout(resolve, delayMs));
    }
  }
  return sendChatMessage(message);
}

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
  /** Messages arrive in the order in which they were written. */
  const lastDelivery = useRef<Promise<unknown>>(Promise.resolve());
  const lastFailure = useRef<{ content: string; key: string }>(undefined);
  const files = useChatAttachmentQueue({
    policy,
    prepareUpload: ({ fileName, mimeType, sizeBytes }, signal) =>
      prepareChatAttachmentUpload(
        { ...chat, fileName, mimeType, sizeBytes, attachmentType: chatAttachmentType(mimeType) },
        signal,
      ),
  });

  function deliver(content: string, attachments: MessageAttachment[], taken: readonly ChatAttachmentQueueItem[]) {
    // The same message sent again after a failure is still the same message.
    const identity = JSON.stringify([content, ...attachments.map(({ id }) => id)]);
    const key = lastFailure.current?.content === identity ? lastFailure.current.key : newMessageKey();
    const local = unsentMessage(key, content, attachments, {
      author: userName,
      authorKind: "agent",
      actorKey: chat.actorKey,
      avatarUrl: userAvatarUrl,
    });
    setOutgoing((before) => [...before, local]);

    const transmit = async () => {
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
        files.forget(taken);
        queryClient.invalidateQueries({ queryKey: chatQueryKeys.conversations });
      } catch {
        const { data } = await thread.refetch();
        if (data && hasArrived(data.messages, key)) return files.forget(taken);
        lastFailure.current = { content: identity, key };
        // What was typed meanwhile stays below.
        setText([content, readDraft(conversationId)].filter(Boolean).join("\n"));
        files.putBack(taken);
        setFailed(true);
      } finally {
        setOutgoing((before) => before.filter(({ localId }) => localId !== key));
      }
    };
    lastDelivery.current = lastDelivery.current.then(transmit);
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
