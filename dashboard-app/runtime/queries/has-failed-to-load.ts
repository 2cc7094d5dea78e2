import type { UseQueryResult } from "@tanstack/react-query";
import { classifyClientError } from "./classify-client-error";

/**
 * Whether a screen has nothing to show of a query because reading it failed. It stays so while the query is tried again: the
 * notice keeps its place, and the keyboard its button.
 */
export function hasFailedToLoad(
  query: Pick<UseQueryResult, "isLoadingError" | "isPending" | "isPlaceholderData" | "isFetchedAfterMount">,
): boolean {
  return query.isLoadingError || ((query.isPending || query.isPlaceholderData) && query.isFetchedAfterMount);
}

/** Whether there may be something that nobody could read so far. Where the platform refuses to tell, there is nothing. */
export const isLeftUnread = (query: Parameters<typeof hasFailedToLoad>[0] & Pick<UseQueryResult, "error">): boolean =>
  hasFailedToLoad(query) && classifyClientError(query.error) !== "expected";
