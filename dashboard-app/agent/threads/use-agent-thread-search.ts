import { useQuery } from "@tanstack/react-query";
import { useDebouncedValue } from "#app/runtime";
import type { AgentThreadSummary } from "#sdk/agent";
import { searchAgentThreads } from "./thread-client";
import { type AgentOwner, agentThreadQueryKeys } from "./use-agent-thread-summary";

const DEBOUNCE_MS = 250;
const STALE_MS = 15_000;

type Options = AgentOwner & { query: string; threads: readonly AgentThreadSummary[] };

/** Chats that hold a text: at once among those in the list, then among all. */
export function useAgentThreadSearch({ organizationId, userId, query, threads }: Options) {
  const text = query.trim();
  const settled = useDebouncedValue(text, DEBOUNCE_MS);
  const search = useQuery({
    queryKey: agentThreadQueryKeys.search({ organizationId, userId }, settled),
    queryFn: ({ signal }) => searchAgentThreads(settled, signal),
    enabled: settled.length >= 2,
    staleTime: STALE_MS,
    retry: false,
    meta: { silent: true },
  });
  const isCurrent = settled === text;
  const local = threads.filter(({ title, lastMessagePreview }) =>
    `${title}\n${lastMessagePreview}`.toLowerCase().includes(text.toLowerCase()),
  );
  const found = (isCurrent && search.data?.threads) || [];
  // A chat of the list is the newer record: it may just have been renamed.
  const more = found
    .filter(({ id }) => !local.some((thread) => thread.id === id))
    .map((thread) => threads.find(({ id }) => id === thread.id) ?? thread);
  return {
    active: text !== "",
    results: text ? [...local, ...more] : [],
    searching: text.length >= 2 && (!isCurrent || search.isFetching),
  };
}
