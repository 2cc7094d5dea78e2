import { type Query, QueryClient } from "@tanstack/react-query";
import { isUnanswered } from "./classify-client-error";
import { queryRetryDelay } from "./retry-delay";

const LONGEST_PAUSE_MS = 30_000;
/** The pauses go on from those between the tries of a single reading. */
const FIRST_PAUSE = 2;

/**
 * Reads what is on the screen again once the platform is back, if it could not be read meanwhile. Until then a single request
 * goes ahead now and then, unseen: notices stay as they are, and the platform has no crowd at its door.
 */
export function readWhenBack(client: QueryClient): void {
  const scout = new QueryClient();
  const findUnread = () => client.getQueryCache().findAll({ type: "active", predicate: isUnread });
  let isWaiting = false;

  async function wait(): Promise<void> {
    isWaiting = true;
    for (let round = 0; findUnread().length > 0; round++) {
      await new Promise((resolve) => setTimeout(resolve, queryRetryDelay(FIRST_PAUSE + round, LONGEST_PAUSE_MS)));
      const unread = findUnread();
      // A service that fails for good must not stand in the way of the others.
      const next = unread[round % unread.length];
      if (next && (await isAnswered(next))) await client.refetchQueries({ type: "active", predicate: isUnread });
    }
    isWaiting = false;
  }

  async function isAnswered(query: Query): Promise<boolean> {
    const { options, queryKey, state } = query;
    // A list that was read page by page keeps its length.
    const pages = Object(state.data).pages?.length;
    const request = { ...options, queryKey, pages, retry: false, gcTime: 0 };
    try {
      // The answer counts: what is begun by asking is not begun twice.
      query.setData(await scout.fetchQuery(request), { manual: true });
      return true;
    } catch (error) {
      return !isUnanswered(error);
    }
  }

  client.getQueryCache().subscribe((event) => {
    if (event.type === "updated" && event.action.type === "error" && !isWaiting) wait();
  });
}

const isUnread = ({ state }: Query): boolean =>
  state.error !== null && state.fetchStatus === "idle" && isUnanswered(state.error);
