/*
 * Reads, sends, deletes and acknowledges chat messages and prepares uploads, all through one
 * client made when the module loads. Reading goes forward by sequence number: each page returns a
 * cursor that the caller passes as afterSequence for the next. An upload takes several steps:
 * prepareChatAttachmentUpload gives an address, headers and an attachment, and sendChatMessage
 * accepts attachments to put into a message.
 */
import { createClient } from "@connectrpc/connect";
import { assertFileTransferReady, communicationsTransport } from "#app/runtime";
import { type ChatMessagePage, highestSequence } from "#app/support-chat/messages";
import { MessagingService } from "#sdk/gen/communications/v1/chat_services_pb";
import {
  type AttachmentType,
  type Message,
  type MessageAttachment,
  MessageKind,
} from "#sdk/gen/communications/v1/messages_pb";
import type { ReadReceipt } from "#sdk/gen/communications/v1/receipts_pb";

const PAGE_SIZE = 50;

const service = createClient(MessagingService, communicationsTransport);

export async function listChatMessages(
  conversationId: string,
  organizationId: string,
  actorKey: string,
  afterSequence = 0n,
  pageSize = PAGE_SIZE,
  signal?: AbortSignal,
): Promise<ChatMessagePage> {
  // Messages are asked for in ascending order, so the last one on the page marks how far it
  // reaches. A cursor of 0n is falsy and gives way to afterSequence. After 40n, with messages up
  // to 45n and a cursor of 0n, highestSequence gets 40n and 45n; with an empty page it gets 40n
  // twice, so there is still a position to go on from.
  const request = { conversationId, organizationId, actorKey, afterSequence, pageSize };
  const answer = await service.listMessages({ ...request, includeAttachments: true, ascending: true }, { signal });
  const { messages, hasMore, nextSequenceCursor } = answer;
  const last = messages.at(-1)?.sequence ?? afterSequence;
  return { messages, hasMore, nextSequenceCursor: highestSequence(nextSequenceCursor || afterSequence, last) };
}

/**
 * The time and a random part in base 36 make the key; slice(2) cuts off the leading "0." of the
 * random number. Make it once per message and keep it for retries, since a new call gives a new
 * key.
 */
export const newMessageKey = (): string => `msg-${Date.now()}-${Math.random().toString(36).slice(2)}`;

export type ChatMessageToSend = {
  organizationId: string;
  conversationId: string;
  actorKey: string;
  displayName: string;
  avatarUrl?: string;
  text?: string;
  contentFormat?: string;
  attachments?: readonly MessageAttachment[];
  attributes?: Record<string, string>;
  /** Names the message, so that a repeated attempt to send it does not make a second one. */
  idempotencyKey: string;
};

export async function sendChatMessage({
  organizationId,
  conversationId,
  actorKey,
  displayName,
  avatarUrl = "",
  contentFormat = "",
  attachments = [],
  attributes = {},
  idempotencyKey,
  ...message
}: ChatMessageToSend): Promise<Message | undefined> {
  // Missing text becomes an empty string, and the trimmed text serves as body and fallback alike.
  const text = message.text?.trim() ?? "";
  // One attachment is enough to make the kind ATTACHMENT, even when there is text as well.
  const answer = await service.sendMessage({
    organizationId,
    conversationId,
    idempotencyKey,
    type: attachments.length > 0 ? MessageKind.ATTACHMENT : MessageKind.TEXT,
    body: { text, contentFormat, fallbackText: text },
    actor: { displayName, avatarUrl, actorKey },
    attachments: [...attachments],
    attributes,
  });
  return answer.message;
}

type OwnMessage = { organizationId: string; conversationId: string; messageId: string; actorKey: string };

export const deleteChatMessage = async (message: OwnMessage): Promise<Message | undefined> =>
  (await service.deleteMessage(message)).message;

export type ChatUploadRequest = {
  organizationId: string;
  conversationId: string;
  actorKey: string;
  fileName: string;
  mimeType: string;
  sizeBytes: number;
  checksumSha256?: string;
  attachmentType: AttachmentType;
  attributes?: Record<string, string>;
};

export type PreparedChatUpload = {
  uploadUrl: string;
  uploadHeaders: Record<string, string>;
  attachment: MessageAttachment | undefined;
};

/** Asks where a file is to go. */
export async function prepareChatAttachmentUpload(
  { sizeBytes, ...file }: ChatUploadRequest,
  signal?: AbortSignal,
): Promise<PreparedChatUpload> {
  // This check runs first, so that if it throws, no upload is requested.
  assertFileTransferReady();
  // The request takes a bigint. BigInt throws a RangeError for a number that is not whole, such as
  // 1.5.
  const request = { ...file, sizeBytes: BigInt(sizeBytes) };
  const { uploadUrl, headers, attachment } = await service.prepareAttachmentUpload(request, { signal });
  return { uploadUrl, uploadHeaders: headers, attachment };
}

/** Tells how far somebody has read. */
export async function acknowledgeChatMessages(
  conversationId: string,
  organizationId: string,
  actorKey: string,
  lastReadSequence: bigint,
  requestId: string,
): Promise<{ acknowledgedUpTo: bigint; receipt: ReadReceipt | undefined }> {
  const request = { conversationId, organizationId, actorKey, lastReadSequence };
  const answer = await service.acknowledgeMessages({ ...request, requestId: `ack-${requestId}` });
  // The position that was sent stands in only where the answer names none; an answered 0n is kept,
  // because ?? does not treat it as missing.
  return { acknowledgedUpTo: answer.acknowledgedUpTo ?? lastReadSequence, receipt: answer.receipt };
}
