/*
 * Builds the snapshot of a thread in two steps: the caller's resolve function finds the
 * conversation, then its whole history is read page by page or otherwise through listChatMessages.
 * The order matters, because the history needs the conversation id, actor key and names that
 * resolve gives.
 */
import { listChatMessages } from "#app/support-chat/client";
import {
  type ChatAttachmentPolicy,
  type ChatHistory,
  type ChatParticipantNames,
  loadChatHistory,
} from "#app/support-chat/messages";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";

type ResolvedConversation = {
  conversationId: string;
  actorKey?: string;
  participants: Iterable<readonly [key: string, name: string]>;
  policy: ChatAttachmentPolicy;
  conversation?: Conversation;
};

export type ResolveConversation = (signal?: AbortSignal) => Promise<ResolvedConversation>;

export type InboxThreadSnapshot = ChatHistory & {
  conversationId: string;
  actorKey: string;
  participants: ChatParticipantNames;
  policy: ChatAttachmentPolicy;
  conversation?: Conversation;
};

/** Reads a conversation with everything that was ever written in it. */
export async function loadInboxThread(
  organizationId: string | undefined,
  actorKey: string | undefined,
  resolve: ResolveConversation,
  signal?: AbortSignal,
): Promise<InboxThreadSnapshot> {
  // Fails before any request is made.
  if (!organizationId || !actorKey) throw new Error("Organization and actor are required to load chat");
  // The key from resolve wins; without one, the key passed in is used.
  const { actorKey: resolvedKey = actorKey, participants, ...resolved } = await resolve(signal);
  const names = new Map(participants);
  const history = await loadChatHistory(listChatMessages, {
    conversationId: resolved.conversationId,
    organizationId,
    actorKey: resolvedKey,
    names,
    signal,
    readAll: true,
  });
  // Fields of the history replace resolved ones of the same name, and the two written last win
  // over both.
  return { ...resolved, ...history, actorKey: resolvedKey, participants: names };
}
