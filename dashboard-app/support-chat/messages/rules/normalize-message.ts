/*
 * Turns a message of the platform into the flat entry that the chats show, with its attachments,
 * and returns undefined when there is nothing to see. Fields common to all entries are built
 * first; a redacted message then ends early with its content left out, and any other gets its
 * text, attachments and attributes. Role and attributes together decide whose message it appears
 * to be.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { platformDate } from "#app/runtime";
import { AttachmentType, type Message, type MessageAttachment } from "#sdk/gen/communications/v1/messages_pb";
import { ParticipantRole } from "#sdk/gen/communications/v1/participants_pb";
import {
  type ChatParticipantNames,
  type ChatTimelineAttachment,
  type ChatTimelineMessage,
  readOrderContext,
} from "./timeline-message";

/**
 * Partial on purpose: types not listed here become "file".
 */
const ATTACHMENT_KINDS: Partial<Record<AttachmentType, ChatTimelineAttachment["kind"]>> = {
  [AttachmentType.IMAGE]: "image",
  [AttachmentType.AUDIO]: "audio",
  [AttachmentType.VIDEO]: "video",
  [AttachmentType.ARCHIVE]: "archive",
};

/**
 * Empty strings are replaced as well as missing values. The position counts from 0 in the id but
 * from 1 in the name, so the first nameless file of m1 is "m1-attachment-0" and "Attachment 1".
 */
export function normalizeChatAttachment(
  attachment: MessageAttachment,
  position: number,
  messageKey: string,
): ChatTimelineAttachment {
  return {
    id: attachment.id || `${messageKey}-attachment-${position}`,
    fileName: attachment.fileName || `Attachment ${position + 1}`,
    mimeType: attachment.mimeType || "application/octet-stream",
    previewUrl: attachment.previewUrl,
    sizeBytes: Number(attachment.sizeBytes),
    bucketKey: attachment.bucketKey,
    checksum: attachment.checksum,
    quarantined: attachment.quarantined,
    attributes: attachment.attributes,
    moderationState: attachment.moderationState,
    moderationReason: attachment.moderationReason,
    rawType: attachment.type,
    kind: ATTACHMENT_KINDS[attachment.type] ?? "file",
  };
}

/** A message of the platform as chats show it; nothing when there is nothing to show. */
export function normalizeChatMessage(
  message: Message,
  names: ChatParticipantNames,
  now: Date = platformDate(),
): ChatTimelineMessage | undefined {
  const { id, conversationId, sequence, version, body, actor, attributes, redacted } = message;
  const text = body?.text.trim() ?? "";
  const isSystem = actor?.isSystem ?? false;
  const messageKey = id || conversationId || "message";
  const attachments = message.attachments.map((entry, position) =>
    normalizeChatAttachment(entry, position, messageKey),
  );
  // System lines and redacted messages stay even when empty, since that they exist is itself worth
  // showing.
  if (!text && attachments.length === 0 && !isSystem && !redacted) return undefined;

  const actorKey = actor?.actorKey.trim() ?? "";
  const participantId = actor?.participantId.trim() ?? "";
  const role = actor?.role ?? ParticipantRole.UNSPECIFIED;
  const isCustomer = role === ParticipantRole.CUSTOMER;
  // A name sent with the message wins over the known names, and those over the bare keys. The keys
  // were trimmed before, so a blank one falls through. Without an id, message 7 of c1 becomes
  // "c1-7".
  const shared = {
    id: id || `${conversationId}-${sequence}`,
    sequence,
    version,
    author:
      actor?.displayName.trim() ||
      names.get(actorKey) ||
      names.get(participantId) ||
      actorKey ||
      participantId ||
      "System",
    ...(role !== ParticipantRole.UNSPECIFIED && { authorRole: role }),
    actorKey,
    avatarUrl: actor?.avatarUrl.trim() ?? "",
    createdAt: message.createdAt ? timestampDate(message.createdAt) : now,
  };
  // Returns before the attributes are read, so neither they nor the order context get into a
  // deleted entry. It is never a system line or a bot's message, whatever it was before.
  if (redacted) {
    return {
      ...shared,
      kind: "text",
      text: "",
      contentFormat: "",
      attachments: [],
      authorKind: isCustomer ? "visitor" : "agent",
      isSystem: false,
      deleted: true,
    };
  }
  const orderContext = readOrderContext(attributes);
  const isGenerated = attributes["ai.generated"] === "true";
  // The customer's role is tested before the AI attributes, so a customer cannot appear as the bot
  // by setting them. A system line keeps the kind "system" even with attachments.
  return {
    ...shared,
    kind: isSystem ? "system" : attachments.length > 0 ? "attachment" : "text",
    text,
    contentFormat: body?.contentFormat.trim() ?? "",
    attachments,
    authorKind: isCustomer ? "visitor" : isGenerated ? "bot" : "agent",
    ...(!isCustomer && attributes["ai.handoff"] === "true" && { isAiHandoff: true }),
    ...(orderContext && { orderContext }),
    ...(Object.keys(attributes).length > 0 && { attributes: { ...attributes } }),
    isSystem,
  };
}
