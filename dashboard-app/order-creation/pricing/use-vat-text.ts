import { useLocale, useTranslations } from "#ui/environment";
import type { QuoteSnapshot } from "../rules/quote";

/** Such as "incl. 19% VAT"; nothing where the platform does not sell the transport itself. */
export function useVatText({ taxRateBps }: Pick<QuoteSnapshot, "taxRateBps">): string | undefined {
  const t = useTranslations("dashboardOrderConfirm");
  const locale = useLocale();
  if (!taxRateBps) return undefined;
  const rate = (taxRateBps / 10_000).toLocaleString(locale, { style: "percent", maximumFractionDigits: 1 });
  return t("vatIncluded", { rate });
}
