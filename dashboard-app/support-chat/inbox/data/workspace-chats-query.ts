import {
  type QueryClient,
  type QueryFunctionContext,
  type QueryKey,
  queryOptions,
  useQueryClient,
} from "@tanstack/react-query";
import { pagesByToken, reloadQueries, wholeList } from "#app/runtime";
import { type ConversationPage, chatQueryKeys, listChatConversations } from "#app/support-chat/client";
import { useTopicRefresh } from "#app/support-chat/notifications";
import { newsOf } from "../rules/news-of";

const PAGE_SIZE = 100;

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

type WorkspaceChats = ConversationPage & { wholeAtMs?: number };

/** As long as that, a chat far down may show what it was when all were read last. */
const WHOLE_AGAIN_MS = 10 * 60_000;

async function readChats(organizationId: string, actorKey: string, query: QueryFunctionContext) {
  const { client, queryKey, signal } = query;
  const held = client.getQueryData<WorkspaceChats>(queryKey);
  const nowMs = performance.now();
  const isHeld = held?.wholeAtMs !== undefined && nowMs - held.wholeAtMs < WHOLE_AGAIN_MS;
  const options = { includeParticipants: true, signal };
  const pages = pagesByToken((cursor) =>
    listChatConversations(organizationId, actorKey, { ...options, pageSize: PAGE_SIZE, cursor }),
  );
  const chats = await wholeList("conversations", isHeld ? newsOf(pages, held.conversations, actorKey) : pages, query);
  return { ...chats, wholeAtMs: isHeld ? held.wholeAtMs : nowMs };
}

const readConversations = ({ conversations }: WorkspaceChats) => conversations;

/** All chats in which somebody takes part under one name, the latest first. */
export const workspaceChatsQuery = (organizationId: string | undefined, actorKey: string) =>
  queryOptions({
    queryKey: chatQueryKeys.conversationsList(organizationId, actorKey, "inbox"),
    queryFn: (query): Promise<WorkspaceChats> => readChats(organizationId ?? "", actorKey, query),
    select: readConversations,
    enabled: Boolean(organizationId && actorKey),
    meta: { silent: true },
  });

/** Reads all chats anew, after a change that one far down may show. */
export function reloadWorkspaceChats(queryClient: QueryClient) {
  queryClient.setQueriesData<WorkspaceChats>(
    { queryKey: chatQueryKeys.conversationsList() },
    (chats) => chats && { ...chats, wholeAtMs: Number.NEGATIVE_INFINITY },
  );
  return queryClient.invalidateQueries({ queryKey: chatQueryKeys.conversations });
}
