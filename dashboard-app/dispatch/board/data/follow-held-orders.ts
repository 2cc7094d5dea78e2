import { createClient } from "@connectrpc/connect";
import type { QueryClient, QueryKey } from "@tanstack/react-query";
import { followFleetOrders } from "#app/orders";
import { followedOnce, orderTransport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

const service = createClient(OrderService, orderTransport);

export type HeldOrders = { orders: Order[] };

/**
 * Named after the service but no method of it: a changed order is written into these lists like into every other, while they
 * are not read anew for it. They may hold thousands of orders and hear of each change by themselves.
 */
export const heldOrdersKey = (organizationId: string): QueryKey => [
  "connect-query",
  { serviceName: OrderService.typeName, heldBy: organizationId },
];

/** Changes that come together are shown together. */
const GATHER_MS = 150;
/** From so many changes on, one reading of the whole lists is quicker. */
const MAX_SINGLE_READS = 40;
/** So long a list waits to be followed before it is read to its end. */
const HEARING_MS = 3_000;

/** Reads each order anew that changes, and nothing else. */
export const heldOrders = followedOnce(beginToFollow);

function beginToFollow(queryClient: QueryClient, organizationId: string) {
  const queryKey = heldOrdersKey(organizationId);
  const stopped = new AbortController();
  const changed = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const hearing = Promise.withResolvers<void>();
  const hearingTimer = setTimeout(hearing.resolve, HEARING_MS);

  const following = {
    isHeard: false,
    /** Comes true as soon as changes are heard, or when that takes too long. */
    heard: hearing.promise,
    /** What changes while lists are read, for each of them. */
    readings: new Set<Order[]>(),
    stop() {
      stopped.abort();
      clearTimeout(timer);
      clearTimeout(hearingTimer);
      hearing.resolve();
      stopFollowing();
    },
  };

  const versionOf = (id: string) =>
    queryClient
      .getQueriesData<HeldOrders>({ queryKey })
      .flatMap(([, list]) => list?.orders ?? [])
      .find((order) => order.id === id)?.etag;

  async function flush(): Promise<void> {
    timer = undefined;
    const ids = [...changed];
    changed.clear();
    if (ids.length > MAX_SINGLE_READS) return reload();
    const read = await Promise.allSettled(ids.map((id) => service.getOrder({ id }, { signal: stopped.signal })));
    if (stopped.signal.aborted) return;
    const found = read.flatMap((result) => (result.status === "fulfilled" && result.value.order) || []);
    for (const news of following.readings) news.push(...found);
    queryClient.setQueriesData<HeldOrders>({ queryKey }, (list) => list && withOrders(list, found));
    // An order that can no longer be read has left the fleet.
    if (found.length < ids.length) reload();
  }

  function reload(): void {
    following.isHeard = true;
    hearing.resolve();
    void queryClient.invalidateQueries({ queryKey });
  }

  const stopFollowing = followFleetOrders({
    organizationId,
    onMissed: reload,
    onChange({ orderId, version }) {
      if (version && version === versionOf(orderId)) return;
      changed.add(orderId);
      timer ??= setTimeout(flush, GATHER_MS);
    },
  });
  return following;
}

export function withOrders({ orders }: HeldOrders, changed: readonly Order[]): HeldOrders {
  const byId = new Map([...orders, ...changed].map((order) => [order.id, order]));
  return { orders: [...byId.values()] };
}
