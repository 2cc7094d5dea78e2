/*
 * Shows what a fleet's own order costs and, where they apply, its buy price and the stop at which
 * the driver collects cash. The amount comes from internalAmount, which the review step also uses
 * for the label of its button, so both show the same figure. Tariff lines appear when the draft
 * holds a tariff quote; a manual price has a total alone.
 */
import { formatMoney } from "#app/runtime";
import { joinFacts } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";
import { ReviewCard } from "../components/frame/review-card";
import { useFleetFareRows } from "../data/use-fleet-fare-rows";
import { cashStopOptions, normalizeCashStopIndex } from "../rules/cash-stop";
import { draftBuyPriceCents } from "../rules/draft-assignee";
import type { OrderDraft } from "../rules/order-draft";

/** What a fleet's own order is sold for; nothing for one without a price. */
export function internalAmount({ internalPricingMode, internalQuote, internalPrice }: OrderDraft) {
  // A quoted amount is in cents already and keeps the currency of its quote.
  if (internalPricingMode === "fleet_tariff" && internalQuote) {
    return { cents: internalQuote.amountCents, currency: internalQuote.currency };
  }
  // Tariff mode without a quote ends here too and has no amount. The check is for a number, not
  // for a truthy value, so a manual price of 0 still counts as a price.
  if (internalPricingMode !== "manual" || typeof internalPrice !== "number") return undefined;
  // Manual prices are entered in whole units, and a product of fractions can fall just short:
  // 19.99 * 100 gives 1998.9999999999998, which rounds to 1999 cents.
  return { cents: Math.round(internalPrice * 100), currency: "EUR" };
}

/** The price of a fleet's own order, by its tariff line by line. */
export function InternalPriceCard({ draft }: { draft: OrderDraft }) {
  const t = useTranslations("dashboardPlaceOrder");
  const locale = useLocale();
  const fareRows = useFleetFareRows();
  // The mode becomes part of a translation key below, so an unset one has to turn into "none"
  // first.
  const { internalPricingMode: mode = "none", internalQuote: quote } = draft;
  const amount = internalAmount(draft);
  // A draft without a buy price counts as 0, which hides its row.
  const buyPriceCents = draftBuyPriceCents(draft) ?? 0;
  // A position counted from 0 in the list of possible cash stops; people see it counted from 1, so
  // index 1 reads "2." before the stop's name, or its address if it has no name.
  const cashIndex = normalizeCashStopIndex(draft);
  const cashStop = cashStopOptions(draft.stops)[cashIndex];
  // The same condition as in internalAmount, so the lines and the total below them come from one
  // quote.
  const isTariff = mode === "fleet_tariff" && quote;
  const rows = isTariff ? fareRows(quote.fareBreakdown, { currency: quote.currency, extras: quote.extras }) : [];
  return (
    <ReviewCard title={t("internalSectionPricing")} className="@4xl:rounded-b-none @4xl:border-b-0 @4xl:pb-0">
      <dl className="flex flex-col gap-2.5 text-[15px]">
        {rows.map(({ key, label, amount }) => (
          <div key={key} className="flex justify-between gap-4 text-trovela-grey">
            <dt>{label}</dt>
            <dd className="text-trovela-navy tabular-nums">{amount}</dd>
          </div>
        ))}
        <div className="flex items-baseline justify-between gap-4">
          <dt className="text-trovela-grey">
            {joinFacts([t(`internalPricing.${mode}`), amount && t("internalAssignment.net")])}
          </dt>
          {amount && (
            <dd className="font-bold text-2xl tabular-nums">{formatMoney(amount.cents, amount.currency, locale)}</dd>
          )}
        </div>
        {buyPriceCents > 0 && (
          <div className="flex justify-between gap-4 text-trovela-grey">
            <dt>{t("internalPricing.buyPrice")}</dt>
            <dd className="text-trovela-navy tabular-nums">{formatMoney(buyPriceCents, "EUR", locale)}</dd>
          </div>
        )}
      </dl>
      {draft.internalDriverCollectsCash && (
        <p className="mt-2.5 text-sm text-trovela-grey">
          {joinFacts([
            t("internalAssignment.collectsCash"),
            `${cashIndex + 1}. ${cashStop?.name || cashStop?.address}`,
          ])}
        </p>
      )}
    </ReviewCard>
  );
}
