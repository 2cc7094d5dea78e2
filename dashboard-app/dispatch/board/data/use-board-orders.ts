import { createClient } from "@connectrpc/connect";
import {
  type QueryClient,
  type QueryFunctionContext,
  type QueryKey,
  useQuery,
  useQueryClient,
} from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { orderTransport, pagesByOffset, wholeList } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { belongsOnBoard } from "../rules/board-orders";
import { followBoardOrders } from "./follow-board-orders";

const orders = createClient(OrderService, orderTransport);

type BoardOrders = { orders: Order[] };
const NO_ORDERS: Order[] = [];

/**
 * Named after the service but no method of it: a changed order is written into the board like into every other list, while
 * the board is not read anew for it. It may hold thousands of orders and hears of each change by itself.
 */
const boardOrdersKey = (organizationId: string): QueryKey => [
  "connect-query",
  { serviceName: OrderService.typeName, board: organizationId },
];

const UNHEARD_REFRESH_MS = 60_000;

/** Every order that the fleet has to see to, as it stands now. */
export function useBoardOrders(organizationId: string) {
  const queryClient = useQueryClient();
  const queryKey = useMemo(() => boardOrdersKey(organizationId), [organizationId]);
  const query = useQuery({
    queryKey,
    queryFn: readBoard,
    enabled: organizationId !== "",
    staleTime: UNHEARD_REFRESH_MS,
    refetchOnReconnect: "always",
    structuralSharing: keepUnchanged,
    meta: { silent: true, followsEachOrder: true },
  });

  useEffect(() => {
    if (!organizationId) return;
    return followBoardOrders({
      organizationId,
      versionOf: (id) => findOrder(queryClient, queryKey, id)?.etag,
      readOrder: async (id, signal) => (await orders.getOrder({ id }, { signal })).order,
      put: (changed) =>
        queryClient.setQueryData<BoardOrders>(queryKey, (board) => board && { orders: merge(board.orders, changed) }),
      reload: () => void queryClient.invalidateQueries({ queryKey }),
    });
  }, [organizationId, queryClient, queryKey]);

  const held = query.data?.orders ?? NO_ORDERS;
  const active = useMemo(() => held.filter((order) => belongsOnBoard(order, organizationId)), [held, organizationId]);
  return { ...query, orders: active };
}

/** An order of the same version is the same record, so that only cards that changed are drawn again. */
function keepUnchanged(before: unknown, after: unknown): BoardOrders {
  const held = new Map((before as BoardOrders | undefined)?.orders.map((order) => [order.id, order]));
  const { orders: current } = after as BoardOrders;
  return {
    orders: current.map((order) => (held.get(order.id)?.etag === order.etag ? (held.get(order.id) ?? order) : order)),
  };
}

const findOrder = (queryClient: QueryClient, queryKey: QueryKey, id: string) =>
  queryClient.getQueryData<BoardOrders>(queryKey)?.orders.find((order) => order.id === id);

function merge(held: readonly Order[], changed: readonly Order[]): Order[] {
  const byId = new Map(held.map((order) => [order.id, order]));
  for (const order of changed) byId.set(order.id, order);
  return [...byId.values()];
}

async function readBoard(query: QueryFunctionContext): Promise<BoardOrders> {
  const { signal } = query;
  const pages = pagesByOffset((page) => orders.listOrders({ activeOnly: true, ...page }, { signal }));
  return { orders: (await wholeList("orders", pages, query)).orders };
}
