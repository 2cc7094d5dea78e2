import type { DescMethodUnary } from "@bufbuild/protobuf";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import type { InfiniteData, Query, QueryClient } from "@tanstack/react-query";
import { reloadQueries } from "#app/runtime";
import { FLEET_GETTING_STARTED_QUERY_KEY } from "#app/runtime/queries";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type ListAvailableOrdersResponse,
  type Order,
  OrderService,
  type RichOrder,
} from "#sdk/gen/orders/v1/order_pb";

const anyOf = (method: DescMethodUnary) => createConnectQueryKey({ schema: method, cardinality: undefined });

const LIST_KEYS = [
  OrderService.method.listOrders,
  OrderService.method.listInternalOrders,
  OrderService.method.listDriverOrders,
  OrderService.method.listAvailableOrders,
  OrderService.method.listCapturedMarketplaceOrders,
].map(anyOf);

const ORDER_KEYS = [
  createConnectQueryKey({ schema: OrderService, cardinality: undefined }),
  anyOf(DispatchService.method.getRichOrder),
  anyOf(DispatchService.method.getOrderDispatchStatus),
];

/** The answers that carry orders, by the names of their fields. */
type OrderHolder = { order?: Order; orders?: Order[]; richOrder?: RichOrder };

const isObject = (value: unknown): value is object => typeof value === "object" && value !== null;

function withOrder(data: unknown, order: Order): unknown {
  if (!isObject(data)) return data;
  if ("pages" in data) {
    const { pages } = data as InfiniteData<unknown>;
    const updated = pages.map((page) => withOrder(page, order));
    return updated.some((page, index) => page !== pages[index]) ? { ...data, pages: updated } : data;
  }
  const holder: OrderHolder = data;
  if (holder.order?.id === order.id) return { ...holder, order };
  if (holder.richOrder?.order?.id === order.id) return { ...holder, richOrder: { ...holder.richOrder, order } };
  if (!holder.orders?.some(({ id }) => id === order.id)) return data;
  return { ...holder, orders: holder.orders.map((held) => (held.id === order.id ? order : held)) };
}

/** Shows an order as it now is on every screen that has it, without asking the platform. */
export function writeOrderToCache(queryClient: QueryClient, order: Order): void {
  for (const queryKey of ORDER_KEYS) {
    queryClient.setQueriesData({ queryKey }, (data: unknown) => withOrder(data, order));
  }
}

/** The same where only lists may show it: what was read for a single order can say more. */
export function writeOrderToLists(queryClient: QueryClient, order: Order): void {
  for (const queryKey of LIST_KEYS) {
    queryClient.setQueriesData({ queryKey }, (data: unknown) => withOrder(data, order));
  }
}

/** Takes an order off the marketplace's lists at once: what moves up later slides under a press that is meant for it. */
export function dropAvailableOrder(queryClient: QueryClient, orderId: string): void {
  const queryKey = anyOf(OrderService.method.listAvailableOrders);
  queryClient.setQueriesData({ queryKey }, (list: ListAvailableOrdersResponse | undefined) =>
    list?.richOrders ? { ...list, richOrders: list.richOrders.filter(({ order }) => order?.id !== orderId) } : list,
  );
}

/** A list that hears of each changed order by itself says so in its `meta`: it may take dozens of requests to read anew. */
const isToBeRead = ({ meta }: Query) => meta?.followsEachOrder !== true;

/** Reads everything anew that hangs on these orders; without ids, on any order. */
export async function invalidateOrderQueries(queryClient: QueryClient, orderIds?: readonly string[]): Promise<void> {
  if (!orderIds) {
    await Promise.all(ORDER_KEYS.map((queryKey) => reloadQueries(queryClient, { queryKey, predicate: isToBeRead })));
    return;
  }
  const ids = orderIds.map((id) => JSON.stringify(id));
  const namesAnOrder = (query: Query) => ids.some((id) => query.queryHash.includes(id));
  await reloadQueries(queryClient, { predicate: namesAnOrder });
}

export async function invalidateOrderLists(queryClient: QueryClient): Promise<void> {
  await Promise.all(LIST_KEYS.map((queryKey) => reloadQueries(queryClient, { queryKey })));
}

export type OrderMutationSync = { queryClient: QueryClient; order?: Order; orderId?: string };

/** After a change: the answer shows at once, then the order and the lists are read anew. */
export async function syncOrderAfterMutation({ queryClient, order, orderId }: OrderMutationSync): Promise<void> {
  if (order) writeOrderToCache(queryClient, order);
  const id = order?.id || orderId;
  await Promise.all([
    invalidateOrderQueries(queryClient, id ? [id] : undefined),
    invalidateOrderLists(queryClient),
    // The first order ends the guide of a new fleet.
    reloadQueries(queryClient, { queryKey: FLEET_GETTING_STARTED_QUERY_KEY }),
  ]);
}

/** The same for callers that do not wait for it. */
export function scheduleOrderMutationSync(sync: OrderMutationSync): void {
  // The change itself has succeeded; queries report their own failures.
  syncOrderAfterMutation(sync).catch(() => {});
}
