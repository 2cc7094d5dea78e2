/*
 * Takes the price that the fleet pays to whoever drives and shows the margin left from the selling
 * price. The audience decides the label, the explanation in the popover and whether the field can
 * be used at all. Prices are euro-style decimal amounts or an empty string, and are turned into
 * cents before they are subtracted.
 */
import type { AssigneeKind } from "#app/orders/carriers";
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { cn } from "#ui/foundation";
import { InfoPopover } from "#ui/overlays";
import { InternalPriceInput } from "./internal-pricing-controls";

type InternalBuyPriceFieldProps = {
  /**
   * An empty string means that nothing was entered, which is kept apart from a price of 0.
   */
  buyPrice: number | "";
  onBuyPriceChange: (price: number | "") => void;
  /** Who gets the price, and therefore sees it. */
  audience: AssigneeKind;
  sellPrice: number | "";
  currency: string;
};

/**
 * Rounding is needed because decimal fractions are inexact: 19.99 * 100 gives 1998.9999999999998,
 * which becomes 1999.
 */
const toCents = (euros: number) => Math.round(euros * 100);

/** What a fleet pays whoever drives, and what is left of the price. */
export function InternalBuyPriceField({
  buyPrice,
  onBuyPriceChange,
  audience,
  sellPrice,
  currency,
}: InternalBuyPriceFieldProps) {
  const t = useTranslations("dashboardPlaceOrder.internalPricing");
  const locale = useLocale();
  const label = t(audience === "carrier" ? "buyPriceCarrier" : "buyPrice");
  // With nobody assigned the input is disabled and shown empty, though buyPrice itself is left as
  // it is and reappears once there is somebody to pay.
  const isOff = audience === "none";
  // Null hides the line, as when either price is missing or the buying price is 0. Selling at 500
  // and buying at 420.50 gives 50000 - 42050 = 7950 cents. A loss is negative and turns amber.
  const marginCents =
    sellPrice !== "" && buyPrice !== "" && buyPrice > 0 ? toCents(sellPrice) - toCents(buyPrice) : null;
  return (
    <div className="flex flex-col gap-1">
      <div className="flex items-end gap-1">
        <div className="min-w-0 flex-1">
          <InternalPriceInput
            id="internal-buy-price"
            label={label}
            ariaLabel={label}
            value={isOff ? "" : buyPrice}
            onChange={onBuyPriceChange}
            currency={currency}
            disabled={isOff}
          />
        </div>
        {!isOff && (
          <InfoPopover label={t("buyInfo.label")} title={label}>
            <p>{t(`buyInfo.${audience}`)}</p>
          </InfoPopover>
        )}
      </div>
      {isOff && <p className="text-trovela-grey text-xs">{t("buyNeedsDriver")}</p>}
      {!isOff && marginCents !== null && (
        <p className={cn("text-xs tabular-nums", marginCents < 0 ? "text-amber-text" : "text-trovela-grey")}>
          {t("margin", { amount: formatMoney(marginCents, currency, locale) })}
        </p>
      )}
    </div>
  );
}
