/*
 * Wraps the conversation calls of the Connect service in plain functions that take organization
 * ids, conversation ids and actor keys. One client, made when the module loads, carries them all.
 * People to add pass through toParticipantRecords on the way out, and functions that open, create
 * or extend a chat pass the answer through handleOf, which yields a handle or throws. Reading,
 * joining and resolving hand back what the service sent. Errors of the service are not caught here
 * and reach the caller.
 */
import { createClient } from "@connectrpc/connect";
import { communicationsTransport } from "#app/runtime";
import type { ChatParticipantNames } from "#app/support-chat/messages";
import { ConversationService } from "#sdk/gen/communications/v1/chat_services_pb";
import type {
  Conversation,
  ConversationKind,
  ConversationScope,
  ConversationStatus,
} from "#sdk/gen/communications/v1/conversations_pb";
import { type ChatParticipantInput, participantNames, toParticipantRecords } from "./chat-participants";

/**
 * Applies to both lists when the caller names no page size.
 */
const PAGE_SIZE = 50;

const service = createClient(ConversationService, communicationsTransport);

export type ChatConversationHandle = { conversationId: string; created: boolean; participants: ChatParticipantNames };

/**
 * An answer without a conversation, or with an empty id, becomes an error with the given text, so
 * whoever holds a handle can rely on its conversationId. The names are worked out here once, from
 * the participants that came with the answer.
 */
function handleOf(conversation: Conversation | undefined, created: boolean, problem: string): ChatConversationHandle {
  if (!conversation?.id) throw new Error(problem);
  return { conversationId: conversation.id, created, participants: participantNames(conversation) };
}

type OpenOrderOptions = { requestId: string; participant?: ChatParticipantInput; signal?: AbortSignal };

/** Opens an order's chat, and begins it where there is none. */
export async function openOrderConversation(
  orderId: string,
  organizationId: string,
  initiatedByActorKey: string,
  { requestId, participant, signal }: OpenOrderOptions,
): Promise<ChatConversationHandle> {
  // Without a participant the argument is undefined, which the default parameter turns into an
  // empty list.
  const participants = toParticipantRecords(participant && [participant]);
  const request = { organizationId, orderId, requestId, initiatedByActorKey, participants };
  const { conversation, created } = await service.ensureOrderConversation(request, { signal });
  return handleOf(conversation, created, "Chat conversation not available for order");
}

type ListOptions = {
  pageSize?: number;
  cursor?: string;
  includeParticipants?: boolean;
  includePolicy?: boolean;
  stateFilter?: ConversationStatus;
  kindFilter?: ConversationKind;
  scopeFilter?: ConversationScope;
  signal?: AbortSignal;
};

export type ConversationPage = { conversations: Conversation[]; nextCursor: string };

export async function listChatConversations(
  organizationId: string,
  actorKey: string,
  { signal, ...options }: ListOptions = {},
): Promise<ConversationPage> {
  // The options are spread last so that a caller's page size or cursor replaces the defaults. An
  // empty cursor stands for the first page; for the next one, pass the nextCursor of the page
  // before.
  const request = { organizationId, actorKey, pageSize: PAGE_SIZE, cursor: "", ...options };
  const { conversations, nextCursor } = await service.listConversations(request, { signal });
  return { conversations, nextCursor };
}

type DirectChat = {
  organizationId: string;
  requestId: string;
  initiatedByActorKey: string;
  participantAActorKey: string;
  participantBActorKey: string;
  participants: readonly ChatParticipantInput[];
};

/**
 * The requestId comes from the caller and is passed on unchanged. The two actor keys name the
 * sides of the chat, while participants carries their details and drops entries with a blank key.
 */
export async function openOrgDirectConversation({ participants, ...chat }: DirectChat) {
  const request = { ...chat, participants: toParticipantRecords(participants) };
  const { conversation, created } = await service.ensureOrgDirectConversation(request);
  return handleOf(conversation, created, "Chat conversation not available");
}

type GroupChat = {
  organizationId: string;
  initiatedByActorKey: string;
  subject: string;
  participants: readonly ChatParticipantInput[];
};

export async function createOrgGroupChat({ participants, ...chat }: GroupChat & { requestId: string }) {
  const request = { ...chat, participants: toParticipantRecords(participants) };
  // The answer's conversation is all that is read here, so the handle reports created as true in
  // every case.
  const { conversation } = await service.createOrgGroupConversation(request);
  return handleOf(conversation, true, "Group chat conversation not available");
}

export async function createInterorgGroupChat({
  participants,
  ...chat
}: GroupChat & { organizationIds: readonly string[] }) {
  // The ids are copied because the parameter is a readonly array and the request gets a list of
  // its own. Unlike createOrgGroupChat, this request type has no requestId.
  const request = {
    ...chat,
    organizationIds: [...chat.organizationIds],
    participants: toParticipantRecords(participants),
  };
  const { conversation } = await service.createInterorgGroupConversation(request);
  return handleOf(conversation, true, "Inter-org chat conversation not available");
}

type Addition = {
  organizationId: string;
  conversationId: string;
  requestedByActorKey: string;
  participants: readonly ChatParticipantInput[];
};

export async function addChatParticipants({ participants, ...chat }: Addition) {
  const { conversation } = await service.addParticipants({ ...chat, participants: toParticipantRecords(participants) });
  // The chat existed before the call, hence created is false. The names in the handle are built
  // from the conversation in the answer, so callers can replace their old ones with them.
  return handleOf(conversation, false, "Chat conversation not available");
}

export async function listSupportChatConversations(
  organizationId: string,
  { signal, ...options }: Pick<ListOptions, "pageSize" | "cursor" | "stateFilter" | "signal"> = {},
): Promise<ConversationPage> {
  // Participants are asked for by default, and the option type leaves callers no switch for it.
  const request = { organizationId, pageSize: PAGE_SIZE, cursor: "", includeParticipants: true, ...options };
  const { conversations, nextCursor } = await service.listSupportConversations(request, { signal });
  return { conversations, nextCursor };
}

type Resolution = {
  organizationId: string;
  conversationId: string;
  requestedByActorKey: string;
  resolutionNote?: string;
};

/**
 * The conversation may be undefined here, as no handle is built and nothing throws for a missing
 * one.
 */
export const resolveChatConversation = async (resolution: Resolution): Promise<Conversation | undefined> =>
  (await service.resolveConversation(resolution)).conversation;

export const joinSupportChat = async (conversationId: string, organizationId: string) =>
  (await service.joinSupportConversation({ conversationId, organizationId })).conversation;

export async function getChatConversation(
  conversationId: string,
  organizationId: string,
  {
    signal,
    ...options
  }: { includeParticipants?: boolean; includePolicy?: boolean; actorKey?: string; signal?: AbortSignal } = {},
): Promise<Conversation | undefined> {
  // The signal is taken out of the options first, because it belongs to the call and is no field
  // of the request.
  const { conversation } = await service.getConversation({ conversationId, organizationId, ...options }, { signal });
  return conversation;
}

type OwnConversation = { organizationId: string; conversationId: string; actorKey: string };

/**
 * The actor is both the one who asks and the only one removed, so this function cannot take out
 * somebody else by a mix-up of keys.
 */
export async function leaveChatConversation({ actorKey, ...chat }: OwnConversation): Promise<void> {
  await service.removeParticipants({ ...chat, requestedByActorKey: actorKey, actorKeys: [actorKey] });
}

export async function setChatConversationHidden(chat: OwnConversation & { hidden: boolean }): Promise<void> {
  await service.setConversationHidden(chat);
}
