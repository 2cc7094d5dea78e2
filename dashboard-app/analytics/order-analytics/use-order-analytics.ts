/*
 * Fetches the analytics of a period, with one page of its orders, and defines the filter values
 * that the toolbar offers. The names used in the interface are translated to the service's enums
 * here, so components never handle the generated values themselves.
 */
import { useQuery } from "@connectrpc/connect-query";
import { keepPreviousData } from "@tanstack/react-query";
import { QUERY_STALE_TIMES, orderTransport as transport } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { OrderAnalyticsScope, OrderService } from "#sdk/gen/orders/v1/order_pb";
import type { AnalyticsRange } from "../rules/analytics-range";

/**
 * Each name must be a key of OrderStatus, since the query looks the enum value up by it. They also
 * serve as address values and translation keys.
 */
export const ANALYTICS_ORDER_STATUSES = ["PENDING", "ACCEPTED", "IN_TRANSIT", "COMPLETED", "CANCELLED"] as const;
export type AnalyticsOrderStatus = (typeof ANALYTICS_ORDER_STATUSES)[number];

const SCOPES = {
  all: OrderAnalyticsScope.ALL,
  tms: OrderAnalyticsScope.TMS,
  platform: OrderAnalyticsScope.PLATFORM,
};
export type AnalyticsScope = keyof typeof SCOPES;
/**
 * The menu lists the scopes in the order in which the keys are written above.
 */
export const ANALYTICS_SCOPES = Object.keys(SCOPES) as AnalyticsScope[];

export const ANALYTICS_PAGE_SIZE = 25;

type Filter = {
  range: AnalyticsRange;
  /** Nothing for all of them. */
  status: AnalyticsOrderStatus | undefined;
  scope: AnalyticsScope;
  /**
   * Counts from 1: page 3 becomes offset (3 - 1) * 25 = 50.
   */
  page: number;
};

/** The numbers of a period, and one page of its orders. */
export const useOrderAnalytics = ({ range, status, scope, page }: Filter, enabled: boolean) =>
  useQuery(
    OrderService.method.getOrderAnalytics,
    {
      ...range,
      statusFilter: status ? OrderStatus[status] : OrderStatus.UNSPECIFIED,
      scope: SCOPES[scope],
      offset: (page - 1) * ANALYTICS_PAGE_SIZE,
      limit: ANALYTICS_PAGE_SIZE,
    },
    {
      transport,
      enabled,
      staleTime: QUERY_STALE_TIMES.DYNAMIC,
      placeholderData: keepPreviousData,
      meta: { silent: true },
    },
  );
