/*
 * Loads the unread counts of the signed-in user and marks them stale when a watched topic, the
 * foreground or the network gives reason to. Nothing is fetched or watched until the organization
 * and the user are both known and the caller has enabled it.
 */
import { type QueryClient, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { useDashboardPlatform, useOnboardingStatus, useSession } from "#app/runtime";
import { buildChatInboxTopic, buildDispatchQueueTopic } from "#sdk/gateway";
import { notificationInbox } from "./notification-inbox";
import { useTopicRefresh } from "./use-topic-refresh";

const UNREAD_SUMMARY = "dashboard-inbox-unread-summary";
const STALE_MS = 30_000;

/**
 * Matches by the first part of the key, so the summaries of every organization and user in this
 * cache are invalidated together.
 */
export const invalidateDashboardInboxUnreadSummaries = (queryClient: QueryClient): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: [UNREAD_SUMMARY] });

type UnreadOptions = { enabled?: boolean; watchDispatchQueue?: boolean };

/** How much waits in the inbox, kept up to date. */
export function useDashboardInboxUnreadSummary({ enabled = true, watchDispatchQueue = false }: UnreadOptions = {}) {
  const queryClient = useQueryClient();
  const { lifecycle } = useDashboardPlatform();
  // `||` also turns an empty id into undefined, which keeps `isActive` false.
  const organizationId = useOnboardingStatus().data?.activeOrganizationId || undefined;
  const userId = useSession().data?.user.id;
  const isActive = enabled && organizationId !== undefined && userId !== undefined;
  // The "none" parts only fill the key while an id is missing; the query is disabled then.
  const query = useQuery({
    queryKey: [UNREAD_SUMMARY, organizationId ?? "none", userId ?? "none"],
    queryFn: ({ signal }) => notificationInbox.getNotificationUnreadSummary(signal),
    enabled: isActive,
    staleTime: STALE_MS,
    retry: false,
    meta: { silent: true },
  });

  const refresh = () => invalidateDashboardInboxUnreadSummaries(queryClient);
  // Hooks must run on every render, so an inactive state passes an undefined topic instead of
  // skipping the call.
  useTopicRefresh(isActive ? buildChatInboxTopic(organizationId, userId) : undefined, refresh);
  useTopicRefresh(isActive && watchDispatchQueue ? buildDispatchQueueTopic(organizationId) : undefined, refresh);
  useEffect(() => {
    if (!isActive) return;
    const reload = () => void invalidateDashboardInboxUnreadSummaries(queryClient);
    const stops = [lifecycle.onForeground(reload), lifecycle.onNetworkAvailable(reload)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [isActive, lifecycle, queryClient]);

  // After a failed refetch the query can still hold old data, yet `totalUnread` becomes 0, while
  // the spread `data` keeps the old counts.
  return { ...query, organizationId, userId, totalUnread: query.error ? 0 : (query.data?.totalUnread ?? 0) };
}
