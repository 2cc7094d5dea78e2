/*
 * Feeds the widget's list with workspace chats. Two queries run side by side, one for the person's
 * own actor and one for the dispatch actor, and both are polled as well as refreshed through
 * realtime topics. Their results are merged into inbox items, turned into widget rows and summed
 * into an unread count, while loading and error follow the own query alone.
 */
import { useQuery } from "@tanstack/react-query";
import { Inbox } from "lucide-react";
import { useMemo } from "react";
import { hasFailedToLoad, useDashboardRouter } from "#app/runtime";
import {
  reloadToldChats,
  useInboxRealtimeInvalidation,
  useWorkspaceChatScope,
  workspaceChatsQuery,
  workspaceInboxItems,
} from "#app/support-chat/inbox";
import { buildChatInboxTopic, buildDispatchQueueTopic } from "#sdk/gateway";
import { useTranslations } from "#ui/environment";
import type { WorkspaceConversations } from "../session";
import { workspaceChatListItems } from "./workspace-chat-items";

const WORKSPACE_CHATS_REFETCH_MS = 60_000;

/**
 * The personal context has no prefix: "personal" gives /inbox, "fleet" gives /fleet/inbox.
 */
export const inboxPathOf = (context: string): string => (context === "personal" ? "/inbox" : `/${context}/inbox`);

/** The workspace's own chats, for the widget's list. They are asked for only while the widget is in use. */
export function useWorkspaceChatsForWidget(enabled: boolean): WorkspaceConversations {
  const t = useTranslations("chatPresentation");
  const tInbox = useTranslations("dashboardInbox");
  const router = useDashboardRouter();
  const scope = useWorkspaceChatScope();
  const { context, organizationId, userId, actorKey, dispatchActorKey, ownActorKeys, inboxAvailable } = scope;
  const ownQuery = workspaceChatsQuery(organizationId, actorKey);
  const deskQuery = workspaceChatsQuery(organizationId, dispatchActorKey);
  const isOwnOn = enabled && Boolean(organizationId && actorKey);
  // Without a dispatch actor the desk query stays off, and the list is built from the own chats.
  const isDeskOn = enabled && Boolean(organizationId && dispatchActorKey);
  const refetchInterval = WORKSPACE_CHATS_REFETCH_MS;
  const own = useQuery({ ...ownQuery, enabled: isOwnOn, refetchInterval });
  // A failure here is neither retried at once nor reported to the caller, so the own chats stay
  // usable when the desk cannot be read.
  const desk = useQuery({ ...deskQuery, enabled: isDeskOn, refetchInterval, retry: false });

  const inboxTopic = organizationId && userId ? buildChatInboxTopic(organizationId, userId) : undefined;
  // Both realtime hooks are called on each render and switched through enabled, because a hook
  // must not be called conditionally.
  useInboxRealtimeInvalidation({
    enabled: isOwnOn,
    queryKey: ownQuery.queryKey,
    reload: reloadToldChats,
    topic: inboxTopic,
    resyncTopic: inboxTopic,
  });
  const deskTopic = organizationId ? buildDispatchQueueTopic(organizationId) : undefined;
  useInboxRealtimeInvalidation({
    enabled: isDeskOn,
    queryKey: deskQuery.queryKey,
    topic: deskTopic,
    resyncTopic: deskTopic,
  });

  const items = useMemo(() => {
    const chats = { own: own.data, desk: desk.data };
    const shown = workspaceInboxItems(chats, { actorKey, dispatchActorKey, ownActorKeys }, t);
    return workspaceChatListItems(shown, tInbox("filters.dispatch"));
  }, [own.data, desk.data, actorKey, dispatchActorKey, ownActorKeys, t, tInbox]);

  return {
    items,
    loading: own.isLoading,
    error: hasFailedToLoad(own),
    unreadCount: items.reduce((sum, { unreadCount }) => sum + unreadCount, 0),
    headerActions: inboxAvailable
      ? [
          {
            id: "open-inbox",
            label: tInbox("openInbox"),
            icon: Inbox,
            onSelect: () => router.push(inboxPathOf(context)),
            closesPanel: true,
          },
        ]
      : [],
  };
}
