/*
 * Joins the stored composer of a conversation with its attachment queue and sends what both hold.
 * `send` trims the text, uploads the files and passes the result to `deliver`, which puts the
 * message at the end of the conversation's deliveries and starts the sending if nothing was
 * waiting. Text, deliveries and the failure mark live in the shared composer store under the
 * conversation's id, so they outlast the component that uses the hook.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useIsShown } from "#app/runtime";
import { type ChatAttachmentQueueItem, useChatAttachmentQueue } from "#app/support-chat/attachments";
import { newMessageKey, prepareChatAttachmentUpload } from "#app/support-chat/client";
import {
  type ChatAttachmentPolicy,
  chatAttachmentType,
  clientKeyAttributes,
  unsentMessage,
} from "#app/support-chat/messages";
import type { MessageAttachment } from "#sdk/gen/communications/v1/messages_pb";
import { changeComposer, composerOf, useComposer } from "../state/composers";
import { deliverMessages } from "./deliver-messages";

type SendOptions = {
  organizationId: string;
  conversationId: string;
  actorKey: string;
  userName: string;
  userAvatarUrl: string;
  policy: ChatAttachmentPolicy;
  /** Runs when a message could not be sent while its writer looks at something else. */
  onUnseenFailure: () => void;
};

/** The same message sent again after a failure is still the same message. */
const identityOf = (text: string, attachments: readonly MessageAttachment[] = []) =>
  JSON.stringify([text, ...attachments.map(({ id }) => id)]);

/** What a conversation's composer holds, and the way to send it. Nothing of it is lost when that fails. */
export function useSendMessage({ policy, userName, userAvatarUrl, onUnseenFailure, ...chat }: SendOptions) {
  const queryClient = useQueryClient();
  const isShown = useIsShown();
  const { conversationId } = chat;
  const { text, deliveries, hasFailed } = useComposer(conversationId);
  const files = useChatAttachmentQueue(
    {
      policy,
      prepareUpload: ({ fileName, mimeType, sizeBytes }, signal) =>
        prepareChatAttachmentUpload(
          { ...chat, fileName, mimeType, sizeBytes, attachmentType: chatAttachmentType(mimeType) },
          signal,
        ),
    },
    conversationId,
  );

  function deliver(content: string, attachments: MessageAttachment[], taken: readonly ChatAttachmentQueueItem[]) {
    // Read from the store and not from the rendered values, because the upload was awaited in
    // between and the deliveries may have changed since.
    const { deliveries: waiting, lastFailure } = composerOf(conversationId);
    const failed = lastFailure?.message;
    // A failed "hi" with attachment a1 keeps its key when "hi" and a1 are sent again. "Hi!", or
    // the same attachments in another order, counts as a new message and gets a new key.
    const isSame = failed && identityOf(failed.text, failed.attachments) === identityOf(content, attachments);
    const key = isSame ? failed.idempotencyKey : newMessageKey();
    const writer = {
      author: userName,
      authorKind: "agent",
      actorKey: chat.actorKey,
      avatarUrl: userAvatarUrl,
    } as const;
    const message = {
      ...chat,
      displayName: userName,
      avatarUrl: userAvatarUrl,
      text: content,
      attachments,
      attributes: clientKeyAttributes(key),
      idempotencyKey: key,
    };
    const shown = unsentMessage(key, content, attachments, writer);
    // One change empties the field and queues the message, so the text is never in both places.
    // The files travel along to be put back after a failure.
    changeComposer(conversationId, { text: "", deliveries: [...waiting, { message, files: taken, shown }] });
    // `waiting` is the queue from before this message. If it held something, the sending is
    // already under way, and a second run would break the order.
    if (waiting.length > 0) return;
    deliverMessages({ queryClient, conversationId, files, onFailed: () => isShown() || onUnseenFailure() });
  }

  async function send(): Promise<void> {
    const content = text.trim();
    // Asks the queue for its present state, since the rendered one may be older than an upload
    // that has just begun. Files without text are enough for a message.
    if (files.getSnapshot().uploading || (!content && files.queue.length === 0)) return;
    changeComposer(conversationId, { hasFailed: false });
    const attachments = await files.uploadAll();
    // Without a result from the upload nothing is queued, and both text and files stay in the
    // composer. The files are taken out only after the upload has succeeded.
    if (attachments) deliver(content, attachments, files.takeOut());
  }

  return {
    text,
    // The failure mark stays while the text is edited and goes once the field is empty.
    setText: (typed: string) => changeComposer(conversationId, { text: typed, hasFailed: hasFailed && typed !== "" }),
    outgoing: deliveries.map(({ shown }) => shown),
    hasFailed,
    files,
    send,
  };
}
