import { followFleetOrders } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

export type FollowBoardOptions = {
  organizationId: string;
  /** The version of an order that the board shows. */
  versionOf(orderId: string): string | undefined;
  readOrder(orderId: string, signal: AbortSignal): Promise<Order | undefined>;
  put(orders: Order[]): void;
  reload(): void;
};

/** Changes that come together are shown together. */
const GATHER_MS = 150;
/** From so many changes on, one reading of the whole board is quicker. */
const MAX_SINGLE_READS = 40;

/** Reads each order anew that changes, and nothing else. Returns the function that ends it. */
export function followBoardOrders(options: FollowBoardOptions): () => void {
  const { organizationId, versionOf, readOrder, put, reload } = options;
  const stopped = new AbortController();
  const changed = new Set<string>();
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function flush(): Promise<void> {
    timer = undefined;
    const ids = [...changed];
    changed.clear();
    if (ids.length > MAX_SINGLE_READS) return void reload();
    const read = await Promise.allSettled(ids.map((id) => readOrder(id, stopped.signal)));
    if (stopped.signal.aborted) return;
    const found = read.flatMap((result) => (result.status === "fulfilled" && result.value ? result.value : []));
    if (found.length > 0) put(found);
    // An order that can no longer be read has left the fleet.
    if (found.length < ids.length) reload();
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
  return () => {
    stopped.abort();
    clearTimeout(timer);
    stopFollowing();
  };
}
