/*
 * Turns a quote into the labelled price rows of the order form. The hook picks the amounts from
 * the quote and supplies currency, locale and translations, and priceBreakdownRows builds the
 * rows.
 */
import { useMemo } from "react";
import { type CatalogExtra, type PriceAmounts, type PriceBreakdown, priceBreakdownRows } from "#app/orders";
import { useLocale, useTranslations } from "#ui/environment";
import { type QuotedPrice, quotedAmountCents } from "../rules/quote";

type BrokenDownQuote = QuotedPrice &
  Pick<PriceAmounts, "customerFeeCents" | "extrasTotalCents" | "extraLines"> & {
    routeFareCents?: bigint | number;
    discountTotalCents?: bigint | number;
    discountKind?: string;
    cargoInsurance?: { premiumCents: bigint | number };
    /**
     * Missing or empty, it becomes EUR.
     */
    currency?: string;
  };

/** A quote's price line by line, in the words of the order form. There is none before the route has a price. */
export function useQuotePriceBreakdown(
  quote: BrokenDownQuote | null | undefined,
  catalogExtras?: readonly CatalogExtra[],
): PriceBreakdown | undefined {
  const t = useTranslations("dashboardPlaceOrder");
  const locale = useLocale();
  return useMemo(() => {
    // A missing fare counts as 0, so undefined, 0 and 0n all give no breakdown, while 1n gives
    // one. The negated comparison also turns away NaN.
    if (!quote || !(Number(quote.routeFareCents ?? 0) > 0)) return undefined;
    const { customerFeeCents, extrasTotalCents, extraLines, discountKind, cargoInsurance } = quote;
    return priceBreakdownRows(
      {
        amountCents: quotedAmountCents(quote),
        customerFeeCents,
        cargoInsuranceCents: cargoInsurance?.premiumCents,
        extrasTotalCents,
        extraLines,
        discountCents: quote.discountTotalCents,
        discountKind,
      },
      {
        catalogExtras,
        currency: quote.currency || "EUR",
        // The insurance label lives under its own translation key; the other row keys are looked
        // up under priceBreakdown.
        label: (key) => (key === "cargoInsurance" ? t("cargoInsurance.title") : t(`priceBreakdown.${key}`)),
        locale,
      },
    );
  }, [quote, catalogExtras, t, locale]);
}
