/*
 * Builds query options for the read methods of the order service, all bound to the transport
 * passed in. The options carry the query key and the fetch function, so they can be used without a
 * hook. Equal input gives an equal key, which is why `list` fills in and limits its filter before
 * building the options.
 */
import type { Transport } from "@connectrpc/connect";
import { createQueryOptions } from "@connectrpc/connect-query";
import { OrderService, type RatingDirection } from "#sdk/gen/orders/v1/order_pb";

const DEFAULT_LIMIT = 20;
const MAX_LIMIT = 100;

export type OrderListFilter = {
  activeOnly?: boolean;
  includeLinkedGuestBookings?: boolean;
  limit?: number;
  offset?: number;
  statusFilter?: string;
  q?: string;
  from?: string;
  to?: string;
};

/**
 * Missing, NaN and infinite values give the fallback; fractions are cut towards zero, so 2.9
 * becomes 2. Ranges are left to the caller.
 */
const wholeNumber = (value: number | undefined, fallback: number) =>
  value !== undefined && Number.isFinite(value) ? Math.trunc(value) : fallback;

/** The reads of an order for loaders and other callers outside components; hooks on the same methods share their answers. */
export function orderQueryOptions(transport: Transport) {
  const { method } = OrderService;
  const options = { transport };
  return {
    loadingTime: (orderId: string) => createQueryOptions(method.getOrderLoadingTime, { orderId }, options),
    detail: (id: string) => createQueryOptions(method.getOrder, { id }, options),
    // Each field gets an explicit value, so leaving out a filter and passing its default lead to
    // the same cache entry. The limit is held between 1 and 100: undefined gives 20, 0 gives 1 and
    // 500 gives 100. A negative offset such as -5 becomes 0.
    list: (filter: OrderListFilter = {}) =>
      createQueryOptions(
        method.listOrders,
        {
          activeOnly: filter.activeOnly ?? false,
          includeLinkedGuestBookings: filter.includeLinkedGuestBookings ?? false,
          limit: Math.min(Math.max(wholeNumber(filter.limit, DEFAULT_LIMIT), 1), MAX_LIMIT),
          offset: Math.max(wholeNumber(filter.offset, 0), 0),
          statusFilter: filter.statusFilter ?? "",
          q: filter.q ?? "",
          from: filter.from ?? "",
          to: filter.to ?? "",
        },
        options,
      ),
    status: (id: string) => createQueryOptions(method.getOrderStatus, { id }, options),
    trackingSnapshot: (orderId: string) => createQueryOptions(method.getOrderTrackingSnapshot, { orderId }, options),
    ratingState: (orderId: string, direction: RatingDirection) =>
      createQueryOptions(method.getOrderRatingState, { orderId, direction }, options),
    driverRatingAggregate: (driverId: string) =>
      createQueryOptions(method.getDriverRatingAggregate, { driverId }, options),
    organizationRatingAggregate: () => createQueryOptions(method.getOrganizationRatingAggregate, {}, options),
  };
}
