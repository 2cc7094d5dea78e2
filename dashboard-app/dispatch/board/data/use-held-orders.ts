import type { CallOptions } from "@connectrpc/connect";
import { keepPreviousData, type QueryFunctionContext, useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import { pagesByOffset, wholeList } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type HeldOrders, heldOrders, heldOrdersKey, withOrders } from "./follow-held-orders";

type OrdersPage = { orders: Order[]; total: number };

export type HeldOrdersList = {
  organizationId: string;
  /** Tells the list from others. */
  name: readonly string[];
  readPage(part: { offset: number; limit: number }, options: CallOptions): Promise<OrdersPage>;
};

const UNHEARD_REFRESH_MS = 60_000;

/**
 * A whole list of a fleet's orders, as they stand now. It also gets whatever order changes, so whoever shows it looks which of
 * them belong there.
 */
export function useHeldOrders(list: HeldOrdersList, options: { keepPreviousData?: boolean } = {}) {
  const { organizationId, name } = list;
  const queryClient = useQueryClient();
  const query = useQuery({
    queryKey: [...heldOrdersKey(organizationId), ...name],
    queryFn: (context) => readList(list, context),
    enabled: organizationId !== "",
    staleTime: UNHEARD_REFRESH_MS,
    refetchOnReconnect: "always",
    structuralSharing: keepUnchanged,
    placeholderData: options.keepPreviousData ? keepPreviousData : undefined,
    meta: { silent: true, followsEachOrder: true },
  });
  useEffect(() => heldOrders.follow(queryClient, organizationId), [organizationId, queryClient]);
  return query;
}

async function readList(
  { organizationId, readPage }: HeldOrdersList,
  query: QueryFunctionContext,
): Promise<HeldOrders> {
  const { client, signal } = query;
  const pages = () => pagesByOffset((part) => readPage(part, { signal }));
  const following = () => heldOrders.find(client, organizationId);
  if (!following()?.isHeard) {
    // What has changed before anybody listens is in no event. So the first page shows at once, and all is read then.
    await wholeList("orders", firstOf(pages()), query);
    await following()?.heard;
  }
  const news: Order[] = [];
  const readings = following()?.readings;
  readings?.add(news);
  try {
    return withOrders(await wholeList("orders", pages(), query), news);
  } finally {
    readings?.delete(news);
  }
}

async function* firstOf<Page>(pages: AsyncIterable<Page>): AsyncGenerator<Page> {
  for await (const page of pages) {
    yield page;
    return;
  }
}

/** An order of the same version is the same record, so that only cards that changed are drawn again. */
function keepUnchanged(before: unknown, after: unknown): HeldOrders {
  const held = before as HeldOrders | undefined;
  const byId = new Map(held?.orders.map((order) => [order.id, order]));
  const orders = (after as HeldOrders).orders.map((order) => {
    const known = byId.get(order.id);
    return known?.etag === order.etag ? known : order;
  });
  const isSame = orders.length === held?.orders.length && orders.every((order, index) => order === held.orders[index]);
  return isSame ? held : { orders };
}
