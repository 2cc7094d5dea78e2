/*
 * Loads the user's support conversations through a cached query and keeps them fresh. The first
 * hook reads and polls the list; the second subscribes to inbox events and invalidates the same
 * query key, which makes the first one fetch again.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { hasFailedToLoad } from "#app/runtime/queries";
import { chatQueryKeys } from "#app/support-chat/client";
import { subscribeChatInboxInvalidations } from "#app/support-chat/live";
import { ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { listMySupportConversations, useSupportChatContext } from "../session";
import { toSupportConversationItem } from "./conversation-list";

/**
 * One minute; new messages still show up this way when no live connection exists.
 */
const REFETCH_MS = 60_000;

type ListInputs = { userId: string; accountScopeKey: string; enabled: boolean };

/** The user's conversations with support. */
export function useSupportConversationList({ userId, accountScopeKey, enabled }: ListInputs) {
  const { clients } = useSupportChatContext();
  const query = useQuery({
    queryKey: chatQueryKeys.supportConversations(accountScopeKey),
    queryFn: ({ signal }) => listMySupportConversations(clients.conversation, { signal }),
    enabled: enabled && userId !== "",
    refetchInterval: REFETCH_MS,
    retry: 1,
    meta: { silent: true },
  });
  const { data, isLoading, refetch } = query;
  // Kept between renders until the data or user changes. Before the first load it is an empty
  // list, so canStartNew is then true.
  const items = useMemo(
    () => (data ?? []).map((conversation) => toSupportConversationItem(conversation, userId)),
    [data, userId],
  );
  return {
    items,
    loading: isLoading,
    error: hasFailedToLoad(query),
    refetch,
    /** A question that is still open is continued rather than asked again. */
    canStartNew: !items.some(({ status }) => status === ConversationStatus.ACTIVE),
  };
}

/**
 * The subscription needs all of these and an active organization; if one is missing, none is
 * opened.
 */
type RealtimeInputs = { active: boolean; visible: boolean; userId: string; accountScopeKey: string };

/** Reads the list anew whenever something happens in the user's conversations. */
export function useSupportConversationListRealtime({ active, visible, userId, accountScopeKey }: RealtimeInputs): void {
  const { config, getGatewayOptions } = useSupportChatContext();
  const organizationId = config.useSessionState().activeOrganizationId;
  const queryClient = useQueryClient();
  useEffect(() => {
    if (!active || !visible || !userId || !organizationId) return;
    // Must be built from the same scope key as the list query, or the invalidation would miss it.
    const queryKey = chatQueryKeys.supportConversations(accountScopeKey);
    const refresh = () => queryClient.invalidateQueries({ queryKey });
    // The returned value is the effect's cleanup and ends the subscription when a dependency
    // changes. Building the gateway options can throw, for instance without an address; that is
    // reported, and the widget goes on without live updates.
    try {
      return subscribeChatInboxInvalidations(getGatewayOptions(), { organizationId, userId }, refresh, {
        onAttemptFailed: (error) => config.reportRealtimeError?.(error),
      });
    } catch (error) {
      config.reportRealtimeError?.(error);
    }
  }, [active, visible, userId, organizationId, accountScopeKey, queryClient, config, getGatewayOptions]);
}
