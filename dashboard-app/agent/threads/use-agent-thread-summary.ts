/*
 * Loads a user's chats through React Query and defines the cache keys that the list and the search
 * share. The keys start with a fixed word, followed by the organization and the user, so the short
 * keys match the entries of all owners when something is invalidated.
 */
import { type QueryClient, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { listAgentThreads } from "./thread-client";

const ATTENTION = "dispatch-agent-attention";
const SEARCH = "dispatch-agent-search";
const STALE_MS = 15_000;

export type AgentOwner = { organizationId: string | null | undefined; userId: string | null | undefined };

export const agentThreadQueryKeys = {
  summaries: [ATTENTION] as const,
  // Null, undefined and an empty ID all become "none", so the key keeps its three places. The
  // thread actions write to this same key.
  summary: ({ organizationId, userId }: AgentOwner) => [ATTENTION, organizationId || "none", userId || "none"] as const,
  searches: [SEARCH] as const,
  search: ({ organizationId, userId }: AgentOwner, query: string) =>
    [SEARCH, organizationId || "none", userId || "none", query] as const,
};

export const invalidateAgentThreadSummaries = (queryClient: QueryClient): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: agentThreadQueryKeys.summaries });

type Options = AgentOwner & { enabled?: boolean; reconcileOnLifecycle?: boolean };

/** A user's chats with the agent, and how many of them wait for him. */
export function useAgentThreadSummary({ enabled = true, reconcileOnLifecycle = false, ...owner }: Options) {
  const queryClient = useQueryClient();
  // Without both IDs nothing is loaded, even where `enabled` is true.
  const isActive = enabled && Boolean(owner.organizationId && owner.userId);
  const query = useQuery({
    queryKey: agentThreadQueryKeys.summary(owner),
    queryFn: ({ signal }) => listAgentThreads(signal),
    enabled: isActive,
    staleTime: STALE_MS,
    retry: false,
    meta: { silent: true },
  });

  useEffect(() => {
    // Listens only while the option is on, the query is active and a platform with a lifecycle
    // exists. Coming to the foreground or back online then reloads the chats.
    const lifecycle = reconcileOnLifecycle && isActive ? getOptionalDashboardPlatform()?.lifecycle : undefined;
    if (!lifecycle) return;
    const reload = () => void invalidateAgentThreadSummaries(queryClient);
    const stops = [lifecycle.onForeground(reload), lifecycle.onNetworkAvailable(reload)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [reconcileOnLifecycle, isActive, queryClient]);

  // After an error the count is 0, even if an earlier answer is still in `data`.
  return { ...query, attentionCount: query.error ? 0 : (query.data?.attentionCount ?? 0) };
}
