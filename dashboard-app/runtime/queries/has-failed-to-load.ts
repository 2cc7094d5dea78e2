import type { UseQueryResult } from "@tanstack/react-query";
import { classifyClientError, isTimeUp } from "./classify-client-error";

/**
 * Whether a screen has nothing to show of a query because reading it failed. It stays so while the query is tried again: the
 * notice keeps its place, and the keyboard its button. A platform that lets a whole reading wait is told of at once, though the
 * query still tries.
 */
export function hasFailedToLoad(
  query: Pick<
    UseQueryResult,
    "isLoadingError" | "isPending" | "isPlaceholderData" | "isFetchedAfterMount" | "failureReason"
  >,
): boolean {
  if (query.isLoadingError) return true;
  const hasNothing = query.isPending || query.isPlaceholderData;
  return hasNothing && (query.isFetchedAfterMount || isTimeUp(query.failureReason));
}

/** Whether there may be something that nobody could read so far. Where the platform refuses to tell, there is nothing. */
export const isLeftUnread = (query: Parameters<typeof hasFailedToLoad>[0] & Pick<UseQueryResult, "error">): boolean =>
  hasFailedToLoad(query) && classifyClientError(query.error) !== "expected";
