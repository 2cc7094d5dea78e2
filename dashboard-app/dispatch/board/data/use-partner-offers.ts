/*
 * Loads the private offers of one organization page by page and flattens them into a single list.
 * Several triggers make it read again: a timer, a return to the window or the network, a resync,
 * and messages on the user's chat inbox topic. The triggers set up in the effect all run the same
 * `reload`, which marks the cached pages as stale, so nothing is patched in by hand.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useInfiniteQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import {
  createGatewayConfig,
  registerResync,
  orderTransport as transport,
  useDashboardPlatform,
  useSession,
  watchGatewayInvalidations,
} from "#app/runtime";
import { useFurtherPages } from "#app/runtime/queries";
import { buildChatInboxTopic } from "#sdk/gateway";
import { type ListCapturedMarketplaceOrdersResponse, type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

const orders = createClient(OrderService, transport);

const PAGE_SIZE = 50;
const REFRESH_MS = 60_000;
/**
 * One shared array, so that `orders` keeps its identity between renders while there is no data.
 */
const NO_ORDERS: Order[] = [];

/**
 * Holds no organization. The query appends it, so invalidating by this prefix reaches the offers
 * of whichever organizations are cached.
 */
const offersKey = createConnectQueryKey({
  schema: OrderService.method.listCapturedMarketplaceOrders,
  transport,
  cardinality: "infinite",
});

/** Where the next page of offers begins; nothing after the last one. */
export function nextOfferOffset(
  last: Pick<ListCapturedMarketplaceOrdersResponse, "orders" | "total">,
  pages: readonly Pick<ListCapturedMarketplaceOrdersResponse, "orders">[],
): number | undefined {
  // With 120 offers, two full pages give 100, which is the next offset; the third brings 20, and
  // 120 of 120 ends it. An empty page ends it too, since the offset would not move and the same
  // page would be asked for forever.
  const loaded = pages.reduce((sum, page) => sum + page.orders.length, 0);
  return last.orders.length > 0 && loaded < last.total ? loaded : undefined;
}

/** Orders that other companies hand to this fleet, and to nobody else. */
export function usePrivateCapturedMarketplaceOrders(organizationId: string) {
  const queryClient = useQueryClient();
  const { lifecycle } = useDashboardPlatform();
  const userId = useSession().data?.user?.id;
  const query = useInfiniteQuery({
    queryKey: [...offersKey, organizationId],
    queryFn: ({ pageParam, signal }) =>
      orders.listCapturedMarketplaceOrders({ privateOnly: true, limit: PAGE_SIZE, offset: pageParam }, { signal }),
    initialPageParam: 0,
    getNextPageParam: nextOfferOffset,
    enabled: organizationId !== "",
    staleTime: 0,
    refetchOnMount: "always",
    refetchOnWindowFocus: "always",
    refetchOnReconnect: "always",
    refetchInterval: REFRESH_MS,
    meta: { silent: true },
  });

  // Needs both ids, because the topic is built from them, and subscribes afresh when either
  // changes.
  useEffect(() => {
    if (!organizationId || !userId) return;
    const reload = () => queryClient.invalidateQueries({ queryKey: offersKey });
    // An offer arrives together with a message about it.
    const topic = buildChatInboxTopic(organizationId, userId);
    const stops = [
      registerResync(topic, reload),
      lifecycle.onForeground(reload),
      lifecycle.onNetworkAvailable(reload),
      watchInbox(topic, reload),
    ];
    // Each registration returned its own stop function; without these calls, old topics would keep
    // triggering reloads.
    return () => {
      for (const stop of stops) stop();
    };
  }, [organizationId, userId, queryClient, lifecycle]);

  // Each offer waits for an answer, so all of them are shown.
  useFurtherPages(query);

  const { data } = query;
  const offers = useMemo(() => data?.pages.flatMap((page) => page.orders) ?? NO_ORDERS, [data]);
  // The total comes from the first page, and is zero until that has loaded.
  return { ...query, orders: offers, total: data?.pages[0]?.total ?? 0 };
}

function watchInbox(topic: string, reload: () => Promise<void>): () => void {
  // If the gateway cannot be configured or watched, the offers still refresh by the other
  // triggers. The empty function keeps the cleanup uniform.
  try {
    return watchGatewayInvalidations(createGatewayConfig(), topic, reload);
  } catch {
    return () => {};
  }
}
