/*
 * Joins an order list from its query, its live changes and the address. The view is turned into a
 * query, live changes are laid over the loaded page, and the result is shown as a table or as
 * cards, depending on the room. Opening, filtering and paging keep no state here: each writes a
 * new address, which is expected to come back as the view. Two hooks at the end fetch the next
 * page early and lead back from a page that no longer exists.
 */
import { useQueryClient } from "@tanstack/react-query";
import { PackageSearch } from "lucide-react";
import { Fragment, type ReactNode, useCallback, useEffect, useEffectEvent, useState } from "react";
import {
  filteredAddress,
  groupOrdersByTour,
  hasOrderFilters,
  isFirstOfTour,
  type OrderDetailContext,
  type OrderStatusFilter,
  type OrdersQueryParams,
  type OrdersView,
  orderAddress,
  ordersQueryOf,
  prefetchOrders,
  unfilteredAddress,
  useOrdersQuery,
} from "#app/orders";
import {
  createLazyClientComponent,
  formatMoney,
  useDashboardRouter,
  useIsDesktopBreakpoint,
  useSearchParams,
} from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { useAgentPanelWidth } from "#app/session";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn } from "#ui/foundation";
import { EmptyState, LoadFailure } from "#ui/tables";
import { useCopiedReference } from "../use-copied-reference";
import { useOrderPricing } from "../use-order-pricing";
import { useOrderViewer } from "../use-order-viewer";
import { type KnownDriver, KnownDrivers } from "./order-driver-cell";
import { OrderMobileCard } from "./order-mobile-card";
import { useOrderTimes } from "./order-time-cell";
import { VehicleTypesProvider } from "./order-vehicle-type-cell";
import { OrdersPagination } from "./orders-pagination";
import { OrdersTable } from "./orders-table";
import { OrdersToolbar } from "./orders-toolbar";
import { TourGroupHeaderCard } from "./tour-group-row";
import { useLiveOrders } from "./use-live-orders";

/** The rows scroll under the names of their columns, so the frame in between may not scroll by itself. */
const STICKY_HEAD = [
  "[&>div]:overflow-visible",
  "[&_th]:sticky [&_th]:top-0 [&_th]:z-1 [&_th]:whitespace-nowrap [&_th]:bg-[color-mix(in_srgb,var(--color-trovela-creme)_25%,white)] [&_th]:shadow-[inset_0_-1px_var(--color-trovela-creme)]",
];

/**
 * Pages left sooner than this ask for no page after them.
 */
const PREFETCH_DELAY_MS = 100;
/** What the table needs to name customers and towns, with the page's sides. Below it, cards show everything. */
const TABLE_WINDOW_WIDTH = 1000;

/** Orders name their drivers themselves; how these are doing comes after the rows. */
const LateLiveDrivers = createLazyClientComponent(async () => (await import("./live-drivers")).LiveDrivers);
/**
 * Rendered for fleets alone, once a page has come.
 */
const LateFleetChanges = createLazyClientComponent(async () => (await import("./fleet-changes")).FleetChanges);
/**
 * Rendered for the driver scope alone, which also needs the viewer's user id.
 */
const LateDriverChanges = createLazyClientComponent(async () => (await import("./driver-changes")).DriverChanges);
/**
 * Stands until LateLiveDrivers reports the first drivers, and for good in lists that never render
 * it.
 */
const NO_DRIVERS: ReadonlyMap<string, KnownDriver> = new Map();

export type OrdersListProps = {
  view: OrdersView;
  detailBase: string;
  context: OrderDetailContext;
  scope: "customer" | "driver";
  /**
   * Holds where the view names no status; the toolbar and the check for set filters are given the
   * same one.
   */
  defaultStatus?: OrderStatusFilter | undefined;
  showPrice?: boolean | undefined;
  newOrderHref?: string | undefined;
  /** Opens a tour beside the list; left out where nobody plans tours. */
  onOpenTour?: ((tourId: string) => void) | undefined;
  /** More to do with the list as a whole. */
  tools?: ReactNode;
};

/** The viewer's orders, page by page. Everything that narrows them stands in the address. */
export function OrdersList({
  view,
  detailBase,
  context,
  scope,
  defaultStatus = "all",
  showPrice = true,
  newOrderHref,
  onOpenTour,
  tools,
}: OrdersListProps) {
  const t = useTranslations("ordersList");
  const locale = useLocale();
  const router = useDashboardRouter();
  const search = useSearchParams();
  const viewer = useOrderViewer({ context });
  const pricing = useOrderPricing(viewer);
  // Handed on to the table as it is, where the columns are memoized on it.
  const timeOf = useOrderTimes();
  const { copiedId, copy } = useCopiedReference();
  const [drivers, setDrivers] = useState(NO_DRIVERS);
  // An open panel takes its room from the window, so the table asks for that much more: beside a
  // panel of 400 pixels it needs a window of 1400.
  const besideWidth = useAgentPanelWidth();
  const showsTable = useIsDesktopBreakpoint(`(min-width: ${TABLE_WINDOW_WIDTH + besideWidth}px)`);

  const query = {
    ...ordersQueryOf(view, defaultStatus),
    scope,
    organizationId: viewer.organizationId,
    includeLinkedGuestBookings: context === "personal",
  };
  const list = useOrdersQuery(query);
  const { data, isPlaceholderData } = list;
  const isFleet = context === "fleet";
  // Off for fleets, which have LateFleetChanges mounted further down instead.
  const listed = useLiveOrders({ orders: data?.orders, organizationId: viewer.organizationId, enabled: !isFleet });
  // Grouped only where tours can be opened. The tour headers of table and cards are placed by this
  // same order, so both must be given this array and not the listed one.
  const orders = onOpenTour && listed ? groupOrdersByTour(listed) : listed;
  // Placeholder data belongs to an earlier query, so its total says nothing about this one. With
  // 60 orders in pages of 25, page 2 has a next page (50 < 60) and page 3 has none (75).
  const hasNextPage = data !== undefined && !isPlaceholderData && query.page * query.pageSize < data.total;
  usePrefetchedPage({ ...query, page: query.page + 1 }, hasNextPage);
  // Keeps its identity until the pricing or the locale changes, because the table's columns and
  // memoized total cells depend on it.
  const totalOf = useCallback(
    (order: Order) => {
      // An unknown total and a hidden price both end as a dash, so a total of zero is still
      // formatted as money.
      const { totalCents, currency, mode } = pricing(order);
      return totalCents === null || mode === "hidden" ? "—" : formatMoney(totalCents, currency, locale);
    },
    [pricing, locale],
  );
  const open = (orderId: string) => router.push(orderAddress(detailBase, search, orderId), { scroll: false });
  // Pushes by default, so the way back undoes a filter. Callers pass replace for changes that
  // should leave no step of their own, such as typing in the search.
  const filter = (change: Partial<OrdersView>, { replace = false } = {}) =>
    router[replace ? "replace" : "push"](filteredAddress(detailBase, search, change), { scroll: false });

  // Rounded up: 60 orders in pages of 25 make 3 pages. It stays undefined until the query's own
  // data is there, or a total from an earlier filter could send the reader to a wrong page.
  const lastPage = data && !isPlaceholderData ? Math.ceil(data.total / query.pageSize) : undefined;
  // Replaces the address; otherwise the way back would lead to the missing page and be sent on
  // again. The first page is written as no page at all.
  useLastPage(query.page, lastPage, (page) => filter({ page: page > 1 ? page : undefined }, { replace: true }));

  const shared = { organizationId: viewer.organizationId, showOrigin: isFleet, onOpen: open };
  // False while orders are undefined, so a list that still loads goes on to the table or the cards
  // and not to the empty state.
  const isEmpty = orders?.length === 0;
  // Asked before emptiness when choosing what to show, and also hides the row numbers in the
  // pagination.
  const hasFailed = hasFailedToLoad(list);

  return (
    <VehicleTypesProvider>
      <OrdersToolbar
        view={view}
        defaultStatus={defaultStatus}
        isDriver={scope === "driver"}
        isFleet={isFleet}
        newOrderHref={newOrderHref}
        onFilter={filter}
      >
        {tools}
      </OrdersToolbar>
      <div className={cn("flex min-h-0 flex-1 flex-col overflow-hidden rounded-t-xl", showsTable && "bg-white")}>
        {hasFailed ? (
          <LoadFailure message={t("loadFailed")} onRetry={list.refetch} />
        ) : isEmpty ? (
          <NoOrders
            isFiltered={hasOrderFilters(view, defaultStatus)}
            onClear={() => router.push(unfilteredAddress(detailBase, search, defaultStatus), { scroll: false })}
          />
        ) : showsTable ? (
          <div className={cn(STICKY_HEAD, "thin-scrollbar @container min-h-0 flex-1 overflow-y-auto")}>
            <KnownDrivers value={drivers}>
              <OrdersTable
                {...shared}
                orders={orders}
                openOrderId={view.orderId}
                copiedId={copiedId}
                repeatsOrders={context === "business"}
                timeOf={timeOf}
                totalOf={showPrice ? totalOf : undefined}
                onCopy={copy}
                onOpenTour={onOpenTour}
              />
            </KnownDrivers>
            {isFleet && orders && viewer.organizationId && (
              <LateLiveDrivers organizationId={viewer.organizationId} onChange={setDrivers} />
            )}
          </div>
        ) : (
          <div className="flex flex-col gap-2 pb-4">
            {orders?.map((order, index) => (
              <Fragment key={order.id}>
                {onOpenTour && isFirstOfTour(orders, index) && (
                  <TourGroupHeaderCard
                    tourId={order.tourId}
                    organizationId={viewer.organizationId}
                    orders={orders.filter(({ tourId }) => tourId === order.tourId)}
                    onOpenTour={onOpenTour}
                  />
                )}
                <OrderMobileCard
                  {...shared}
                  order={order}
                  showTour={onOpenTour !== undefined}
                  moment={timeOf(order)}
                  total={showPrice ? totalOf(order) : undefined}
                />
              </Fragment>
            ))}
          </div>
        )}
        {isFleet && data && viewer.organizationId && (
          <LateFleetChanges organizationId={viewer.organizationId} orders={data.orders} />
        )}
        {scope === "driver" && viewer.organizationId && viewer.userId && (
          <LateDriverChanges organizationId={viewer.organizationId} userId={viewer.userId} />
        )}
        {data && data.total > 0 && (
          <OrdersPagination
            page={query.page}
            pageSize={query.pageSize}
            total={data.total}
            showsRows={!hasFailed}
            onPage={(page) => filter({ page: page > 1 ? page : undefined })}
            onPageSize={(rows) => filter({ rows: rows as OrdersView["rows"] })}
          />
        )}
      </div>
    </VehicleTypesProvider>
  );
}

/** Orders leave a filtered list while it is read; whoever then stands behind its end is led back to it. */
function useLastPage(page: number, lastPage: number | undefined, onPage: (page: number) => void): void {
  // An empty list has 0 pages and counts as not behind its end, so nobody is sent to page 0. On
  // page 5 of 3, this turns true and leads to page 3.
  const isBehindEnd = lastPage !== undefined && lastPage > 0 && page > lastPage;
  // Reads the newest page and callback when it runs. The callback is new with each render, so as a
  // dependency it would start the effect again and again.
  const goBack = useEffectEvent(() => lastPage && onPage(lastPage));
  // Runs when the flag turns, not for each change of the last page; once the address has followed,
  // the flag falls and can rise again later.
  useEffect(() => {
    if (isBehindEnd) goBack();
  }, [isBehindEnd]);
}

/** People who look for an order turn the pages quickly, so the next one is there before they ask. */
function usePrefetchedPage(query: OrdersQueryParams, enabled: boolean): void {
  const queryClient = useQueryClient();
  const prefetch = useEffectEvent(() => prefetchOrders(queryClient, query));
  // The query is a new object with each render, so its text stands in for it as a dependency;
  // otherwise each render would start the delay anew.
  const key = JSON.stringify(query);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each page.
  useEffect(() => {
    // Not enabled before the current page's own data has come, so the next page does not compete
    // with it.
    if (!enabled) return;
    const timer = setTimeout(prefetch, PREFETCH_DELAY_MS);
    // Turning on or leaving within the delay drops the request, so only a page that somebody rests
    // on fetches its successor.
    return () => clearTimeout(timer);
  }, [key, enabled]);
}

function NoOrders({ isFiltered, onClear }: { isFiltered: boolean; onClear: () => void }) {
  const t = useTranslations("ordersList");
  // Without filters there is nothing to clear, so only the filtered case offers the button.
  if (!isFiltered) return <EmptyState icon={PackageSearch} title={t("none.title")} description={t("none.text")} />;
  return (
    <EmptyState
      icon={PackageSearch}
      title={t("empty")}
      description=""
      action={
        <Button variant="outline" size="sm" onClick={onClear}>
          {t("actions.clearFilters")}
        </Button>
      }
    />
  );
}
