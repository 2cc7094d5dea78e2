/*
 * Wraps the payouts client in two queries, a paged list and the details of one payout, both keyed
 * by organization. List entries become views here, while details arrive already converted by the
 * client. Besides the query library's own focus and reconnect reads, both listen to the platform's
 * lifecycle signals.
 */
import { type RefetchOptions, useInfiniteQuery, useQuery } from "@tanstack/react-query";
import { useEffect } from "react";
import { useDashboardPlatform } from "#app/runtime";
import { type PayoutStatusFilter, toPayoutView } from "../rules/payout-view";
import { type WorkspacePayoutsClient, workspacePayoutDetailKey, workspacePayoutsListKey } from "./workspace-payouts";

/** Money moves while nobody looks: whoever comes back reads anew. */
const READ_ON_RETURN = { refetchOnWindowFocus: "always", refetchOnReconnect: "always" } as const;

/**
 * Subscribes while the component is mounted. The cleanup stops both subscriptions, also before
 * subscribing anew when lifecycle or refetch changes.
 */
function useRefetchOnReturn(refetch: (options: RefetchOptions) => unknown) {
  const { lifecycle } = useDashboardPlatform();
  useEffect(() => {
    // The window's own focus may have begun a read already.
    const reload = () => void refetch({ cancelRefetch: false });
    const stops = [lifecycle.onForeground(reload), lifecycle.onNetworkAvailable(reload)];
    return () => {
      for (const stop of stops) stop();
    };
  }, [lifecycle, refetch]);
}

export function usePayouts(client: WorkspacePayoutsClient, filter: PayoutStatusFilter) {
  const query = useInfiniteQuery({
    queryKey: workspacePayoutsListKey(client.organizationId, filter),
    // The first call passes the empty initial page param and so starts at the top. An answer with
    // hasMore and the cursor "po-25" gives next "po-25"; if either is missing, next is undefined.
    queryFn: async ({ pageParam, signal }) => {
      const { payouts, hasMore, nextStartingAfter } = await client.page(pageParam, signal, filter);
      return { payouts: payouts.map(toPayoutView), next: hasMore && nextStartingAfter ? nextStartingAfter : undefined };
    },
    initialPageParam: "",
    // Undefined ends the paging: hasNextPage turns false and the list hides its button.
    getNextPageParam: ({ next }) => next,
    ...READ_ON_RETURN,
    meta: { silent: true },
  });
  useRefetchOnReturn(query.refetch);
  return query;
}

export function usePayoutDetails(client: WorkspacePayoutsClient, payoutId: string) {
  const query = useQuery({
    queryKey: workspacePayoutDetailKey(client.organizationId, payoutId),
    queryFn: ({ signal }) => client.details(payoutId, signal),
    refetchOnMount: "always",
    ...READ_ON_RETURN,
    meta: { silent: true },
  });
  useRefetchOnReturn(query.refetch);
  return query;
}
