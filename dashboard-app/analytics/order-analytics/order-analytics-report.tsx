/*
 * Lays out the report on orders from a single response: figures on top, then charts by day, the
 * extras sold and a page of the orders themselves. The parent owns the response and the page
 * number; the table only reports which page or order the user asks for. Money stays in cents,
 * separate for each currency, until it is formatted. Without orders in the period, only the
 * figures and a short text remain.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { useMemo } from "react";
import { formatOrderReference } from "#app/orders";
import { dateFormats, formatMoney, formatMoneyValue } from "#app/runtime";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { GetOrderAnalyticsResponse, Order, OrderAnalyticsExtra } from "#sdk/gen/orders/v1/order_pb";
import { LineChart } from "#ui/charts";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { StatCard } from "#ui/logistics";
import { RecordTable, type RecordTableColumn } from "#ui/tables";
import { NUMERIC_COLUMN } from "../components/numeric-column";
import { ReportPanel } from "../components/report-panel";
import { formatAnalyticsDayLabel } from "../rules/analytics-range";
import { formatRate, formatSignedRate } from "../rules/punctuality-rates";
import { type AnalyticsAudience, orderAnalyticsMetrics } from "./order-analytics-metrics";
import { ANALYTICS_ORDER_STATUSES, ANALYTICS_PAGE_SIZE } from "./use-order-analytics";

/**
 * Stands in for a period that the response leaves out. As `previous` it yields no comparison,
 * because there is no change to measure against zero; as `current` it leads to the empty report.
 */
const NO_ORDERS = { total: 0n, completed: 0n, cancelled: 0n, active: 0n };
const CHART_HEIGHT = 240;

type OrderAnalyticsReportProps = {
  data: GetOrderAnalyticsResponse;
  audience: AnalyticsAudience;
  page: number;
  onPageChange: (page: number) => void;
  onOpenOrder: (orderId: string) => void;
};

/**
 * `list` gathers the page and the two callbacks, which this component only hands on to the table
 * of orders.
 */
export function OrderAnalyticsReport({ data, audience, ...list }: OrderAnalyticsReportProps) {
  const t = useTranslations("orderAnalytics");
  const locale = useLocale();
  const { current = NO_ORDERS, previous = NO_ORDERS, days, extras, unpricedCount } = data;
  // A change is tested against null so that a change of 0 is still shown: 12 orders after 10 give
  // 0.2, 10 after 10 give 0. The `?? 0` satisfies the type, since counts are never null here; a
  // rate can be, and goes to `formatRate` as it is.
  return (
    <>
      <div className="grid gap-4 sm:grid-cols-2 lg:grid-cols-4">
        {orderAnalyticsMetrics(current, previous, audience).map(({ key, value, format, change }) => (
          <StatCard
            key={key}
            label={t(`metrics.${key}`)}
            value={format === "percent" ? formatRate(value, locale) : (value ?? 0).toLocaleString(locale)}
            comparison={change !== null && t("comparison", { value: formatSignedRate(change, locale) })}
          />
        ))}
      </div>
      {current.total === 0n ? (
        <p className="rounded-xl bg-white p-6 text-trovela-grey">{t("empty")}</p>
      ) : (
        <>
          <div className="grid gap-4 xl:grid-cols-2">
            <OrdersOverTime days={days} />
            <OrderValue days={days} unpricedCount={unpricedCount} />
          </div>
          {extras.length > 0 && <Extras extras={extras} />}
          <Orders orders={data.orders} total={data.total} {...list} />
        </>
      )}
    </>
  );
}

type Days = GetOrderAnalyticsResponse["days"];

function OrdersOverTime({ days }: { days: Days }) {
  const t = useTranslations("orderAnalytics");
  const locale = useLocale();
  // The chart takes plain numbers, so the totals are converted here. `t` is a dependency because
  // the name of the series is translated.
  const series = useMemo(() => {
    const points = days.map(({ date, total }) => ({
      label: formatAnalyticsDayLabel(date, locale),
      value: Number(total),
    }));
    return [{ name: t("orders"), points }];
  }, [days, locale, t]);
  return (
    <ReportPanel title={t("ordersOverTime")}>
      <LineChart series={series} ariaLabel={t("ordersOverTime")} height={CHART_HEIGHT} />
    </ReportPanel>
  );
}

function OrderValue({ days, unpricedCount }: { days: Days; unpricedCount: bigint }) {
  const t = useTranslations("orderAnalytics");
  // The currencies in the order in which they first appear in the days. Each gets a chart of its
  // own; if no day has an amount, there is none, and only the texts of the panel are left.
  const currencies = useMemo(
    () => [...new Set(days.flatMap(({ amounts }) => amounts.map(({ currency }) => currency)))],
    [days],
  );
  return (
    <ReportPanel title={t("orderValue")} note={t("valueDescription")}>
      {currencies.map((currency) => (
        <CurrencyChart key={currency} days={days} currency={currency} isOneOfSeveral={currencies.length > 1} />
      ))}
      {unpricedCount > 0n && (
        <p className="text-sm text-trovela-grey">{t("unpriced", { count: Number(unpricedCount) })}</p>
      )}
    </ReportPanel>
  );
}

type CurrencyChartProps = { days: Days; currency: string; isOneOfSeveral: boolean };

/** Amounts of different currencies share no axis. */
function CurrencyChart({ days, currency, isOneOfSeveral }: CurrencyChartProps) {
  const t = useTranslations("orderAnalytics");
  const locale = useLocale();
  const series = useMemo(() => {
    // A day without this currency counts as zero instead of being left out, so the charts of all
    // currencies run over the same days. A day with only EUR is a 0 in the chart for USD.
    const points = days.map(({ date, amounts }) => ({
      label: formatAnalyticsDayLabel(date, locale),
      value: Number(amounts.find((amount) => amount.currency === currency)?.cents ?? 0n),
    }));
    // A single currency needs no telling apart, so its line bears the name of the panel. With
    // several, the line, the legend and the label for screen readers name the currency.
    return [{ name: isOneOfSeveral ? currency : t("orderValue"), points }];
  }, [days, locale, currency, isOneOfSeveral, t]);
  // The points are in cents, and both formatters expect cents. The axis shows whole units to keep
  // its labels short, while single values are formatted without that limit.
  const formatters = useMemo(
    () => ({
      axisFormatter: (cents: number) => formatMoney(cents, currency, locale, { digits: "whole" }),
      valueFormatter: (cents: number) => formatMoney(cents, currency, locale),
    }),
    [currency, locale],
  );
  return (
    <LineChart
      series={series}
      ariaLabel={isOneOfSeveral ? `${t("orderValue")} (${currency})` : t("orderValue")}
      height={CHART_HEIGHT}
      showLegend={isOneOfSeveral}
      {...formatters}
    />
  );
}

function Extras({ extras }: { extras: readonly OrderAnalyticsExtra[] }) {
  const t = useTranslations("orderAnalytics");
  const locale = useLocale();
  // Amounts are not added up across currencies, so an extra sold in two of them has two rows. That
  // is why the currency is part of the row's id below: name and option alone would name both rows
  // alike.
  const columns: RecordTableColumn<OrderAnalyticsExtra>[] = [
    {
      id: "name",
      header: t("extra"),
      // An extra without an option takes a single line.
      cell: ({ name, optionName }) => (
        <>
          {name}
          {optionName && <span className="block text-trovela-grey text-xs">{optionName}</span>}
        </>
      ),
    },
    {
      ...NUMERIC_COLUMN,
      id: "quantity",
      header: t("quantity"),
      cell: ({ quantity }) => quantity.toLocaleString(locale),
    },
    {
      ...NUMERIC_COLUMN,
      id: "value",
      header: t("value"),
      cell: ({ cents, currency }) => formatMoney(cents, currency, locale),
    },
  ];
  return (
    <ReportPanel title={t("extras")}>
      <RecordTable
        ariaLabel={t("extras")}
        columns={columns}
        records={extras}
        getId={({ name, optionName, currency }) => [name, optionName, currency].join("/")}
        size="compact"
        tone="brand"
      />
    </ReportPanel>
  );
}

/**
 * `orders` is the page on show, while `total` counts the whole list. It is also separate from
 * `current.total`, which decides whether the report is empty.
 */
type OrdersProps = Pick<OrderAnalyticsReportProps, "page" | "onPageChange" | "onOpenOrder"> & {
  orders: readonly Order[];
  total: number;
};

function Orders({ orders, total, page, onPageChange, onOpenOrder }: OrdersProps) {
  const t = useTranslations("orderAnalytics");
  const locale = useLocale();
  // Pages count from 1, and an empty list still has one, so the text never reads "page 1 of 0". If
  // a page held 20 orders, 41 of them would make 3 pages. The buttons stop at both ends by the
  // same number.
  const pages = Math.max(1, Math.ceil(total / ANALYTICS_PAGE_SIZE));
  // The columns depend only on the language, so turning the page does not build them or the date
  // format again.
  const columns = useMemo((): RecordTableColumn<Order>[] => {
    const { moment } = dateFormats(locale);
    return [
      {
        id: "order",
        header: t("order"),
        cell: ({ id }) => <span className="font-medium">{formatOrderReference(id)}</span>,
      },
      {
        id: "date",
        header: t("date"),
        // The creation time is a protobuf timestamp and may be missing; it becomes a Date before
        // it is formatted.
        cell: ({ createdAt }) => (createdAt ? moment(timestampDate(createdAt)) : "—"),
      },
      {
        id: "status",
        header: t("status"),
        cell: ({ status }) => {
          // The status arrives as an enum value, but the translations are keyed by name. The name
          // is looked up among the statuses that analytics knows, and a status outside that list
          // shows a dash instead of asking for a text that may not exist.
          const key = ANALYTICS_ORDER_STATUSES.find((one) => OrderStatus[one] === status);
          return key ? t(`statuses.${key}`) : "—";
        },
      },
      {
        ...NUMERIC_COLUMN,
        id: "value",
        header: t("orderValue"),
        // An amount of zero shows a dash, just like a missing fare.
        cell: ({ fareTotal }) => (fareTotal?.amountCents ? formatMoneyValue(fareTotal, locale) : "—"),
      },
    ];
  }, [t, locale]);
  return (
    <ReportPanel title={t("orders")}>
      <RecordTable
        ariaLabel={t("orders")}
        columns={columns}
        records={orders}
        getId={({ id }) => id}
        onActivate={({ id }) => onOpenOrder(id)}
        size="compact"
        tone="brand"
      />
      <div className="flex items-center justify-end gap-2 text-sm">
        <p className="me-auto text-trovela-grey tabular-nums">{t("page", { page, pages })}</p>
        <Button variant="outline" size="chat" disabled={page <= 1} onClick={() => onPageChange(page - 1)}>
          {t("previous")}
        </Button>
        <Button variant="outline" size="chat" disabled={page >= pages} onClick={() => onPageChange(page + 1)}>
          {t("next")}
        </Button>
      </div>
    </ReportPanel>
  );
}
