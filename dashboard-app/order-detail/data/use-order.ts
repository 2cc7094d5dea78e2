import { useQuery } from "@connectrpc/connect-query";
import { dispatchTransport, QUERY_STALE_TIMES, orderTransport as transport } from "#app/runtime";
import { DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { OrderOrigin, OrderService } from "#sdk/gen/orders/v1/order_pb";

// The screens that show an order say themselves what is wrong.
const meta = { silent: true };

export function useOrderDetail(id: string) {
  return useQuery(OrderService.method.getOrder, { id }, { transport, meta, enabled: id !== "" });
}

/** Status and progress alone, for places that look often. */
export function useOrderStatus(id: string, enabled = true) {
  return useQuery(OrderService.method.getOrderStatus, { id }, { transport, meta, enabled: enabled && id !== "" });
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

export type OrdersQueryParams = {
  /** Counts from 1. */
  page?: number;
  pageSize?: number;
  statusFilter?: string;
  q?: string;
  from?: string;
  to?: string;
  packageExceptionsOnly?: boolean;
  originFilter?: OrderOrigin;
  onTour?: boolean;
  /** Orders that somebody placed, or those that a driver drives. */
  scope?: "customer" | "driver";
  organizationId?: string;
  includeLinkedGuestBookings?: boolean;
};

/** One page of orders; nothing is read without parameters. */
export function useOrdersQuery(params: OrdersQueryParams | undefined) {
  const { page = 1, pageSize: limit = 10, scope = "customer", statusFilter = "", organizationId = "" } = params ?? {};
  const offset = Math.max(0, (page - 1) * limit);
  const options = { transport, meta, staleTime: QUERY_STALE_TIMES.DYNAMIC, refetchOnWindowFocus: true };
  const placed = useQuery(
    OrderService.method.listOrders,
    {
      offset,
      limit,
      statusFilter,
      q: params?.q ?? "",
      from: params?.from ?? "",
      to: params?.to ?? "",
      packageExceptionsOnly: params?.packageExceptionsOnly ?? false,
      originFilter: params?.originFilter ?? OrderOrigin.UNSPECIFIED,
      onTour: params?.onTour,
      includeLinkedGuestBookings: params?.includeLinkedGuestBookings ?? false,
    },
    { ...options, enabled: params !== undefined && scope === "customer" },
  );
  const driven = useQuery(
    OrderService.method.listDriverOrders,
    { offset, limit, statusFilter, organizationId },
    { ...options, enabled: scope === "driver" && organizationId !== "" },
  );
  return scope === "driver" ? driven : placed;
}
