/*
 * Turns the state of a price estimate into one of three views: the price lines, a loading
 * placeholder or an alert with a reason. `PriceCard` picks the view, and `PriceLines` works out
 * rows, tax text and total from the last quote. The last quote stays on screen, faded, while a new
 * one is loading, but gives way to the alert once the estimate fails or expires.
 */
import type { CatalogExtra } from "#app/orders";
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, cn, Skeleton } from "#ui/foundation";
import { ReviewCard } from "../components/frame/review-card";
import type { PriceEstimate } from "../data/use-price-estimate";
import { useQuotePriceBreakdown } from "../data/use-quote-price-breakdown";
import { useVoucherRejectionText } from "../data/use-voucher-rejection-text";
import { useVatText } from "../pricing/use-vat-text";
import { estimateErrorKey } from "../rules/price-estimate";
import { type QuoteSnapshot, quotedAmountCents } from "../rules/quote";
import type { VoucherRejection } from "../rules/voucher-rejection";

type PriceCardProps = {
  price: PriceEstimate;
  catalogExtras?: readonly CatalogExtra[] | undefined;
  /** Why the promo code does not count. */
  voucher: VoucherRejection | undefined;
};

/** What the order costs, line by line. */
export function PriceCard({ price, catalogExtras, voucher }: PriceCardProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const voucherText = useVoucherRejectionText();
  const { state, error, latest, refresh } = price;
  // Both cases hide the last quote even though it is still held in `latest`, so an outdated total
  // does not stand beside the alert.
  const isFailed = state.kind === "error" || state.kind === "expired";
  // The order matters: expiry is named before anything else, then the rejected code, then the
  // error at hand. The general text covers a failure that carries no error.
  const failureText = () => {
    if (state.kind === "expired") return t("estimateExpired");
    return voucher ? voucherText(voucher) : t(error ? estimateErrorKey(error) : "estimateError");
  };
  // The placeholder is for the first load only, when there is no `latest` yet. A rejected promo
  // code gets no retry button, and a retry that fails is caught here so that it causes no
  // unhandled rejection.
  return (
    <ReviewCard
      title={t("internalSectionPricing")}
      className="@4xl:rounded-b-none @4xl:border-b-0 @4xl:pb-0"
      aria-busy={state.kind === "loading"}
    >
      {/* While the next price is worked out, the last one keeps its place. */}
      {latest && !isFailed && (
        <PriceLines quote={latest} isStale={!state.isReady} {...(catalogExtras && { catalogExtras })} />
      )}
      {!latest && state.kind === "loading" && (
        <div role="status" className="flex flex-col gap-3">
          <span className="sr-only">{t("estimateLoading")}</span>
          <Skeleton className="h-5" />
          <Skeleton className="h-5" />
          <Skeleton className="h-8" />
        </div>
      )}
      {isFailed && (
        <div role="alert" className="flex flex-wrap items-center gap-3 text-destructive text-sm">
          <span className="min-w-0 flex-1 basis-40">{failureText()}</span>
          {!voucher && (
            <Button variant="outline" size="chat" onClick={() => refresh().catch(() => {})}>
              {t("estimateRetry")}
            </Button>
          )}
        </div>
      )}
    </ReviewCard>
  );
}

type PriceLinesProps = { quote: QuoteSnapshot; isStale: boolean; catalogExtras?: readonly CatalogExtra[] };

/**
 * Separate from the card because its hooks need a quote, and hooks cannot be called under a
 * condition; the card mounts it only when there is one.
 */
function PriceLines({ quote, isStale, catalogExtras }: PriceLinesProps) {
  const t = useTranslations("dashboardOrderConfirm");
  const locale = useLocale();
  const breakdown = useQuotePriceBreakdown(quote, catalogExtras);
  const vat = useVatText(quote);
  // The breakdown's total goes first, then the amount of the quote, then zero. `??` lets a real
  // total of 0 stand, where `||` would pass it over.
  const totalCents = breakdown?.totalCents ?? quotedAmountCents(quote) ?? 0;
  // Without a breakdown only the total is drawn. The total also stands unformatted in
  // `data-amount-cents`: 4990 there is shown as 49.90 in the quote's currency, or in euros if that
  // is empty.
  return (
    <dl className={cn("flex flex-col gap-2.5 text-[15px] transition-opacity", isStale && "opacity-50")}>
      {breakdown?.rows.map(({ key, label, value, tone }) => (
        <div
          key={key}
          className={cn("flex justify-between gap-4 text-trovela-grey", tone === "saving" && "text-green-text")}
        >
          <dt className="min-w-0">{label}</dt>
          <dd className={cn("shrink-0 tabular-nums", tone !== "saving" && "text-trovela-navy")}>{value}</dd>
        </div>
      ))}
      <div className="mt-1 flex items-baseline justify-between gap-4 border-trovela-creme border-t pt-4">
        <dt>
          <span className="font-semibold">{t("total")}</span>
          {vat && <span className="ms-1.5 text-sm text-trovela-grey">{vat}</span>}
        </dt>
        <dd className="font-bold text-2xl tabular-nums" data-amount-cents={totalCents}>
          {formatMoney(totalCents, quote.currency || "EUR", locale)}
        </dd>
      </div>
    </dl>
  );
}
