/*
 * Seeds the query cache by hand with two orders, one list page and an extra read for each order,
 * then changes only the first order. The order of the checks matters: the new notes are looked for
 * before the sync is awaited, the stale marks after it. The second order is the control, which
 * must stay fresh until everything is invalidated.
 */
import { create } from "@bufbuild/protobuf";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { expect, it } from "vitest";
import { createDashboardQueryClient, orderTransport as transport } from "#app/runtime";
import {
  GetOrderResponseSchema,
  ListOrdersResponseSchema,
  OrderSchema,
  OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import { invalidateOrderQueries, syncOrderAfterMutation } from "./order-cache";
import { orderQueryKeys } from "./order-query-keys";

it("shows a changed order everywhere at once and marks what may have changed with it", async () => {
  const queryClient = createDashboardQueryClient();
  const { getOrder, listOrders } = OrderService.method;
  const key = (id: string) =>
    createConnectQueryKey({ schema: getOrder, transport, cardinality: "finite", input: { id } });
  const page = (offset: number) =>
    createConnectQueryKey({ schema: listOrders, transport, cardinality: "finite", input: { offset } });
  // Not a generated key, so only the order id in its hash lets the invalidation find it.
  const constraints = (id: string) => orderQueryKeys.waypointConstraints(id, "w1", "1");
  const first = create(OrderSchema, { id: "o1", notes: "old" });
  const second = create(OrderSchema, { id: "o2", notes: "old" });

  queryClient.setQueryData(key("o1"), create(GetOrderResponseSchema, { order: first }));
  queryClient.setQueryData(key("o2"), create(GetOrderResponseSchema, { order: second }));
  queryClient.setQueryData(page(0), create(ListOrdersResponseSchema, { orders: [first, second], total: 2 }));
  for (const id of ["o1", "o2"]) queryClient.setQueryData(constraints(id), {});

  // Not awaited yet: an async function runs up to its first await at once, so the cache is already
  // written when the call returns.
  const synced = syncOrderAfterMutation({ queryClient, order: create(OrderSchema, { id: "o1", notes: "new" }) });
  expect(queryClient.getQueryData(key("o1"))?.order?.notes).toBe("new");
  expect(queryClient.getQueryData(page(0))?.orders.map(({ notes }) => notes)).toEqual(["new", "old"]);

  await synced;
  const isStale = (queryKey: readonly unknown[]) => queryClient.getQueryState(queryKey)?.isInvalidated;
  expect([key("o1"), constraints("o1"), page(0)].map(isStale)).toEqual([true, true, true]);
  // Sharing a list page with o1 does not make these stale, since neither hash contains "o1" in
  // quotes.
  expect([key("o2"), constraints("o2")].map(isStale)).toEqual([false, false]);

  await invalidateOrderQueries(queryClient);
  expect(isStale(key("o2"))).toBe(true);
});
