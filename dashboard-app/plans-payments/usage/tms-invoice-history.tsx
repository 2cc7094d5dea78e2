/*
 * Turns invoices into monthly net totals and draws them as one series of bars. The conversion is
 * memoized together with the money format, as both rest on the same history.
 */
import { useMemo } from "react";
import { formatTmsMoney, formatTmsMonth, tmsMonthlyNetHistory } from "#app/plans-payments/contract";
import type { TmsInvoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import { GroupedBarChart } from "#ui/charts";
import { useLocale, useTranslations } from "#ui/environment";

/** What the last months came to, a bar for each. */
export function TmsInvoiceHistory({ invoices }: { invoices: readonly TmsInvoice[] }) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.month");
  const locale = useLocale();
  const name = t("historyNet");
  const { series, formatMoney } = useMemo(() => {
    const history = tmsMonthlyNetHistory(invoices);
    // The first month's currency is used for all bars and the axis. It is empty only when there
    // are no months, and then nothing is drawn.
    const currency = history[0]?.currency ?? "";
    const points = history.map(({ month, netCents }) => ({
      label: formatTmsMonth(month, locale, "short"),
      value: netCents,
    }));
    return {
      series: [{ name, points }],
      formatMoney: (cents: number) => formatTmsMoney(cents, currency, locale),
    };
  }, [invoices, locale, name]);

  // There is always one series, so its points decide whether there is a chart. The check has to
  // stay below the hooks, which must run on every render.
  if (series.every(({ points }) => points.length === 0)) return null;
  return (
    <div className="rounded-2xl border border-trovela-creme bg-white p-4">
      <GroupedBarChart
        ariaLabel={t("history")}
        series={series}
        height={180}
        maxThickness={56}
        axisFormatter={formatMoney}
        valueFormatter={formatMoney}
      />
    </div>
  );
}
