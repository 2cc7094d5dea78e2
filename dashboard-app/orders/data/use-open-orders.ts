/*
 * Gathers the pages of active orders into one plain array under a key that extends the one for
 * order lists. Invalidating the lists therefore reaches it too, whereas withOrder leaves a bare
 * array unchanged, so a changed order shows only after a new read.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { orderTransport, pagesByOffset, wholeList } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";

const client = createClient(OrderService, orderTransport);
const listOrdersKey = createConnectQueryKey({ schema: OrderService.method.listOrders, cardinality: undefined });

async function readOpenOrders(signal: AbortSignal) {
  // Each page request carries the query's signal, so cancelling the query also ends the paging.
  const pages = pagesByOffset((page) => client.listOrders({ activeOnly: true, ...page }, { signal }));
  return (await wholeList("orders", pages)).orders;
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
