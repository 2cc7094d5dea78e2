/*
 * Answers the chat calls for listing, sending, deleting and acknowledging messages and for
 * preparing uploads. The caller is worked out first, then the conversation, and calls made on
 * somebody's behalf also settle which participant that is, before anything changes. A file is
 * prepared here, uploaded to the returned address and named by its bucket key in sendMessage,
 * which puts it in quarantine. A timer later releases it, and from then on describe can give
 * readers an address.
 */
import { randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import { SUPPORT_ORGANIZATION_ID } from "#sdk/addresses";
import {
  CHAT_ATTACHMENT_MODERATED,
  CHAT_MESSAGE_REDACTED,
  CHAT_PARTICIPANT_READ_WATERMARK_UPDATED,
} from "#sdk/gateway";
import type { MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import { type Conversation, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { type Message, MessageReleaseStatus, MessageSchema } from "#sdk/gen/communications/v1/messages_pb";
import {
  ChatAttachmentModeratedSchema,
  ChatMessageRedactedSchema,
  ChatParticipantReadWatermarkUpdatedSchema,
} from "#sdk/gen/events/communications/v1/chat_events_pb";
import type { Backend } from "../backend";
import { forbidden, invalid, notFound, refusal } from "../rpc/refusal";
import { answerVisitor, setSupportState } from "../support/support-desk";
import { cannedReplyMethods } from "./canned-replies";
import { publishToConversation, publishToInboxes } from "./chat-events";
import { actingParticipant, chatCallerIn, findConversation } from "./chat-people";
import { CHAT_POLICY } from "./chat-policy";
import { postMessage } from "./post-message";

/**
 * An age of exactly 24 hours (86,400,000 ms) still passes, as deleteMessage refuses only a greater
 * one.
 */
const DELETE_WINDOW_MS = 24 * 3_600_000;
/** How long files are checked before others can open them. */
const SCAN_MS = 2_000;
const MAX_TEXT = 8_000;

/** The messages of a conversation, and its files. */
export function messagingMethods(backend: Backend): Partial<ServiceImpl<typeof MessagingService>> {
  const { store, clock, storage } = backend;
  const now = () => timestampFromDate(clock.now());

  /** Addresses of files hold for minutes, so every answer names new ones. */
  function describe(message: Message): Message {
    // Works on a copy, so the short-lived addresses never end up in the stored message. Files that
    // are not released, or for which storage gives no address, get an empty one.
    const view = clone(MessageSchema, message);
    for (const attachment of view.attachments) {
      const isReleased = attachment.moderationState === MessageReleaseStatus.RELEASED;
      attachment.previewUrl = (isReleased && storage.download(attachment.bucketKey)?.url) || "";
    }
    return view;
  }

  function release(conversation: Conversation, message: Message): void {
    // The version rises once per release, however many files the message has, while each file gets
    // an event of its own.
    message.version += 1n;
    for (const attachment of message.attachments) {
      attachment.quarantined = false;
      attachment.moderationState = MessageReleaseStatus.RELEASED;
      publishToConversation(backend, conversation, "event", CHAT_ATTACHMENT_MODERATED, [
        ChatAttachmentModeratedSchema,
        {
          organizationId: conversation.organizationId,
          conversationId: conversation.id,
          messageId: message.id,
          attachmentId: attachment.id,
          moderationState: attachment.moderationState,
          occurredAt: now(),
        },
      ]);
    }
  }

  return {
    ...cannedReplyMethods(backend),

    listMessages: ({ organizationId, conversationId, pageSize, afterSequence, ascending }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const { id } = findConversation(backend, caller, conversationId);
      const messages = store.messages.list(id).filter(({ sequence }) => sequence > afterSequence);
      messages.sort((one, other) => Number(ascending ? one.sequence - other.sequence : other.sequence - one.sequence));
      // A page size of 0 means 50, and 200 is the ceiling. With sequences 1 to 120, afterSequence
      // 50 and ascending order, 70 messages remain, the page holds 51 to 100, the cursor is 100
      // and hasMore is true. An empty page hands the given cursor back.
      const page = messages.slice(0, Math.min(pageSize || 50, 200));
      return {
        messages: page.map(describe),
        nextSequenceCursor: page.at(-1)?.sequence ?? afterSequence,
        hasMore: page.length < messages.length,
      };
    },

    sendMessage: ({ organizationId, conversationId, body, actor, attachments, type, attributes }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = findConversation(backend, caller, conversationId);
      const sender = actingParticipant(conversation, caller, actor?.actorKey ?? "");
      // The trimmed text serves the checks and the support answer; the body is stored as it was
      // sent, outer spaces included.
      const text = body?.text.trim() ?? "";
      if (!text && attachments.length === 0) throw invalid("a message needs a text or a file");
      if (text.length > MAX_TEXT) throw invalid("the message is too long");
      if (attachments.length > CHAT_POLICY.maxAttachmentsPerMessage) throw invalid("too many files");
      // RESOLVED is not in this list, so this check lets messages into a conversation that was
      // merely ended.
      if ([ConversationStatus.LOCKED, ConversationStatus.ARCHIVED].includes(conversation.state)) {
        throw refusal(Code.FailedPrecondition, "CONVERSATION_CLOSED", "nobody writes here any more");
      }
      // The last check before anything is written: one file that was prepared but never uploaded
      // stops the whole message.
      for (const { bucketKey } of attachments) if (!storage.read(bucketKey)) throw invalid("a file has not arrived");
      // Identity comes from the participant and the caller, and only the avatar from the request.
      // Quarantine, state and preview address come after the spread, so values the client sent for
      // them are overwritten.
      const message = create(MessageSchema, {
        id: randomUUID(),
        type,
        body,
        attributes,
        actor: {
          participantId: sender.id,
          role: sender.role,
          // Whoever answers for a desk says who he is.
          displayName: caller.name,
          avatarUrl: actor?.avatarUrl,
          actorKey: sender.actorKey,
        },
        attachments: attachments.map((attachment) => ({
          ...attachment,
          previewUrl: "",
          quarantined: true,
          moderationState: MessageReleaseStatus.PENDING,
        })),
      });
      const isForSupport = conversation.organizationId === SUPPORT_ORGANIZATION_ID;
      if (isForSupport) setSupportState(backend, conversation, ConversationStatus.ACTIVE);
      postMessage(backend, conversation, sender, message);
      // The wait uses the system timer, not the backend's clock, and unref keeps a pending release
      // from holding the process open.
      if (attachments.length > 0) setTimeout(() => release(conversation, message), SCAN_MS).unref();
      if (isForSupport) answerVisitor(backend, conversation, text);
      return { message: describe(message) };
    },

    deleteMessage: ({ organizationId, conversationId, messageId, actorKey }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = findConversation(backend, caller, conversationId);
      const message = store.messages.get(messageId);
      // A message of another conversation is answered like a missing one, so access to one chat
      // does not open the messages of another.
      if (!message || message.conversationId !== conversationId) throw notFound("message");
      const own = actingParticipant(conversation, caller, actorKey);
      if (message.actor?.actorKey !== own.actorKey) throw forbidden("that is somebody else's message");
      const isEvidence = store.orderIssues
        .list(conversation.orderId)
        .some(({ linkedConversationId }) => linkedConversationId === conversationId);
      if (isEvidence) throw refusal(Code.FailedPrecondition, "CHAT_EVIDENCE_HOLD", "an issue refers to this chat");
      // A message without a time counts as written in 1970 and is therefore too old to delete.
      const writtenAt = message.createdAt ? timestampMs(message.createdAt) : 0;
      if (clock.now().getTime() - writtenAt > DELETE_WINDOW_MS) {
        throw refusal(Code.FailedPrecondition, "CHAT_MESSAGE_DELETE_WINDOW_EXPIRED", "the message is older than a day");
      }
      // The message stays in the store without its content, so its sequence stays taken and the
      // raised version shows that it changed.
      message.redacted = true;
      message.version += 1n;
      message.body = undefined;
      message.attachments = [];
      if (message.sequence === conversation.lastMessageSequence) {
        conversation.lastMessagePreview = "";
        conversation.lastMessageRedacted = true;
      }
      publishToConversation(backend, conversation, "event", CHAT_MESSAGE_REDACTED, [
        ChatMessageRedactedSchema,
        {
          organizationId,
          conversationId,
          messageId,
          sequence: message.sequence,
          version: message.version,
          occurredAt: now(),
        },
      ]);
      publishToInboxes(backend, conversation);
      return { message };
    },

    acknowledgeMessages: ({ organizationId, conversationId, actorKey, lastReadSequence }, context) => {
      const caller = chatCallerIn(context, organizationId);
      const conversation = findConversation(backend, caller, conversationId);
      const own = actingParticipant(conversation, caller, actorKey);
      // Repeating an acknowledgement when nothing is unread changes and publishes nothing, but
      // still gets a receipt.
      if (lastReadSequence > own.lastReadSequence || own.unreadCount > 0) {
        // The mark only moves forward. With the last message at 12 and the mark at 7,
        // acknowledging 10 leaves 2 unread; acknowledging 5 afterwards keeps the mark at 10.
        if (lastReadSequence > own.lastReadSequence) own.lastReadSequence = lastReadSequence;
        own.unreadCount = Number(conversation.lastMessageSequence - own.lastReadSequence);
        for (const notice of store.notifications.list(caller.userId)) {
          // Notices are settled only when the whole chat is read; a partial read leaves them as
          // they are.
          if (notice.data.conversationId !== conversationId || !notice.unread || own.unreadCount > 0) continue;
          notice.unread = false;
          notice.readAt = now();
        }
        publishToConversation(backend, conversation, "event", CHAT_PARTICIPANT_READ_WATERMARK_UPDATED, [
          ChatParticipantReadWatermarkUpdatedSchema,
          {
            organizationId,
            conversationId,
            actorKey: own.actorKey,
            lastReadSequence: own.lastReadSequence,
            occurredAt: now(),
          },
        ]);
        publishToInboxes(backend, conversation);
      }
      const receipt = {
        conversationId,
        actorKey: own.actorKey,
        lastReadSequence: own.lastReadSequence,
        readAt: now(),
      };
      return { acknowledgedUpTo: own.lastReadSequence, receipt };
    },

    prepareAttachmentUpload: (request, context) => {
      const { organizationId, conversationId, actorKey, fileName, mimeType, sizeBytes, checksumSha256 } = request;
      const caller = chatCallerIn(context, organizationId);
      // A first question to support has no conversation yet.
      const isNew = organizationId === SUPPORT_ORGANIZATION_ID && conversationId === "";
      // Without a conversation there is no participant to check, so this step is left out for a
      // new support question.
      if (!isNew) actingParticipant(findConversation(backend, caller, conversationId), caller, actorKey);
      if (!CHAT_POLICY.allowedMimeTypes.includes(mimeType)) throw invalid("files of this type are not taken");
      if (sizeBytes <= 0n || sizeBytes > CHAT_POLICY.maxSizeBytes)
        throw invalid("the file has a size that is not taken");
      const file = { fileName, contentType: mimeType, sizeBytes, checksumSha256 };
      const { uploadId, uploadUrl, headers } = storage.prepareUpload(file);
      // No conversation can hold the file's details yet, so they are kept under the upload id.
      if (isNew) store.values.set(`support-file/${uploadId}`, { fileName, mimeType, type: request.attachmentType });
      // The upload id doubles as attachment id and bucket key, and sendMessage looks the file up
      // by that key. Nothing is added to the conversation here.
      return {
        uploadUrl,
        headers,
        attachment: {
          id: uploadId,
          fileName,
          mimeType,
          sizeBytes,
          bucketKey: uploadId,
          checksum: checksumSha256,
          type: request.attachmentType,
          attributes: request.attributes,
          quarantined: true,
          moderationState: MessageReleaseStatus.PENDING,
        },
      };
    },
  };
}
