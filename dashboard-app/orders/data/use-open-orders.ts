import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { orderTransport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

const client = createClient(OrderService, orderTransport);
const listOrdersKey = createConnectQueryKey({ schema: OrderService.method.listOrders, cardinality: undefined });

const PAGE_SIZE = 100;

async function readOpenOrders(signal: AbortSignal): Promise<Order[]> {
  const found: Order[] = [];
  for (;;) {
    const page = await client.listOrders({ activeOnly: true, offset: found.length, limit: PAGE_SIZE }, { signal });
    found.push(...page.orders);
    if (page.orders.length === 0 || found.length >= page.total) return found;
  }
}

/** All open orders of the workspace, for questions before a driver or a vehicle leaves it. */
export const useOpenOrders = (enabled: boolean) =>
  useQuery({
    queryKey: [...listOrdersKey, "open"],
    queryFn: ({ signal }) => readOpenOrders(signal),
    enabled,
    staleTime: 0,
    meta: { silent: true },
  });
