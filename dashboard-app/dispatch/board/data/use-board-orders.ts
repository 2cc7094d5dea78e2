import { createClient } from "@connectrpc/connect";
import { type QueryClient, type QueryKey, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect, useMemo } from "react";
import { orderTransport } from "#app/runtime";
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

const PAGE_SIZE = 100;
/** Pages overlap, so that none is missed when orders ahead of it are finished meanwhile. */
const PAGE_STEP = 95;
const PARALLEL_PAGES = 4;
const UNHEARD_REFRESH_MS = 60_000;

/** Every order that the fleet has to see to, as it stands now. */
export function useBoardOrders(organizationId: string) {
  const queryClient = useQueryClient();
  const queryKey = useMemo(() => boardOrdersKey(organizationId), [organizationId]);
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => readBoard(queryClient, queryKey, signal),
    enabled: organizationId !== "",
    staleTime: UNHEARD_REFRESH_MS,
    refetchOnReconnect: "always",
    structuralSharing: keepUnchanged,
    meta: { silent: true },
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

async function readBoard(queryClient: QueryClient, queryKey: QueryKey, signal: AbortSignal): Promise<BoardOrders> {
  const readPage = (offset: number) =>
    orders.listOrders({ activeOnly: true, offset, limit: PAGE_SIZE }, { signal }).then((page) => page);
  const first = await readPage(0);
  // The first orders need not wait for the last ones.
  queryClient.setQueryData<BoardOrders>(queryKey, (board) => board ?? { orders: first.orders });
  const offsets = Array.from({ length: pageCount(first.total) - 1 }, (_, index) => (index + 1) * PAGE_STEP);
  const found = [first.orders];
  while (offsets.length > 0) {
    const pages = await Promise.all(offsets.splice(0, PARALLEL_PAGES).map(readPage));
    found.push(...pages.map((page) => page.orders));
  }
  return { orders: merge([], found.flat()) };
}

const pageCount = (total: number) => (total <= PAGE_SIZE ? 1 : Math.ceil((total - PAGE_SIZE) / PAGE_STEP) + 1);
