import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { pagesByOffset, orderTransport as transport, wholeList } from "#app/runtime";
import { OrderService, type RichOrder } from "#sdk/gen/orders/v1/order_pb";

const orders = createClient(OrderService, transport);
const NO_ORDERS: RichOrder[] = [];
const REFRESH_MS = 60_000;

/** The orders of the marketplace that suit this fleet or driver, and the key under which the list is kept. */
export function useAvailableOrders(organizationId: string) {
  const input = { organizationId };
  const schema = OrderService.method.listAvailableOrders;
  const queryKey = createConnectQueryKey({ schema, input, transport, cardinality: "finite" });
  const query = useQuery({
    queryKey,
    queryFn: (context) => {
      const { signal } = context;
      const pages = pagesByOffset((page) => orders.listAvailableOrders({ ...input, ...page }, { signal }));
      return wholeList("richOrders", pages, context);
    },
    enabled: organizationId !== "",
    staleTime: 0,
    refetchInterval: REFRESH_MS,
    meta: { silent: true },
  });
  return { ...query, richOrders: query.data?.richOrders ?? NO_ORDERS, queryKey };
}
