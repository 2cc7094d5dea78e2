/*
 * Shows the state of a price quote: a placeholder while loading, a message when it failed, a hint
 * when there is none, and otherwise the price with distance and duration. The checks run in that
 * order, so the code after them can rely on a quote.
 */
import type { ReactNode } from "react";
import { formatMoney } from "#app/runtime";
import { useTranslations } from "#ui/environment";
import { cn, Skeleton } from "#ui/foundation";
import { LoadFailure } from "#ui/tables";
import type { BookingQuoteState } from "../data/use-public-booking-quote";

type BookingPriceEstimateProps = {
  locale: string;
  state: BookingQuoteState;
  /** Stands there as long as no price can be named. */
  fallbackHint: ReactNode;
  compact?: boolean;
  /** Lists what the price is made of. */
  withBreakdown?: boolean;
};

/** What the fleet asks for the booking as it is entered. */
export function BookingPriceEstimate(props: BookingPriceEstimateProps) {
  const { locale, state, fallbackHint, compact = false, withBreakdown = true } = props;
  const t = useTranslations("fleetBookingPage.public.estimate");
  const tCheckout = useTranslations("businessCarriers.checkout");
  const { isLoading, ready, errorKind, quote, retry } = state;
  if (isLoading) {
    return (
      <div role="status" aria-busy="true" aria-label={t("loading")} className="flex flex-col gap-1.5 py-0.5">
        <Skeleton className="h-6 w-24" />
        <Skeleton className="h-4 w-32" />
      </div>
    );
  }
  // An unavailable price gets plain text, since only a transient failure offers a retry. Both
  // count only while ready is set; otherwise the fallback hint shows, even if an error is still in
  // the state.
  if (ready && errorKind === "unavailable") return <p className="text-sm text-trovela-grey">{t("unavailable")}</p>;
  if (ready && errorKind === "transient") return <LoadFailure inline message={t("error")} onRetry={retry} />;
  if (!ready || !quote) return <p className="text-sm text-trovela-grey">{fallbackHint}</p>;

  // Amounts are in cents and may arrive as bigint, hence the conversion. An empty currency code
  // falls back to EUR.
  const money = (cents: number | bigint) => formatMoney(Number(cents), quote.currencyCode || "EUR", locale);
  // Always one decimal: 12345 metres become 12.3 in English and 12,3 in German.
  const kilometers = new Intl.NumberFormat(locale, { minimumFractionDigits: 1, maximumFractionDigits: 1 }).format(
    quote.distanceMeters / 1000,
  );
  // Rounded to whole minutes but at least 1: 150 seconds give 3, and 20 seconds give 1 instead of
  // 0.
  const minutes = Math.max(Math.round(quote.durationSeconds / 60), 1);
  // The breakdown needs extras whose total is above zero; with free extras alone, the fare line
  // would only repeat the price.
  return (
    <div role="status" className="flex flex-col gap-0.5 text-sm tabular-nums">
      <p className={cn("font-semibold", compact ? "text-xl leading-7" : "text-3xl leading-10")}>
        {quote.quoteMode === "estimate" && <span className="font-normal text-base">{t("from")} </span>}
        {money(quote.amountCents)}
      </p>
      <p className="text-trovela-grey">{tCheckout("inclVat")}</p>
      {quote.extras.length > 0 && quote.extrasTotalCents > 0 && withBreakdown && (
        <ul className="flex flex-col">
          <li>{`${t("fare")}: ${money(quote.fareCents)}`}</li>
          {quote.extras.map(({ extraId, optionId, name, optionName, quantity, totalPriceCents }) => (
            <li key={`${extraId}/${optionId}`}>
              {name}
              {optionName && ` · ${optionName}`}
              {quantity > 1 && ` × ${quantity}`}: {money(totalPriceCents)}
            </li>
          ))}
        </ul>
      )}
      <p className="text-trovela-grey">{`${kilometers} km · ${minutes} min`}</p>
      {quote.quoteMode === "binding" && <p className="text-trovela-grey">{t("validity")}</p>}
    </div>
  );
}
