import type { InvalidateQueryFilters, QueryClient } from "@tanstack/react-query";

/**
 * Reads data anew after an event. A query that still waits for its very first answer would take that one, though it may
 * have been read before the event: it is asked once more.
 */
export async function reloadQueries(queryClient: QueryClient, filters: InvalidateQueryFilters): Promise<void> {
  const loading = queryClient
    .getQueryCache()
    .findAll(filters)
    .filter(({ state }) => state.data === undefined && state.fetchStatus === "fetching");
  await queryClient.invalidateQueries(filters);
  if (loading.length > 0) await queryClient.invalidateQueries({ predicate: (query) => loading.includes(query) });
}
