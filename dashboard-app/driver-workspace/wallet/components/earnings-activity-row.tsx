/*
 * Draws one movement of money as a row with label, status, date and signed amount. The rules work
 * out translation keys and breakdown rows from the activity, and this component translates and
 * formats them. With a breakdown, the same row content becomes the summary of a native details
 * element, so opening it needs no React state.
 */
import { ChevronDown } from "lucide-react";
import { DISPLAY_TIME_ZONE, formatMoney, withSign } from "#app/runtime";
import type { EarningsActivity } from "#sdk/gen/payments/v1/wallet_pb";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { activityStatusKey, earningsActivityLabel, earningsBreakdownRows } from "../rules/earnings-activity";

/** One movement of a driver's money. Earnings open to show how they came about. */
export function EarningsActivityRow({ activity }: { activity: EarningsActivity }) {
  const t = useTranslations("earningsScreen");
  const locale = useLocale();
  const { key, fallback, reference = "" } = earningsActivityLabel(activity);
  // A key without a translation falls back to the text supplied with it, so the row does not show
  // a bare key.
  const label = t.has(key) ? t(key, { reference }) : fallback;
  const statusKey = activityStatusKey(activity);
  const { manualBankPaymentStatus, manualBankPaidAt, createdAt, direction, amountCents } = activity;
  // A bank payment marked as paid carries the day it was paid. Without that day, or with another
  // status, the day of creation counts.
  const time = new Date(manualBankPaymentStatus === "paid" && manualBankPaidAt ? manualBankPaidAt : createdAt);
  // Formatting an invalid Date throws a RangeError, which would take the whole row down, so an
  // unreadable time becomes an empty text.
  const date = Number.isNaN(time.getTime())
    ? ""
    : new Intl.DateTimeFormat(locale, {
        day: "numeric",
        month: "short",
        year: "numeric",
        timeZone: DISPLAY_TIME_ZONE,
      }).format(time);
  // The breakdown below uses this currency too, so both parts of a row agree when the activity
  // names none.
  const currency = activity.currency || "EUR";
  const isCredit = direction === "credit";
  const amount = formatMoney(amountCents, currency, locale);
  const rows = earningsBreakdownRows(activity);

  // Zero stands without a sign. Otherwise a credit gets a plus, and whatever is not a credit gets
  // a minus.
  const main = (
    <>
      <span className="min-w-0 flex-1">
        <span className="block font-medium text-sm">{label}</span>
        <span className="block text-sm text-trovela-grey">{joinFacts([statusKey && t(statusKey), date])}</span>
      </span>
      <span className={cn("font-semibold text-sm tabular-nums", isCredit && "text-green-text")}>
        {Number(amountCents) === 0 ? amount : withSign(isCredit ? "+" : "−", amount)}
      </span>
    </>
  );
  const look = "flex min-h-14 items-center gap-3 px-5 py-2.5";
  // The end padding keeps amounts aligned with rows that have an arrow: gap 3, arrow 5 and padding
  // 5 make 13 spacing units.
  if (rows.length === 0) return <div className={cn(look, "pe-13")}>{main}</div>;
  return (
    <details className="group">
      <summary
        className={cn(
          look,
          "cursor-pointer list-none outline-none hover:bg-trovela-creme/50 focus-visible:ring-2 focus-visible:ring-trovela-blue focus-visible:ring-inset",
        )}
      >
        {main}
        <ChevronDown
          aria-hidden="true"
          className="size-5 shrink-0 text-trovela-grey transition-transform group-open:rotate-180"
        />
      </summary>
      <dl className="mx-5 mb-3 rounded-lg bg-trovela-surface px-4 py-3 text-sm">
        {rows.map((row) => (
          <div
            key={row.key}
            className={cn(
              "flex justify-between gap-4 py-0.5",
              row.key === "breakdownNetEarnings" && "font-semibold",
              row.isInformational && "mt-2 border-trovela-creme-dark border-t pt-2 text-trovela-grey",
            )}
          >
            <dt>{t(row.key)}</dt>
            <dd className="tabular-nums">{formatMoney(row.cents, currency, locale)}</dd>
          </div>
        ))}
      </dl>
    </details>
  );
}
