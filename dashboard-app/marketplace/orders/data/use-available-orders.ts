import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { orderTransport as transport } from "#app/runtime";
import { OrderService, type RichOrder } from "#sdk/gen/orders/v1/order_pb";

const { listAvailableOrders } = OrderService.method;
const NO_ORDERS: RichOrder[] = [];
const MAX_ORDERS = 100;
const REFRESH_MS = 60_000;

/** The orders of the marketplace that suit this fleet or driver, and the key under which the list is kept. */
export function useAvailableOrders(organizationId: string) {
  const input = { organizationId, limit: MAX_ORDERS };
  const query = useQuery(listAvailableOrders, input, {
    transport,
    enabled: organizationId !== "",
    staleTime: 0,
    refetchInterval: REFRESH_MS,
    meta: { silent: true },
  });
  return {
    ...query,
    richOrders: query.data?.richOrders ?? NO_ORDERS,
    queryKey: createConnectQueryKey({ schema: listAvailableOrders, input, transport, cardinality: "finite" }),
  };
}
