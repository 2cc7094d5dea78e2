/*
 * Reads the chat events of the gateway into typed messages. An event is first split into its
 * envelope and type, then the envelope's data is turned into JSON and decoded by a schema of the
 * generated code. One entry point picks the schema by the event's type, the other reads a created
 * message. Neither fails on data that it cannot read: the caller then gets the event, envelope and
 * type without a decoded member.
 */
import type { DescMessage, MessageShape } from "@bufbuild/protobuf";
import { fromJsonString } from "@bufbuild/protobuf";
import { isRecord } from "#app/runtime";
import {
  CHAT_ATTACHMENT_MODERATED,
  CHAT_CONVERSATION_ASSIGNMENT_CHANGED,
  CHAT_CONVERSATION_MEMBERSHIP_CHANGED,
  CHAT_CONVERSATION_STATE_CHANGED,
  CHAT_MESSAGE_REDACTED,
  CHAT_PARTICIPANT_READ_WATERMARK_UPDATED,
  type GatewayEvent,
} from "#sdk/gateway";
import {
  type ChatAttachmentModerated,
  ChatAttachmentModeratedSchema,
  type ChatConversationAssignmentChanged,
  ChatConversationAssignmentChangedSchema,
  type ChatConversationMembershipChanged,
  ChatConversationMembershipChangedSchema,
  type ChatConversationStateChanged,
  ChatConversationStateChangedSchema,
  type ChatMessageCreated,
  ChatMessageCreatedSchema,
  type ChatMessageRedacted,
  ChatMessageRedactedSchema,
  type ChatParticipantReadWatermarkUpdated,
  ChatParticipantReadWatermarkUpdatedSchema,
} from "#sdk/gen/events/communications/v1/chat_events_pb";

type ChatEventParts = { event: GatewayEvent; envelope: Record<string, unknown>; type: string };

export type ParsedChatMessageEvent = ChatEventParts & { messageCreated?: ChatMessageCreated };

/**
 * At most one of the optional members is set, as an event has one type.
 */
export type ParsedChatConversationEvent = ChatEventParts & {
  stateChanged?: ChatConversationStateChanged;
  assignmentChanged?: ChatConversationAssignmentChanged;
  membershipChanged?: ChatConversationMembershipChanged;
  attachmentModerated?: ChatAttachmentModerated;
  messageRedacted?: ChatMessageRedacted;
  participantReadWatermarkUpdated?: ChatParticipantReadWatermarkUpdated;
};

/**
 * Each tool is optional because runtimes differ in what they have; handing them in lets a caller
 * choose the path taken.
 */
type Base64Tools = {
  Uint8Array?: { fromBase64?: (text: string) => Uint8Array };
  Buffer?: { from(text: string, encoding: "base64"): Uint8Array };
  atob?: (text: string) => string;
};

export function decodeBase64(text: string, tools: Base64Tools = globalThis as unknown as Base64Tools): Uint8Array {
  if (tools.Uint8Array?.fromBase64) return tools.Uint8Array.fromBase64(text);
  // Copies the Buffer into a plain Uint8Array, so that each path gives the same kind of array.
  if (tools.Buffer) return Uint8Array.from(tools.Buffer.from(text, "base64"));
  // atob gives a string with one letter for each byte, so the letter codes are the bytes.
  if (tools.atob) return Uint8Array.from(tools.atob(text), (letter) => letter.charCodeAt(0));
  throw new Error("No base64 decoder available in this runtime");
}

function partsOf(event: GatewayEvent): ChatEventParts {
  // A payload that is not an object counts as an empty envelope, and a type that is not a string
  // as "", so later steps need no checks of their own.
  const envelope = isRecord(event.payload) ? event.payload : {};
  return { event, envelope, type: typeof envelope.type === "string" ? envelope.type : "" };
}

function eventJson({ data_base64: encoded, data }: Record<string, unknown>): string | undefined {
  // A filled data_base64 goes before data. Text in data is taken for base64 as well, while an
  // object there is already decoded and only written out as JSON.
  const text = typeof encoded === "string" && encoded ? encoded : data;
  if (typeof text === "string" && text) return new TextDecoder().decode(decodeBase64(text));
  return isRecord(data) ? JSON.stringify(data) : undefined;
}

/** What an event carries; nothing when it cannot be read, since the conversation is read anew anyway. */
function decode<Schema extends DescMessage>(
  schema: Schema,
  envelope: Record<string, unknown>,
): MessageShape<Schema> | undefined {
  try {
    const json = eventJson(envelope);
    // Fields that the schema does not know are passed over, so an event with additional fields can
    // still be read.
    return json === undefined ? undefined : fromJsonString(schema, json, { ignoreUnknownFields: true });
  } catch {
    // Also catches broken base64, JSON that does not fit the schema, and a runtime without a
    // decoder.
    return undefined;
  }
}

/**
 * Pairs an event's type with the member to fill and the schema to read it by. The type of the
 * table does not tie the two together, so the compiler won't notice a member next to the wrong
 * schema.
 */
const CONVERSATION_EVENTS: Record<string, [member: keyof ParsedChatConversationEvent, schema: DescMessage]> = {
  [CHAT_CONVERSATION_STATE_CHANGED]: ["stateChanged", ChatConversationStateChangedSchema],
  [CHAT_CONVERSATION_ASSIGNMENT_CHANGED]: ["assignmentChanged", ChatConversationAssignmentChangedSchema],
  [CHAT_CONVERSATION_MEMBERSHIP_CHANGED]: ["membershipChanged", ChatConversationMembershipChangedSchema],
  [CHAT_ATTACHMENT_MODERATED]: ["attachmentModerated", ChatAttachmentModeratedSchema],
  [CHAT_MESSAGE_REDACTED]: ["messageRedacted", ChatMessageRedactedSchema],
  [CHAT_PARTICIPANT_READ_WATERMARK_UPDATED]: [
    "participantReadWatermarkUpdated",
    ChatParticipantReadWatermarkUpdatedSchema,
  ],
};

export function parseChatConversationGatewayEvent(event: GatewayEvent): ParsedChatConversationEvent {
  const parts = partsOf(event);
  // Only the table's own keys count; a type such as "constructor" would otherwise find something
  // that every object inherits.
  const known = Object.hasOwn(CONVERSATION_EVENTS, parts.type) ? CONVERSATION_EVENTS[parts.type] : undefined;
  const decoded = known && decode(known[1], parts.envelope);
  return known && decoded ? { ...parts, [known[0]]: decoded } : parts;
}

export function parseChatGatewayEvent(event: GatewayEvent): ParsedChatMessageEvent {
  const parts = partsOf(event);
  // The type is not consulted here but handed on in the result, so a caller who needs a certain
  // type has to compare it.
  const messageCreated = decode(ChatMessageCreatedSchema, parts.envelope);
  return messageCreated ? { ...parts, messageCreated } : parts;
}
