import {
  type Query,
  type QueryClient,
  type QueryFunctionContext,
  type QueryKey,
  queryOptions,
  useQueryClient,
} from "@tanstack/react-query";
import { isGone, pagesByToken, QUERY_STALE_TIMES, reloadQueries, type ToldChanges, wholeList } from "#app/runtime";
import {
  type ConversationPage,
  chatQueryKeys,
  getChatConversation,
  listChatConversations,
} from "#app/support-chat/client";
import { activeParticipants } from "#app/support-chat/messages";
import { useTopicRefresh } from "#app/support-chat/notifications";
import { namedChats, newsOf, pagesSince, withChats } from "../rules/news-of";

const PAGE_SIZE = 100;
const NEWS_PAGE_SIZE = 20;
/** From so many changed chats on, reading the list is quicker. */
const MAX_SINGLE_READS = 10;

type RealtimeOptions = {
  enabled?: boolean;
  queryKey?: QueryKey | undefined;
  resyncTopic?: string | undefined;
  topic?: string | undefined;
  /** Reads no more than what the events name. */
  reload?: (queryClient: QueryClient, queryKey: QueryKey, told: ToldChanges) => unknown;
};

/** Reads a query anew whenever something of a topic has changed. */
export function useInboxRealtimeInvalidation({
  enabled = true,
  queryKey,
  resyncTopic,
  topic,
  reload = (queryClient, key) => reloadQueries(queryClient, { queryKey: key }),
}: RealtimeOptions): void {
  const queryClient = useQueryClient();
  const isActive = enabled && queryKey !== undefined;
  useTopicRefresh(
    isActive ? topic : undefined,
    (told) => queryKey && reload(queryClient, queryKey, told),
    isActive ? resyncTopic : undefined,
  );
}

/** Whole back to `sinceMs`, the time of the oldest message that somebody has asked for. */
type WorkspaceChats = ConversationPage & { wholeAtMs?: number; sinceMs?: number };

/** As long as that, a chat far down may show what it was when all were read last. */
const WHOLE_AGAIN_MS = 10 * 60_000;

const reachesBackTo = (sinceMs: number, chats: WorkspaceChats | undefined) =>
  chats?.sinceMs !== undefined && chats.sinceMs <= sinceMs;

async function readChats(organizationId: string, actorKey: string, sinceMs: number, query: QueryFunctionContext) {
  const { client, queryKey, signal } = query;
  const held = client.getQueryData<WorkspaceChats>(queryKey);
  const nowMs = performance.now();
  const isWhole = held?.wholeAtMs !== undefined && nowMs - held.wholeAtMs < WHOLE_AGAIN_MS;
  const known = isWhole && reachesBackTo(sinceMs, held) ? held : undefined;
  const backToMs = Math.min(sinceMs, held?.sinceMs ?? sinceMs);
  const options = { includeParticipants: true, signal };
  const pageSize = known ? NEWS_PAGE_SIZE : PAGE_SIZE;
  const all = pagesByToken((cursor) =>
    listChatConversations(organizationId, actorKey, { ...options, pageSize, cursor }),
  );
  const pages = pagesSince(all, backToMs);
  const chats = await wholeList("conversations", known ? newsOf(pages, known.conversations) : pages, query);
  return { ...chats, wholeAtMs: known?.wholeAtMs ?? nowMs, sinceMs: backToMs };
}

const readConversations = ({ conversations }: WorkspaceChats) => conversations;

/**
 * The chats in which somebody takes part under one name, the latest first: all, or those with a message since a moment, and
 * perhaps older ones.
 */
export const workspaceChatsQuery = (organizationId: string | undefined, actorKey: string, sinceMs = 0) =>
  queryOptions({
    queryKey: chatQueryKeys.conversationsList(organizationId, actorKey, "inbox"),
    queryFn: (query): Promise<WorkspaceChats> => readChats(organizationId ?? "", actorKey, sinceMs, query),
    select: readConversations,
    staleTime: ({ state }) => (reachesBackTo(sinceMs, state.data) ? QUERY_STALE_TIMES.DYNAMIC : 0),
    enabled: Boolean(organizationId && actorKey),
    meta: { silent: true },
  });

/** Reads one chat as a list of chats has it; nothing where that list doesn't show it. */
async function readListed(conversationId: string, organizationId: string, actorKey: string) {
  const options = { includeParticipants: true, actorKey };
  const chat = await getChatConversation(conversationId, organizationId, options).catch((error: unknown) => {
    if (!isGone(error)) throw error;
  });
  const isListed = chat && !chat.hidden && activeParticipants(chat).some((person) => person.actorKey === actorKey);
  return isListed ? [chat] : [];
}

/** Reads these chats anew in the lists under a key, and leaves the others as they are. */
async function reloadListedChats(queryClient: QueryClient, queryKey: QueryKey, ids: readonly string[]): Promise<void> {
  const reload = async (list: Query) => {
    const [, , , organizationId = "", actorKey = ""] = list.queryKey as string[];
    const now = await Promise.all(ids.map((id) => readListed(id, organizationId, actorKey)));
    queryClient.setQueryData<WorkspaceChats>(
      list.queryKey,
      (chats) => chats && { ...chats, conversations: withChats(chats.conversations, ids, now.flat()) },
    );
  };
  const lists = queryClient.getQueryCache().findAll({ queryKey });
  const shown = lists.filter((list) => list.isActive() && list.state.data && list.state.fetchStatus === "idle");
  const results = await Promise.allSettled(shown.map(reload));
  const done = shown.filter((_, index) => results[index]?.status === "fulfilled");
  await reloadQueries(queryClient, { queryKey, predicate: (list) => !done.includes(list) });
}

/** After an event of somebody's inbox: reads the chats that it names, or what is new. */
export function reloadToldChats(queryClient: QueryClient, queryKey: QueryKey, told: ToldChanges): Promise<void> {
  const ids = namedChats(told);
  if (!ids || ids.length > MAX_SINGLE_READS) return reloadQueries(queryClient, { queryKey });
  return reloadListedChats(queryClient, queryKey, ids);
}

/** Shows in all lists what one has done in a chat. */
export const reloadWorkspaceChat = (queryClient: QueryClient, conversationId: string): Promise<void> =>
  reloadListedChats(queryClient, chatQueryKeys.conversationsList(), [conversationId]);

/** Reads all chats anew, after a change that one far down may show. */
export function reloadWorkspaceChats(queryClient: QueryClient) {
  queryClient.setQueriesData<WorkspaceChats>(
    { queryKey: chatQueryKeys.conversationsList() },
    (chats) => chats && { ...chats, wholeAtMs: Number.NEGATIVE_INFINITY },
  );
  return queryClient.invalidateQueries({ queryKey: chatQueryKeys.conversations });
}
