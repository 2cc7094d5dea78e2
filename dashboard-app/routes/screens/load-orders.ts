import { type OrdersQueryParams, ordersQueryOf, prefetchOrders } from "#app/orders";
import type { RouterContext } from "../guards/router-context";
import { ordersSearch } from "../search";

type PageLoad = { context: Pick<RouterContext, "queryClient">; location: { searchStr: string } };

/** Asks for a page's orders while its code is still on the way. */
export const loadOrders =
  (params: OrdersQueryParams = {}) =>
  ({ context, location }: PageLoad): void => {
    const view = ordersSearch(new URLSearchParams(location.searchStr));
    // The page itself says what went wrong.
    prefetchOrders(context.queryClient, { ...ordersQueryOf(view), ...params });
  };
