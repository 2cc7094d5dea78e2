import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo, useState } from "react";
import { findGatewayConfig, reloadQueries, useDocumentVisibility } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  acknowledgeChatMessages,
  chatQueryKeys,
  getChatConversation,
  participantNames,
} from "#app/support-chat/client";
import { watchChatConversation } from "#app/support-chat/live";
import { activeParticipants, resolveChatAttachmentPolicy } from "#app/support-chat/messages";
import { invalidateDashboardInboxUnreadSummaries } from "#app/support-chat/notifications";
import { type InboxThreadSnapshot, loadInboxThread } from "./load-inbox-thread";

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
  const [gateway] = useState(findGatewayConfig);
  const isPageVisible = useDocumentVisibility();
  const queryKey = useMemo(
    () => chatQueryKeys.threadBootstrap(organizationId, conversationId, actorKey),
    [organizationId, conversationId, actorKey],
  );
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) =>
      loadInboxThread(
        organizationId,
        actorKey,
        async (loading) => {
          const options = {
            includeParticipants: true,
            includePolicy: true,
            actorKey,
            ...(loading && { signal: loading }),
          };
          const conversation = await getChatConversation(conversationId, organizationId, options);
          if (!conversation) throw new Error("Chat conversation not available");
          const policy = resolveChatAttachmentPolicy(conversation.policy);
          return { conversationId, conversation, policy, participants: participantNames(conversation) };
        },
        signal,
      ),
    meta: { silent: true },
  });

  useEffect(() => {
    if (!gateway) return;
    const refresh = () => reloadQueries(queryClient, { queryKey });
    const handlers = { refreshMessages: refresh, refreshConversation: refresh };
    return watchChatConversation(gateway, organizationId, conversationId, handlers);
  }, [gateway, organizationId, conversationId, queryClient, queryKey]);

  const { data } = query;
  const cursor = data?.nextSequenceCursor ?? 0n;
  const own = data?.conversation?.participants.find((participant) => participant.actorKey === actorKey);
  const isUnread = own !== undefined && (own.unreadCount > 0 || cursor > own.lastReadSequence);
  const { mutate: acknowledge } = useChange({
    send: (read: { conversationId: string; organizationId: string; actorKey: string; cursor: bigint }, requestId) =>
      acknowledgeChatMessages(read.conversationId, read.organizationId, read.actorKey, read.cursor, requestId),
    // The next message or the next look at the chat tells it again.
    ifUnanswered: "again",
    onSuccess() {
      queryClient.invalidateQueries({ queryKey: chatQueryKeys.conversations });
      invalidateDashboardInboxUnreadSummaries(queryClient);
    },
  });
  useEffect(() => {
    if (!isUnread || !visible || !isPageVisible || cursor === 0n) return;
    acknowledge({ conversationId, organizationId, actorKey, cursor });
  }, [isUnread, visible, isPageVisible, cursor, conversationId, organizationId, actorKey, acknowledge]);

  const update = (change: (snapshot: InboxThreadSnapshot) => InboxThreadSnapshot) =>
    queryClient.setQueryData<InboxThreadSnapshot>(queryKey, (snapshot) => snapshot && change(snapshot));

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
  return messages.findLast(
    ({ actorKey, sequence, deleted }) =>
      ownKeys.includes(actorKey) && !deleted && others.some(({ lastReadSequence }) => lastReadSequence >= sequence),
  )?.id;
}
