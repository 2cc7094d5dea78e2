import { formatTmsMoney, formatTmsMonth, tmsMonthlyNetHistory } from "#app/plans-payments/contract";
import type { TmsInvoice } from "#sdk/gen/payments/v1/tms_contract_pb";
import { useLocale, useTranslations } from "#ui/environment";

/** What the last months came to, a bar for each. */
export function TmsInvoiceHistory({ invoices }: { invoices: readonly TmsInvoice[] }) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.month");
  const locale = useLocale();
  const history = tmsMonthlyNetHistory(invoices);
  if (history.length === 0) return null;
  const highest = Math.max(1, ...history.map(({ netCents }) => netCents));
  const currency = history[0]?.currency ?? "";
  return (
    <figure className="rounded-2xl border border-trovela-creme bg-white p-4">
      <ol aria-label={t("history")} className="flex h-45 items-end gap-2 overflow-x-auto">
        {history.map(({ month, netCents }) => (
          <li
            key={month.getTime()}
            className="flex h-full min-w-14 flex-1 flex-col items-center justify-end gap-1 text-xs"
          >
            <span className="tabular-nums">{formatTmsMoney(netCents, currency, locale)}</span>
            <svg
              aria-hidden="true"
              viewBox="0 0 1 100"
              preserveAspectRatio="none"
              className="min-h-0 w-full max-w-14 flex-1"
            >
              <rect
                y={100 - (Math.max(0, netCents) / highest) * 100}
                width="1"
                height={(Math.max(0, netCents) / highest) * 100}
                className="fill-trovela-navy"
              />
            </svg>
            <span className="whitespace-nowrap text-trovela-grey">{formatTmsMonth(month, locale, "short")}</span>
          </li>
        ))}
      </ol>
      <figcaption className="mt-2 text-trovela-grey text-xs">{t("historyNet")}</figcaption>
    </figure>
  );
}
