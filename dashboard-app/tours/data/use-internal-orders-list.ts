/*
 * Reads a fleet's own orders, either one page or the whole list, through one query hook. The
 * filter is first filled up to a complete request, which serves both as the cache key and as the
 * message sent. Errors are marked silent in the query's meta, so a screen using the hook has to
 * look at the query's error state itself.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey } from "@connectrpc/connect-query";
import { keepPreviousData, useQuery } from "@tanstack/react-query";
import { pagesByOffset, QUERY_STALE_TIMES, orderTransport as transport, wholeList } from "#app/runtime";
import { type ListInternalOrdersResponse, OrderService, OrderVisibility } from "#sdk/gen/orders/v1/order_pb";

const client = createClient(OrderService, transport);

export type InternalOrdersFilter = {
  /** Counts from 1. */
  page?: number;
  pageSize?: number;
  statusFilter?: string;
  q?: string;
  from?: string;
  to?: string;
  scheduledFrom?: string;
  scheduledTo?: string;
  visibilityFilter?: OrderVisibility;
  unassignedOnly?: boolean;
  unscheduledOnly?: boolean;
  activeOnly?: boolean;
  packageExceptionsOnly?: boolean;
  /** Reads page after page until all orders are there. */
  allPages?: boolean;
};

/**
 * Page 3 with 10 per page starts at offset 20; page 0 would give -10 and is raised to 0. Filling
 * in the defaults means that a filter left out and one set to its default share a cache entry.
 */
export const internalOrdersRequest = ({ page, pageSize = 10, ...filter }: Omit<InternalOrdersFilter, "allPages">) => ({
  offset: page === undefined ? 0 : Math.max(0, (page - 1) * pageSize),
  limit: pageSize,
  statusFilter: filter.statusFilter ?? "",
  q: filter.q ?? "",
  from: filter.from ?? "",
  to: filter.to ?? "",
  scheduledFrom: filter.scheduledFrom ?? "",
  scheduledTo: filter.scheduledTo ?? "",
  visibilityFilter: filter.visibilityFilter ?? OrderVisibility.UNSPECIFIED,
  unassignedOnly: filter.unassignedOnly ?? false,
  unscheduledOnly: filter.unscheduledOnly ?? false,
  activeOnly: filter.activeOnly ?? false,
  packageExceptionsOnly: filter.packageExceptionsOnly ?? false,
});

type OrdersPage = Pick<ListInternalOrdersResponse, "orders" | "total">;

type ListOptions = {
  refetchInterval?: number | false;
  keepPreviousData?: boolean;
};

/** A fleet's own orders, to be picked for tours and planned on a day. Nothing is read without a filter. */
export function useInternalOrdersList(filter?: InternalOrdersFilter, options: ListOptions = {}) {
  // Split off because allPages decides how to read and is no field of the request.
  const { allPages = false, ...rest } = filter ?? {};
  const request = internalOrdersRequest(rest);
  const key = createConnectQueryKey({
    schema: OrderService.method.listInternalOrders,
    transport,
    cardinality: "finite",
    input: request,
  });
  // The extra key part keeps a single page and the whole list apart, which otherwise have the same
  // request. Added at the end, it leaves the generated key as a prefix, so invalidating by that
  // key still reaches both.
  return useQuery({
    queryKey: [...key, { allPages }],
    queryFn: ({ signal }): Promise<OrdersPage> => {
      if (!allPages) return client.listInternalOrders(request, { signal });
      // The part is spread last so that its values replace the request's own, while the filters
      // stay the same for each page.
      const pages = pagesByOffset((part) => client.listInternalOrders({ ...request, ...part }, { signal }));
      return wholeList("orders", pages);
    },
    enabled: filter !== undefined,
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    refetchOnWindowFocus: true,
    refetchInterval: options.refetchInterval ?? false,
    placeholderData: options.keepPreviousData ? keepPreviousData : undefined,
    meta: { silent: true },
  });
}
