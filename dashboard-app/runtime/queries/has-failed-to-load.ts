import type { UseQueryResult } from "@tanstack/react-query";

/**
 * Whether a screen has nothing to show of a query because reading it failed. It stays so while the query is tried again: the
 * notice keeps its place, and the keyboard its button.
 */
export function hasFailedToLoad(
  query: Pick<UseQueryResult, "isLoadingError" | "isPending" | "isFetchedAfterMount">,
): boolean {
  return query.isLoadingError || (query.isPending && query.isFetchedAfterMount);
}
