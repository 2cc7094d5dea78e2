/*
 * Shows the state of a price estimate next to the button that carries the order on. The parent
 * owns the state and both callbacks; the panel picks one display for it: price, skeleton, hint, or
 * error with a retry. A ready quote goes to an inner component that formats the amount, VAT, net
 * price, distance and duration. The button stands outside these branches and obeys its own props,
 * so the kind of estimate doesn't disable it here.
 */
import type { ReactNode } from "react";
import type { CatalogExtra } from "#app/orders";
import { formatMoney } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { PriceBreakdownPopover } from "#ui/overlays";
import { OrderSubmitButton } from "../components/frame/order-submit-button";
import { useQuotePriceBreakdown } from "../data/use-quote-price-breakdown";
import { useVoucherRejectionText } from "../data/use-voucher-rejection-text";
import { type EstimateState, estimateErrorKey } from "../rules/price-estimate";
import { type QuoteSnapshot, quotedAmountCents } from "../rules/quote";
import { voucherRejection } from "../rules/voucher-rejection";
import { useVatText } from "./use-vat-text";

type EstimatePanelProps = {
  state: EstimateState;
  /**
   * Left as unknown, since it may be whatever a failed call threw. Its text is shown in the
   * "error" state alone; an expired estimate has its own.
   */
  error?: unknown;
  onRetry: () => void;
  onContinue: () => void;
  disabled?: boolean;
  isContinuing?: boolean;
  /**
   * Says more exactly what is still needed; without it a general hint stands in the "incomplete"
   * state.
   */
  incompleteHint?: string | undefined;
  actionLabel?: string | undefined;
  /** Businesses reckon without VAT. */
  showNetPrice?: boolean;
  catalogExtras?: readonly CatalogExtra[] | undefined;
};

/** The foot of the order form: what the order costs, and the way on. A missing price never holds the user up. */
export function EstimatePanel({
  state,
  error,
  onRetry,
  onContinue,
  disabled = false,
  isContinuing = false,
  incompleteHint,
  actionLabel,
  showNetPrice = false,
  catalogExtras,
}: EstimatePanelProps) {
  const t = useTranslations("dashboardPlaceOrder");
  // Both kinds offer the retry and are announced as an alert, which screen readers speak at once;
  // the other states use the calmer status role.
  const isFailed = state.kind === "error" || state.kind === "expired";
  const voucherText = useVoucherRejectionText();
  const voucher = voucherRejection(error);
  // Goes from the most exact reason to the most general: a rejected voucher, then the key found
  // for the error, then a plain text if no error was given. As a function it is worked out just
  // when the message is rendered.
  const errorText = () => (voucher ? voucherText(voucher) : t(error ? estimateErrorKey(error) : "estimateError"));

  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-2 px-4 py-3 sm:px-8">
      <div
        role={isFailed ? "alert" : "status"}
        aria-busy={state.kind === "loading"}
        className="flex min-h-12 min-w-0 flex-1 basis-60 items-center text-sm text-trovela-grey"
      >
        {state.isReady && (
          <ReadyPrice quote={state.quote} showNetPrice={showNetPrice} {...(catalogExtras && { catalogExtras })} />
        )}
        {state.kind === "loading" && (
          <div className="flex flex-col gap-1.5">
            <Skeleton className="h-6 w-24" aria-hidden="true" />
            <span>{t("estimateLoading")}</span>
          </div>
        )}
        {state.kind === "incomplete" && (incompleteHint ?? t("estimateHint"))}
        {isFailed && (
          <div className="flex min-w-0 flex-1 items-center gap-3">
            <span className="min-w-0 flex-1 text-destructive">
              {state.kind === "expired" ? t("estimateExpired") : errorText()}
            </span>
            <Button variant="outline" size="chat" onClick={onRetry}>
              {t("estimateRetry")}
            </Button>
          </div>
        )}
      </div>
      <div className="min-w-60 flex-1">
        <OrderSubmitButton
          label={actionLabel ?? t("continue")}
          onClick={onContinue}
          disabled={disabled}
          isContinuing={isContinuing}
        />
      </div>
    </div>
  );
}

/**
 * With exact optional property types, catalogExtras may be left out but not passed as undefined.
 * That is why the panel spreads it in when it has one.
 */
type ReadyPriceProps = { quote: QuoteSnapshot; showNetPrice: boolean; catalogExtras?: readonly CatalogExtra[] };

function ReadyPrice({ quote, showNetPrice, catalogExtras }: ReadyPriceProps): ReactNode {
  const t = useTranslations("dashboardPlaceOrder");
  const tConfirm = useTranslations("dashboardOrderConfirm");
  const locale = useLocale();
  // May be missing; then the price stands alone, without the popover and the discount line.
  const breakdown = useQuotePriceBreakdown(quote, catalogExtras);
  const vat = useVatText(quote);
  // An empty currency falls back to euros as well, which ?? would let through.
  const currency = quote.currency || "EUR";
  // Whole cents, used for the visible price and for data-amount-cents alike, so the two agree. A
  // quote without an amount counts as 0.
  const cents = quotedAmountCents(quote) ?? 0;
  // The same least and greatest number of digits keeps the width steady: in English, 12 with one
  // digit gives "12.0", and 47.6 with none gives "48".
  const number = (value: number, digits: number) =>
    value.toLocaleString(locale, { minimumFractionDigits: digits, maximumFractionDigits: digits });
  const meta = t("estimateMeta", { distance: number(quote.distanceKm, 1), duration: number(quote.durationMin, 0) });
  // The net price comes in whole currency units while formatMoney is given cents. Rounding is
  // needed because 19.99 * 100 gives 1998.9999999999998 and has to become 1999. A net price of 0
  // is still shown, as just undefined leaves it out.
  const net =
    showNetPrice && quote.netPrice !== undefined
      ? t("estimateNet", { amount: formatMoney(Math.round(quote.netPrice * 100), currency, locale) })
      : undefined;
  return (
    <div className="min-w-0">
      <div className="flex items-center gap-1">
        <span className="font-bold text-2xl text-trovela-navy tabular-nums" data-amount-cents={cents}>
          {formatMoney(cents, currency, locale)}
        </span>
        {breakdown && (
          <PriceBreakdownPopover
            label={t("priceBreakdown.title")}
            rows={breakdown.rows.map(({ key, label, value, tone }) => ({ key, label, value, tone }))}
            total={{ label: tConfirm("total"), value: breakdown.total }}
            align="start"
          />
        )}
      </div>
      <p className="tabular-nums">{joinFacts([vat, net, meta])}</p>
      {breakdown?.discount && (
        <p className="text-green-text tabular-nums">
          {breakdown.discount.label} {breakdown.discount.value}
        </p>
      )}
    </div>
  );
}
