import { type QueryKey, queryOptions, useQueryClient } from "@tanstack/react-query";
import { reloadQueries } from "#app/runtime";
import { chatQueryKeys, listChatConversations } from "#app/support-chat/client";
import { useTopicRefresh } from "#app/support-chat/notifications";
import type { Conversation } from "#sdk/gen/communications/v1/conversations_pb";

const PAGE_SIZE = 100;
const MAX_PAGES = 5;

type RealtimeOptions = {
  enabled?: boolean;
  queryKey?: QueryKey | undefined;
  resyncTopic?: string | undefined;
  topic?: string | undefined;
};

/** Reads a query anew whenever something of a topic has changed. */
export function useInboxRealtimeInvalidation({ enabled = true, queryKey, resyncTopic, topic }: RealtimeOptions): void {
  const queryClient = useQueryClient();
  const isActive = enabled && queryKey !== undefined;
  useTopicRefresh(
    isActive ? topic : undefined,
    () => queryKey && reloadQueries(queryClient, { queryKey }),
    isActive ? resyncTopic : undefined,
  );
}

async function listAllConversations(organizationId: string, actorKey: string, signal: AbortSignal) {
  const conversations: Conversation[] = [];
  let cursor = "";
  for (let pages = 0; pages < MAX_PAGES; pages++) {
    const options = { includeParticipants: true, pageSize: PAGE_SIZE, cursor, signal };
    const page = await listChatConversations(organizationId, actorKey, options);
    conversations.push(...page.conversations);
    cursor = page.nextCursor;
    if (!cursor) break;
  }
  return conversations;
}

/** The chats in which somebody takes part under one name. */
export const workspaceChatsQuery = (organizationId: string | undefined, actorKey: string) =>
  queryOptions({
    queryKey: chatQueryKeys.conversationsList(organizationId, actorKey, "inbox"),
    queryFn: ({ signal }) => listAllConversations(organizationId ?? "", actorKey, signal),
    enabled: Boolean(organizationId && actorKey),
    meta: { silent: true },
  });
