import type { MessageInitShape } from "@bufbuild/protobuf";
import { createQueryOptions, useQuery } from "@connectrpc/connect-query";
import { keepPreviousData, type QueryClient } from "@tanstack/react-query";
import { dispatchTransport, QUERY_STALE_TIMES, orderTransport as transport } from "#app/runtime";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type ListOrdersRequestSchema, OrderService } from "#sdk/gen/orders/v1/order_pb";

// The screens that show an order say themselves what is wrong.
const meta = { silent: true };

export function useOrderDetail(id: string) {
  return useQuery(OrderService.method.getOrder, { id }, { transport, meta, enabled: id !== "" });
}

/** A fleet's own order as its dispatchers see it, with its history unless only the summary is wanted. */
export function useOrderDispatchStatus(
  orderId: string,
  organizationId = "",
  enabled = true,
  { summaryOnly = false }: { summaryOnly?: boolean } = {},
) {
  return useQuery(
    DispatchService.method.getOrderDispatchStatus,
    { orderId, organizationId, summaryOnly },
    { transport: dispatchTransport, meta, enabled: enabled && orderId !== "" && organizationId !== "" },
  );
}

/** What narrows a list of orders, as the platform names it, and how it is read. */
export type OrdersQueryParams = Omit<
  MessageInitShape<typeof ListOrdersRequestSchema>,
  "$typeName" | "$unknown" | "offset" | "limit"
> & {
  /** Counts from 1. */
  page?: number;
  pageSize?: number;
  /** Orders that somebody placed, or those that a driver drives. */
  scope?: "customer" | "driver";
  organizationId?: string;
};

const pageOf = ({ page = 1, pageSize: limit = 10, statusFilter = "" }: OrdersQueryParams) => ({
  offset: Math.max(0, (page - 1) * limit),
  limit,
  statusFilter,
});

const placedOrders = ({ page, pageSize, scope, organizationId, ...filters }: OrdersQueryParams) => ({
  ...filters,
  ...pageOf({ page, pageSize, ...filters }),
});

const drivenOrders = (params: OrdersQueryParams) => ({
  ...pageOf(params),
  organizationId: params.organizationId ?? "",
});

const { listOrders, listDriverOrders } = OrderService.method;
const staleTime = QUERY_STALE_TIMES.DYNAMIC;
const DRIVEN_ORDERS_REFRESH_MS = 30_000;

/** One page of orders; nothing is read without parameters. */
export function useOrdersQuery(params: OrdersQueryParams | undefined) {
  const { scope = "customer", organizationId } = params ?? {};
  const options = { transport, meta, staleTime, refetchOnWindowFocus: true, placeholderData: keepPreviousData };
  const placed = useQuery(listOrders, placedOrders(params ?? {}), {
    ...options,
    enabled: params !== undefined && scope === "customer",
  });
  const driven = useQuery(listDriverOrders, drivenOrders(params ?? {}), {
    ...options,
    // What he is given meanwhile has no event of its own on this list.
    refetchInterval: DRIVEN_ORDERS_REFRESH_MS,
    enabled: scope === "driver" && Boolean(organizationId),
  });
  return scope === "driver" ? driven : placed;
}

/** Reads a page of orders before it is shown. Whoever shows it says what went wrong. */
export function prefetchOrders(queryClient: QueryClient, params: OrdersQueryParams): Promise<void> {
  const options = { staleTime, meta };
  if (params.scope === "driver") {
    const query = createQueryOptions(listDriverOrders, drivenOrders(params), { transport });
    return queryClient.prefetchQuery({ ...query, ...options });
  }
  const query = createQueryOptions(listOrders, placedOrders(params), { transport });
  return queryClient.prefetchQuery({ ...query, ...options });
}
