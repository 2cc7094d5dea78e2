import { OrderOrigin } from "#sdk/gen/orders/v1/order_pb";

export const ORDER_STATUS_FILTERS = [
  "all",
  "active",
  "pending",
  "accepted",
  "in_transit",
  "completed",
  "cancelled",
] as const;
export type OrderStatusFilter = (typeof ORDER_STATUS_FILTERS)[number];

export const ORDER_ORIGIN_FILTERS = ["all", "customer", "internal", "platform"] as const;
export type OrderOriginFilter = (typeof ORDER_ORIGIN_FILTERS)[number];

export const ORDER_PAGE_SIZES = [10, 25, 50, 100] as const;
const DEFAULT_PAGE_SIZE = 25;

/** What the orders page shows. Its address says all of it, so that links and the way back restore it. */
export type OrdersView = {
  orderId?: string;
  status?: OrderStatusFilter;
  origin?: OrderOriginFilter;
  q?: string;
  /** Days, such as "2026-03-01", within which the orders were made. */
  from?: string;
  to?: string;
  scans?: "exceptions";
  /** Orders that a tour takes along, or those that still need one. */
  planned?: "yes" | "no";
  page?: number;
  rows?: (typeof ORDER_PAGE_SIZES)[number];
  /** What a fleet has open beside its orders. */
  tour?: string;
  view?: "series";
  series?: string;
  /** Opens the order to report an issue. */
  support?: "report";
};

const origins: Partial<Record<OrderOriginFilter, OrderOrigin>> = {
  customer: OrderOrigin.UNSPECIFIED,
  internal: OrderOrigin.FLEET_INTERNAL,
  platform: OrderOrigin.MARKETPLACE,
};

/** What the platform is asked for. */
export function ordersQueryOf(view: OrdersView, defaultStatus: OrderStatusFilter = "all") {
  const status = view.status ?? defaultStatus;
  return {
    page: view.page ?? 1,
    pageSize: view.rows ?? DEFAULT_PAGE_SIZE,
    statusFilter: status === "all" ? "" : status,
    q: view.q ?? "",
    from: view.from ?? "",
    to: view.to ?? "",
    packageExceptionsOnly: view.scans === "exceptions",
    originFilter: origins[view.origin ?? "all"],
    onTour: view.planned && view.planned === "yes",
  };
}

const FILTERS = ["origin", "q", "from", "to", "scans", "planned"] as const;

export const hasOrderFilters = (view: OrdersView, defaultStatus: OrderStatusFilter = "all"): boolean =>
  (view.status ?? defaultStatus) !== "all" || FILTERS.some((name) => view[name] !== undefined);

type Change = Partial<Record<keyof OrdersView, string | number | undefined>>;

/** The address of a page with other values in it. What the page does not know stays. */
function addressWith(path: string, search: URLSearchParams, change: Change): string {
  const query = new URLSearchParams(search);
  for (const [name, value] of Object.entries(change)) {
    if (value === undefined || value === "") query.delete(name);
    else query.set(name, String(value));
  }
  return query.size > 0 ? `${path}?${query}` : path;
}

/** Filters begin on their first page again. */
export const filteredAddress = (path: string, search: URLSearchParams, change: Change): string =>
  addressWith(path, search, { page: undefined, ...change });

/** The same list with all its orders. */
export function unfilteredAddress(
  path: string,
  search: URLSearchParams,
  defaultStatus: OrderStatusFilter = "all",
): string {
  const status = defaultStatus === "all" ? undefined : "all";
  return filteredAddress(path, search, { ...Object.fromEntries(FILTERS.map((name) => [name, undefined])), status });
}

/** One record is open at a time: an order closes a tour or a series. */
const CLOSED = { orderId: undefined, support: undefined, tour: undefined, series: undefined };

export const orderAddress = (path: string, search: URLSearchParams, orderId: string): string =>
  addressWith(path, search, { ...CLOSED, orderId });

export const tourAddress = (path: string, search: URLSearchParams, tour: string): string =>
  addressWith(path, search, { ...CLOSED, tour });

/** The list of series; with an id, one of them is open beside it. */
export const seriesAddress = (path: string, search: URLSearchParams, series?: string): string =>
  addressWith(path, search, { view: "series", series });

export const ordersAddress = (path: string, search: URLSearchParams): string =>
  addressWith(path, search, { view: undefined, series: undefined });

/** The same order, once the form for its issue has opened. */
export const reportedOrderAddress = (path: string, search: URLSearchParams): string =>
  addressWith(path, search, { support: undefined });

export const closedOrderAddress = (path: string, search: URLSearchParams): string =>
  addressWith(path, search, { orderId: undefined, support: undefined });

export const closedTourAddress = (path: string, search: URLSearchParams): string =>
  addressWith(path, search, { tour: undefined });
