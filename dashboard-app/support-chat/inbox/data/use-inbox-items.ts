/*
 * Merges five queries into the one list that the inbox shows: the user's own chats, those of the
 * dispatch desk, support chats, notices and join requests. Each query waits until the scope has
 * the ids or rights it needs. Realtime topics reload the queries they concern, and the memo builds
 * the list again when data, names or translations change. Callers also get what they need to retry
 * failed reads and to dismiss the notices of a chat.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { joinRequestState } from "#app/fleet/find-drivers/rules";
import { hasFailedToLoad, pagesByToken, wholeList } from "#app/runtime/queries";
import { chatQueryKeys, listSupportChatConversations } from "#app/support-chat/client";
import {
  type InboxNotification,
  isConversationChatNotification,
  notificationInbox,
} from "#app/support-chat/notifications";
import { buildChatInboxTopic, buildDispatchQueueTopic, buildFleetJoinTopic } from "#sdk/gateway";
import { ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { useTranslations } from "#ui/environment";
import { newestFirst } from "../rules/inbox-filters";
import {
  conversationInboxItem,
  type InboxListItem,
  joinRequestInboxItem,
  mergeNotificationsIntoInbox,
  workspaceInboxItems,
} from "../rules/inbox-item";
import { listOpenJoinRequests } from "./join-requests";
import type { WorkspaceChatScope } from "./use-workspace-chat-scope";
import { reloadToldChats, useInboxRealtimeInvalidation, workspaceChatsQuery } from "./workspace-chats-query";

const PAGE_SIZE = 100;
/**
 * One request is made and no further page is read, so notices beyond these are neither listed nor
 * reached by dismissNoticesOf.
 */
const MAX_NOTICES = 100;
const meta = { silent: true };

/** Everything in the inbox, newest first: chats, notices and drivers who look for a fleet. */
export function useInboxItems(scope: WorkspaceChatScope) {
  const { organizationId, userId, actorKey, dispatchActorKey, ownActorKeys, seesJoinRequests } = scope;
  const queryClient = useQueryClient();
  const t = useTranslations("chatPresentation");
  const tStatus = useTranslations("fleetDrivers.joinRequests.status");
  const tRequests = useTranslations("inboxScreen.request");
  const own = useQuery(workspaceChatsQuery(organizationId, actorKey));
  // Whoever isn't a dispatcher has an empty dispatchActorKey, which leaves this query disabled.
  const desk = useQuery(workspaceChatsQuery(organizationId, dispatchActorKey));
  const supportKey = ["dashboard-inbox-support-conversations", organizationId ?? "none"];
  const support = useQuery({
    queryKey: supportKey,
    queryFn: (query) => {
      const options = { stateFilter: ConversationStatus.ACTIVE, pageSize: PAGE_SIZE, signal: query.signal };
      const read = (cursor: string) => listSupportChatConversations(organizationId ?? "", { ...options, cursor });
      return wholeList("conversations", pagesByToken(read), query);
    },
    enabled: Boolean(organizationId && dispatchActorKey),
    meta,
  });
  // The page invalidates the notices by the first part of this key alone, so that part has to keep
  // its place and its wording.
  const noticesKey = ["dashboard-notification-inbox", organizationId ?? "none", userId || "none"];
  const notices = useQuery({
    queryKey: noticesKey,
    queryFn: async ({ signal }) =>
      (await notificationInbox.listNotifications({ limit: MAX_NOTICES, cursor: "", signal })).notifications,
    enabled: Boolean(organizationId && userId),
    meta,
  });
  const requestsKey = ["dashboard-inbox-join-requests", organizationId ?? "none"];
  const requests = useQuery({
    queryKey: requestsKey,
    queryFn: ({ signal }) => listOpenJoinRequests(organizationId ?? "", signal),
    enabled: Boolean(organizationId) && seesJoinRequests,
    meta,
  });

  const inboxTopic = organizationId && userId ? buildChatInboxTopic(organizationId, userId) : undefined;
  const inbox = { topic: inboxTopic, resyncTopic: inboxTopic };
  // Up to 10 chats named by an event are read singly for the lists on screen. With more, or if the
  // event doesn't name them, the lists are read anew.
  useInboxRealtimeInvalidation({ ...inbox, queryKey: chatQueryKeys.conversationsList(), reload: reloadToldChats });
  useInboxRealtimeInvalidation({ ...inbox, queryKey: noticesKey });
  useInboxRealtimeInvalidation({ ...inbox, queryKey: supportKey });
  const deskTopic = organizationId && dispatchActorKey ? buildDispatchQueueTopic(organizationId) : undefined;
  // Has no reload of its own, so an event of the dispatch queue reloads the desk's list whatever
  // chats it names.
  useInboxRealtimeInvalidation({
    queryKey: chatQueryKeys.conversationsList(organizationId, dispatchActorKey),
    topic: deskTopic,
    resyncTopic: deskTopic,
  });
  const joinTopic = organizationId && seesJoinRequests ? buildFleetJoinTopic(organizationId) : undefined;
  useInboxRealtimeInvalidation({ queryKey: requestsKey, topic: joinTopic, resyncTopic: joinTopic });

  const items = useMemo(() => {
    const joined = workspaceInboxItems(
      { own: own.data, desk: desk.data },
      { actorKey, dispatchActorKey, ownActorKeys },
      t,
    );
    // A support chat that the user or the desk has joined comes from two queries. The joined entry
    // wins, or the chat would stand twice in the list, once as still to join. With a and b joined
    // and a and c from support, only c gets isToJoin.
    const joinedIds = new Set(joined.map(({ id }) => id));
    const supportItems = (support.data?.conversations ?? [])
      .filter(({ id }) => !joinedIds.has(id))
      .flatMap((chat) => conversationInboxItem(chat, { currentActorKey: actorKey, ownActorKeys, translate: t }) ?? [])
      .map((item): InboxListItem => ({ ...item, isToJoin: true }));
    const applications = (requests.data ?? []).map((request) =>
      joinRequestInboxItem(request, {
        fallbackTitle: tRequests("title"),
        preferredCity: (city) => tRequests("preferredCity", { city }),
        statusLabel: tStatus(joinRequestState(request, organizationId ?? "")),
      }),
    );
    // Dismissed notices are taken out before the merge, so they can neither stand alone nor change
    // the entry of a chat. Sorting comes last, over the merged entries.
    const open = (notices.data ?? []).filter(({ dismissedAt }) => !dismissedAt);
    return newestFirst(mergeNotificationsIntoInbox([...joined, ...supportItems, ...applications], open));
  }, [
    organizationId,
    own.data,
    desk.data,
    support.data,
    notices.data,
    requests.data,
    actorKey,
    dispatchActorKey,
    ownActorKeys,
    t,
    tStatus,
    tRequests,
  ]);

  /** Without its chat, the notice of a message would stand in the list by itself. */
  async function dismissNoticesOf(conversationId: string): Promise<void> {
    // Takes the notices out of the cache first, so that they vanish at once, and then tells the
    // server. A failed update doesn't reject the promise, so the caller has to reload the notices
    // afterwards to see what the server really holds.
    const chatIds = new Set([conversationId]);
    const isOfChat = ({ data, channelId }: InboxNotification) =>
      isConversationChatNotification(data, channelId, chatIds, "dashboard");
    const dismissed = (notices.data ?? []).filter(isOfChat);
    queryClient.setQueryData(noticesKey, (held: typeof notices.data) => held?.filter((notice) => !isOfChat(notice)));
    await Promise.allSettled(
      dismissed.map(({ id }) => notificationInbox.updateNotificationState(id, { dismissed: true })),
    );
  }

  // A disabled query isn't loading in TanStack Query, so the ones that don't apply to this user
  // don't hold up the list.
  const queries = [own, desk, support, notices, requests];
  const failed = queries.filter(hasFailedToLoad);
  return {
    items,
    requests: requests.data ?? [],
    dismissNoticesOf,
    isLoading: scope.isLoading || queries.some(({ isLoading }) => isLoading),
    hasFailed: failed.length > 0,
    // Reads only the failed queries again; what the others brought stays as it is.
    retry: () => Promise.all(failed.map(({ refetch }) => refetch())),
  };
}
