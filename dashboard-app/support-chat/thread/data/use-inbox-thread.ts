/*
 * Keeps one conversation loaded and current, and acknowledges what is seen. A live watch reloads
 * the query when something changes; the loaded snapshot then shows whether anything is unread, and
 * an effect acknowledges it while the chat and the page are visible. That success reloads the chat
 * and the unread summaries.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useState } from "react";
import { findGatewayConfig, reloadQueries, useDocumentVisibility } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { acknowledgeChatMessages } from "#app/support-chat/client";
import { reloadWorkspaceChat } from "#app/support-chat/inbox";
import { watchChatConversation } from "#app/support-chat/live";
import { activeParticipants } from "#app/support-chat/messages";
import { invalidateDashboardInboxUnreadSummaries } from "#app/support-chat/notifications";
import { inboxThreadQuery } from "./inbox-thread-query";
import type { InboxThreadSnapshot } from "./load-inbox-thread";

type ThreadOptions = {
  organizationId: string;
  conversationId: string;
  actorKey: string;
  ownActorKeys: readonly string[];
  visible: boolean;
};

/** One conversation, live. What is on the screen counts as read. */
export function useInboxThread({ organizationId, conversationId, actorKey, ownActorKeys, visible }: ThreadOptions) {
  const queryClient = useQueryClient();
  // Looked up once and kept, so the watch below is not restarted by a new config object.
  const [gateway] = useState(findGatewayConfig);
  const isPageVisible = useDocumentVisibility();
  // Keeps queryKey the same object between renders; as a dependency of the watch, a new one each
  // time would end and restart it.
  const thread = useMemo(
    () => inboxThreadQuery({ organizationId, conversationId, actorKey }),
    [organizationId, conversationId, actorKey],
  );
  const query = useQuery(thread);
  const { queryKey } = thread;

  useEffect(() => {
    if (!gateway) return;
    const refresh = () => reloadQueries(queryClient, { queryKey });
    const handlers = { refreshMessages: refresh, refreshConversation: refresh };
    // The returned value is the effect's cleanup, run before watching another conversation and on
    // unmount.
    return watchChatConversation(gateway, organizationId, conversationId, handlers);
  }, [gateway, organizationId, conversationId, queryClient, queryKey]);

  const { data } = query;
  const cursor = data?.nextSequenceCursor ?? 0n;
  const own = data?.conversation?.participants.find((participant) => participant.actorKey === actorKey);
  // Either sign is enough: with lastReadSequence 7 and a cursor of 9 the chat is unread even if
  // unreadCount is 0. Without an own participant nothing counts as unread.
  const isUnread = own !== undefined && (own.unreadCount > 0 || cursor > own.lastReadSequence);
  const { mutate: acknowledge } = useChange({
    send: (read: { conversationId: string; organizationId: string; actorKey: string; cursor: bigint }, requestId) =>
      acknowledgeChatMessages(read.conversationId, read.organizationId, read.actorKey, read.cursor, requestId),
    // The next message or the next look at the chat tells it again.
    ifUnanswered: "again",
    onSuccess() {
      reloadWorkspaceChat(queryClient, conversationId);
      invalidateDashboardInboxUnreadSummaries(queryClient);
    },
  });
  useEffect(() => {
    // A cursor of 0n means nothing is loaded or there is nothing to acknowledge.
    if (!isUnread || !visible || !isPageVisible || cursor === 0n) return;
    acknowledge({ conversationId, organizationId, actorKey, cursor });
  }, [isUnread, visible, isPageVisible, cursor, conversationId, organizationId, actorKey, acknowledge]);

  // Changes the cached snapshot in place of a reload; without a snapshot it does nothing.
  const update = (change: (snapshot: InboxThreadSnapshot) => InboxThreadSnapshot) =>
    queryClient.setQueryData(queryKey, (snapshot) => snapshot && change(snapshot));

  return { ...query, update, seenMessageId: data && seenMessageId(data, [actorKey, ...ownActorKeys]) };
}

/** The last own message that somebody else has read. */
function seenMessageId(
  { messages, conversation }: InboxThreadSnapshot,
  ownKeys: readonly string[],
): string | undefined {
  const others = conversation
    ? activeParticipants(conversation).filter(({ actorKey }) => !ownKeys.includes(actorKey))
    : [];
  // Searches from the end, so the messages must be in ascending order. With own messages 3, 5 and
  // 8 and another participant who has read up to 6, the result is 5. One reader is enough, also in
  // a group.
  return messages.findLast(
    ({ actorKey, sequence, deleted }) =>
      ownKeys.includes(actorKey) && !deleted && others.some(({ lastReadSequence }) => lastReadSequence >= sequence),
  )?.id;
}
