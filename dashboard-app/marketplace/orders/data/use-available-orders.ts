import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery as useRpcQuery } from "@connectrpc/connect-query";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { readOrderChange } from "#app/orders";
import { pagesByOffset, type ToldChanges, orderTransport as transport, wholeList } from "#app/runtime";
import { type ListAvailableOrdersResponse, OrderService, type RichOrder } from "#sdk/gen/orders/v1/order_pb";
import { newsOfOrders } from "../rules/news-of-orders";

const orders = createClient(OrderService, transport);
const NO_ORDERS: RichOrder[] = [];
const REFRESH_MS = 60_000;

type AvailableOrders = ListAvailableOrdersResponse & { wholeAtMs?: number };

/** How many orders of the marketplace suit this fleet, for screens that show no more of them. */
export const useAvailableOrderCount = (organizationId: string) =>
  useRpcQuery(
    OrderService.method.listAvailableOrders,
    { organizationId, offset: 0, limit: 1 },
    {
      transport,
      enabled: organizationId !== "",
      select: ({ total }) => total,
      refetchInterval: REFRESH_MS,
      meta: { silent: true },
    },
  );

/** The orders of the marketplace that suit this fleet or driver, and the key under which the list is kept. */
export function useAvailableOrders(organizationId: string) {
  const queryClient = useQueryClient();
  const input = { organizationId };
  const schema = OrderService.method.listAvailableOrders;
  const queryKey = createConnectQueryKey({ schema, input, transport, cardinality: "finite" });
  const readPages = (signal?: AbortSignal) =>
    pagesByOffset((page) => orders.listAvailableOrders({ ...input, ...page }, { signal }));
  const query = useQuery({
    queryKey,
    queryFn: async (context): Promise<AvailableOrders> => {
      const wholeAtMs = performance.now();
      return { ...(await wholeList("richOrders", readPages(context.signal), context)), wholeAtMs };
    },
    enabled: organizationId !== "",
    staleTime: 0,
    refetchInterval: REFRESH_MS,
    meta: { silent: true },
  });

  /** Brings the list up to date after events: it reads what they name, and all once a minute. */
  async function refresh(told: ToldChanges): Promise<unknown> {
    const state = queryClient.getQueryState<AvailableOrders>(queryKey);
    const { richOrders = [], wholeAtMs = Number.NEGATIVE_INFINITY } = state?.data ?? {};
    const isKnown = state?.fetchStatus === "idle" && performance.now() - wholeAtMs < REFRESH_MS;
    if (!told || !isKnown) return query.refetch();
    const changedIds = told.flatMap((payload) => readOrderChange(payload)?.orderId ?? []);
    try {
      const now = await wholeList("richOrders", newsOfOrders(readPages(), richOrders, changedIds));
      queryClient.setQueryData<AvailableOrders>(queryKey, (held) => held && { ...held, ...now });
    } catch {
      await query.refetch();
    }
  }

  return { ...query, richOrders: query.data?.richOrders ?? NO_ORDERS, queryKey, refresh };
}
