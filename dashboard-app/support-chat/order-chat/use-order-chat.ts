/*
 * Supplies an order page with the state of the order's chats and with a way to open one. Both
 * hooks start from the same identity: the user's own actor key and, for dispatchers of a fleet,
 * the key of the shared desk. Reading goes through the lists of both actors, while opening acts as
 * the desk where there is one. An empty string stands for a missing organization or desk, which is
 * why the fallbacks use `||`.
 */
import { timestampMs } from "@bufbuild/protobuf/wkt";
import { useQuery } from "@tanstack/react-query";
import {
  findListed,
  pagesByToken,
  useDashboardPlatform,
  useDashboardRouter,
  useOnboardingStatus,
  useSession,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { openSupportWidget } from "#app/runtime/support-widget";
import { canAccessFleetControlCenter, useActiveMemberRoles } from "#app/session";
import {
  chatQueryKeys,
  dispatchActorKey,
  listChatConversations,
  memberActorKey,
  openOrderConversation,
} from "#app/support-chat/client";
import { reloadToldChats, useInboxRealtimeInvalidation, workspaceChatsQuery } from "#app/support-chat/inbox";
import { findOrderChatUnread, hasCustomerWritten } from "#app/support-chat/messages";
import { buildChatInboxTopic } from "#sdk/gateway";
import { ConversationScope } from "#sdk/gen/communications/v1/conversations_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

function useChatIdentity() {
  const session = useSession().data;
  const { data: status } = useOnboardingStatus();
  // With `??` an empty id from the onboarding status would be kept and the session's would not be
  // tried.
  const organizationId = status?.activeOrganizationId || session?.session.activeOrganizationId || "";
  // Undefined until the status has loaded or if it does not list the organization; the user then
  // counts as no dispatcher and has no desk key.
  const type = status?.organizations.find(({ id }) => id === organizationId)?.type;
  const { roles } = useActiveMemberRoles(type === "fleet");
  const isDispatcher = type === "fleet" && canAccessFleetControlCenter(roles);
  const actorKey = memberActorKey(organizationId, session?.user.id);
  return {
    organizationId,
    type,
    userId: session?.user.id,
    actorKey,
    deskKey: isDispatcher ? dispatchActorKey(organizationId) : "",
  };
}

/**
 * Whether a customer has begun an order's chat, and in which of its chats most is unread for the user or the desk at which he
 * sits.
 */
export function useOrderChatUnread({ id: orderId, createdAt }: Pick<Order, "id" | "createdAt">) {
  const { organizationId, userId, actorKey, deskKey } = useChatIdentity();
  // Nobody writes about an order before it is there.
  const sinceMs = createdAt ? timestampMs(createdAt) : 0;
  const own = useQuery(workspaceChatsQuery(organizationId, actorKey, sinceMs)).data ?? [];
  // Hooks must run in the same order on each render, so this query is called with an empty key for
  // users without a desk instead of being skipped.
  const desk = useQuery(workspaceChatsQuery(organizationId, deskKey, sinceMs)).data ?? [];
  const topic = organizationId && userId ? buildChatInboxTopic(organizationId, userId) : undefined;
  useInboxRealtimeInvalidation({
    queryKey: chatQueryKeys.conversationsList(),
    topic,
    resyncTopic: topic,
    reload: reloadToldChats,
  });
  // Chats that were not found drop out, and the larger count comes first: 2 of one's own against 5
  // at the desk gives the desk's. On a tie the stable sort keeps the user's own, and with neither
  // `unread` is undefined.
  const [unread] = [findOrderChatUnread(own, orderId, actorKey), findOrderChatUnread(desk, orderId, deskKey)]
    .flatMap((chat) => chat ?? [])
    .sort((one, other) => other.count - one.count);
  return { unread, isBegun: hasCustomerWritten([...own, ...desk], orderId) };
}

/** Opens an order's chat: beside the page where there is room for it, else in the inbox. */
export function useOpenOrderChat(orderId: string) {
  const { capabilities } = useDashboardPlatform();
  const router = useDashboardRouter();
  const { organizationId, type, actorKey, deskKey } = useChatIdentity();
  const chat = useChange({
    // A known unread chat needs no request, as its id is the result.
    send: async ({ of, unreadId }: { of: string; unreadId: string | undefined }, requestId) =>
      unreadId ?? (await openOrderConversation(of, organizationId, deskKey || actorKey, { requestId })).conversationId,
    // Searches the order conversations page by page, 100 at a time, as the same actor that `send`
    // uses. The order comes from the change's own `of`, so it is still the one asked for if the
    // hook has since been given another.
    async ifUnanswered({ of }) {
      const scopeFilter = ConversationScope.ORDER;
      const read = (cursor: string) =>
        listChatConversations(organizationId, deskKey || actorKey, { scopeFilter, pageSize: 100, cursor });
      return (await findListed("conversations", pagesByToken(read), (found) => found.orderId === of))?.id;
    },
  });
  function show(conversationId: string): void {
    // Personal and not yet known types have no prefix; "fleet" gives
    // "/fleet/inbox?conversationId=…".
    const base = type && type !== "personal" ? `/${type}` : "";
    router.push(`${base}/inbox?conversationId=${encodeURIComponent(conversationId)}`);
  }

  /** Without a conversation it is the one that everybody of the order shares. */
  function open(unreadId?: string): void {
    // The widget gets its target directly and no change is sent, so `isOpening` and `hasFailed`
    // speak only of the other way, through the inbox.
    if (capabilities.supportChat) {
      openSupportWidget({ workspaceConversation: unreadId ? { conversationId: unreadId } : { orderId } });
    } else chat.mutate({ of: orderId, unreadId }, { onSuccess: show });
  }
  return { open, isOpening: chat.isPending, hasFailed: chat.isError };
}
