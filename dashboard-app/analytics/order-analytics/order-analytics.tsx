/*
 * Shows the analytics section with its toolbar, the chosen view and a sheet for a single order.
 * Period, status and view live in the address, so a reload or a shared link keeps them; scope,
 * page and the opened order are component state and start afresh. The address values are narrowed
 * to permitted ones first, then feed one date range that the order query, the export and the two
 * fleet views share. Changing a filter rewrites the address, and the new values come back through
 * the same path.
 */
import { CircleCheck, Download, Store } from "lucide-react";
import { lazy, Suspense, useMemo, useState } from "react";
import { useFleetPlatformFeaturesEnabled } from "#app/fleet/settings";
import { OrderDetailSheet } from "#app/order-detail/components";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { hasFailedToLoad } from "#app/runtime/queries";
import { choice, numberChoice, searchScheme, useSearchValues } from "#app/runtime/search";
import { useTranslations } from "#ui/environment";
import { Tabs, TabsIndicator, TabsList, TabsTrigger } from "#ui/foundation";
import { FilterMenu, LoadFailure, Toolbar, ToolbarButton } from "#ui/tables";
import { PeriodSelect } from "../components/period-select";
import { ReportSkeleton } from "../components/report-panel";
import { downloadCsv } from "../data/download-csv";
import { ANALYTICS_RANGE_DAYS, analyticsDateRange, parseAnalyticsRangeDays } from "../rules/analytics-range";
import { orderAnalyticsCsv, orderAnalyticsFileName } from "./order-analytics-csv";
import { ANALYTICS_VIEWS, type AnalyticsAudience, resolveAnalyticsView } from "./order-analytics-metrics";
import { OrderAnalyticsReport } from "./order-analytics-report";
import {
  ANALYTICS_ORDER_STATUSES,
  ANALYTICS_SCOPES,
  type AnalyticsOrderStatus,
  type AnalyticsScope,
  useOrderAnalytics,
} from "./use-order-analytics";

/**
 * Loaded when its view is first rendered, so readers of the order view don't download it. React's
 * lazy expects a module with a default export, hence the wrapping of the named one.
 */
const ArrivalPunctualityAnalytics = lazy(async () => ({
  default: (await import("#app/analytics/punctuality")).ArrivalPunctualityAnalytics,
}));
const ReliabilityAnalytics = lazy(async () => ({
  default: (await import("#app/analytics/reliability")).ReliabilityAnalytics,
}));

/**
 * These names are also the literal address parameters that select writes, so renaming one here
 * means renaming it there and breaks saved links.
 */
const analyticsSearch = searchScheme({
  period: numberChoice(...ANALYTICS_RANGE_DAYS),
  analyticsStatus: choice(...ANALYTICS_ORDER_STATUSES),
  analyticsView: choice(...ANALYTICS_VIEWS),
});

/** How much was ordered, delivered and booked in a period; for fleets also how punctual and reliable they were. */
export function OrderAnalytics({ audience }: { audience: AnalyticsAudience }) {
  const t = useTranslations("orderAnalytics");
  const tViews = useTranslations("fleetPunctuality.views");
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const isOnMarketplace = useFleetPlatformFeaturesEnabled();
  // Not part of the address, unlike the status: a reload goes back to "all".
  const [scope, setScope] = useState<AnalyticsScope>("all");
  const [orderId, setOrderId] = useState<string | null>(null);

  const { period, analyticsStatus: status, analyticsView } = useSearchValues(analyticsSearch);
  // An address without a period still needs a number of days, and the parser supplies 30 for that
  // case.
  const days = parseAnalyticsRangeDays(period);
  // A new object each time would ask anew, and a period that stays open over midnight keeps its days until the next look.
  const range = useMemo(() => analyticsDateRange(days), [days]);
  // The address alone can't open a view the audience lacks: a business asking for "reliability"
  // gets "orders".
  const view = resolveAnalyticsView(audience, analyticsView);

  // Ties the page to the filters it was chosen under. On page 3 of "30,,all", choosing COMPLETED
  // makes the key "30,COMPLETED,all"; the stored key no longer matches, so the page reads 1 in
  // that same render and page 3 of the new filter is never requested. Every filter sent with the
  // query has to be part of this key.
  const filterKey = [days, status, scope].join();
  const [position, setPosition] = useState({ filterKey, page: 1 });
  const page = position.filterKey === filterKey ? position.page : 1;
  // The hook has to be called on each render, so the other views switch the request off through
  // the flag instead of skipping the call.
  const query = useOrderAnalytics({ range, status, scope, page }, view === "orders");
  const { data, isPlaceholderData } = query;

  // Writes one parameter and leaves the others as they are, including those that belong to other
  // parts of the page. An undefined value removes the parameter, which is how "all" statuses is
  // stored.
  function select(name: "period" | "analyticsStatus" | "analyticsView", value: string | undefined) {
    const next = new URLSearchParams(searchParams);
    if (value) next.set(name, value);
    else next.delete(name);
    // Replacing keeps filter changes out of the browser history, so going back leaves the page
    // instead of undoing one choice after another.
    router.replace(`${pathname}?${next}`, { scroll: false });
  }

  // Uses the range of the current render for both the table and the file name, which is only right
  // while the data belongs to that range; the button's disabled state takes care of this. The name
  // carries the dates but neither status nor scope.
  function exportOrderAnalyticsCsv() {
    if (data) downloadCsv(orderAnalyticsCsv(range, data), orderAnalyticsFileName(range));
  }

  // Failure is checked before missing data, as a failed first load has no data either and would
  // otherwise show the skeleton for good. While another page or filter loads, the previous data is
  // kept, so the report stays visible instead of falling back to the skeleton.
  function orders() {
    if (hasFailedToLoad(query)) return <LoadFailure message={t("error")} onRetry={query.refetch} />;
    if (!data) return <ReportSkeleton label={t("loading")} />;
    return (
      <OrderAnalyticsReport
        data={data}
        audience={audience}
        page={page}
        onPageChange={(next) => setPosition({ filterKey, page: next })}
        onOpenOrder={setOrderId}
      />
    );
  }

  // The sheet sits beside the views rather than in one of them, because both the order report and
  // the punctuality view open orders through the same state. It is open exactly while an order id
  // is set, so closing it means clearing the id.
  return (
    <section className="flex flex-col gap-4">
      <Toolbar
        isSection
        title={t("title")}
        first={
          audience === "fleet" && (
            <Tabs value={view} onValueChange={(next: string) => select("analyticsView", next)}>
              <TabsList>
                <TabsIndicator />
                {ANALYTICS_VIEWS.map((name) => (
                  <TabsTrigger key={name} size="tool" value={name}>
                    {tViews(name)}
                  </TabsTrigger>
                ))}
              </TabsList>
            </Tabs>
          )
        }
        filters={
          <>
            {view === "orders" && isOnMarketplace && audience === "fleet" && (
              <FilterMenu<AnalyticsScope>
                name={t("scope")}
                icon={Store}
                value={scope}
                choices={ANALYTICS_SCOPES.map((value) => ({ value, title: t(`scopes.${value}`) }))}
                onChoose={setScope}
              />
            )}
            {view === "orders" && (
              <FilterMenu<AnalyticsOrderStatus | "all">
                name={t("status")}
                icon={CircleCheck}
                value={status ?? "all"}
                choices={[
                  { value: "all", title: t("all") },
                  ...ANALYTICS_ORDER_STATUSES.map((value) => ({ value, title: t(`statuses.${value}`) })),
                ]}
                onChoose={(choice) => select("analyticsStatus", choice === "all" ? undefined : choice)}
              />
            )}
            <PeriodSelect period={days} onPeriodChange={(next) => select("period", String(next))} />
            <p role="status" className="text-sm text-trovela-grey">
              {data && query.isFetching && t("refreshing")}
            </p>
          </>
        }
        actions={
          view === "orders" && (
            <ToolbarButton
              icon={Download}
              label={t("export")}
              // What is still shown of another period must not be saved under the name of this one.
              disabled={!data || isPlaceholderData}
              onClick={exportOrderAnalyticsCsv}
            />
          )
        }
      />
      {view === "orders" ? (
        orders()
      ) : (
        <Suspense fallback={<ReportSkeleton label={t("loading")} />}>
          {view === "punctuality" ? (
            <ArrivalPunctualityAnalytics range={range} onOpenOrder={setOrderId} />
          ) : (
            <ReliabilityAnalytics range={range} />
          )}
        </Suspense>
      )}
      <OrderDetailSheet
        orderId={orderId}
        open={orderId !== null}
        context={audience}
        variant="default"
        onOpenChange={(isOpen) => !isOpen && setOrderId(null)}
      />
    </section>
  );
}

/** The page of a fleet's section. */
export const FleetAnalytics = () => <OrderAnalytics audience="fleet" />;
