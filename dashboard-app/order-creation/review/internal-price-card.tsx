import type { ReactNode } from "react";
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { useFleetFareRows } from "../data/use-fleet-fare-rows";
import type { OrderDraft } from "../rules/order-draft";
import { ReviewCard } from "./review-card";

/** What a fleet's own order is sold for. */
export function InternalPriceCard({ draft, children }: { draft: OrderDraft; children: ReactNode }) {
  const t = useTranslations("dashboardOrderConfirm");
  const tPricing = useTranslations("dashboardPlaceOrder.internalPricing");
  const locale = useLocale();
  const fareRows = useFleetFareRows();
  const { internalPricingMode: mode = "none", internalQuote: quote, internalPrice } = draft;
  const isTariff = mode === "fleet_tariff" && quote;
  const cents = isTariff ? quote.amountCents : typeof internalPrice === "number" ? Math.round(internalPrice * 100) : 0;
  const currency = quote?.currency ?? "EUR";
  const rows = isTariff ? fareRows(quote.fareBreakdown, { currency, extras: quote.extras }) : [];
  return (
    <ReviewCard title={t("price")}>
      <dl className="flex flex-col gap-2.5 text-[15px]">
        {rows.map(({ key, label, amount }) => (
          <div key={key} className="flex justify-between gap-4 text-trovela-grey">
            <dt>{label}</dt>
            <dd className="text-trovela-navy tabular-nums">{amount}</dd>
          </div>
        ))}
        <div className="flex items-baseline justify-between gap-4">
          <dt className="text-trovela-grey">{tPricing(mode)}</dt>
          {mode !== "none" && (
            <dd className="font-bold text-2xl tabular-nums">{formatMoney(cents, currency, locale)}</dd>
          )}
        </div>
      </dl>
      <div className="mt-4 hidden flex-col gap-3 @4xl:flex">{children}</div>
    </ReviewCard>
  );
}
