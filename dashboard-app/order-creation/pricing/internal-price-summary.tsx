/*
 * Picks one of several views from the mode and status of a price worked out elsewhere: a note that
 * there is no price, a skeleton, a problem with or without a retry button, or the total. The order
 * of the returns matters, as the total is reached only after the tariff's loading and problem
 * states are ruled out. Rows of the fare, where there are some, open in a popover beside the
 * total.
 */
import { formatMoney } from "#app/runtime";
import { useLocale, useTranslations } from "#ui/environment";
import { Button, Skeleton } from "#ui/foundation";
import { PriceBreakdownPopover } from "#ui/overlays";
import { useFleetFareRows } from "../data/use-fleet-fare-rows";
import type { InternalPrice } from "./use-internal-price";

/**
 * Maps a status to the last part of its text key. The literal types let the translation key be
 * checked where it is put together.
 */
const PROBLEMS = { incomplete: "incomplete", missing: "missing", error: "error", expired: "expired" } as const;

/** What a fleet's own order is sold for, at the foot of its form. */
export function InternalPriceSummary({ price }: { price: InternalPrice }) {
  const t = useTranslations("dashboardPlaceOrder");
  const tConfirm = useTranslations("dashboardOrderConfirm");
  const tCommon = useTranslations("common");
  const locale = useLocale();
  const fareRows = useFleetFareRows();
  const { mode, status, quote } = price;
  if (mode === "none") return <p className="text-sm text-trovela-grey">{t("internalPricing.none")}</p>;
  if (mode === "fleet_tariff" && status === "loading") {
    return (
      <div role="status">
        <Skeleton className="mb-1.5 h-6 w-24" aria-hidden="true" />
        <span className="text-sm text-trovela-grey">{t("internalPricing.loading")}</span>
      </div>
    );
  }
  // The second look at "loading" is for the type checker: the return above tests two variables at
  // once and so does not narrow status, which must be a key of PROBLEMS here. Trying again is
  // offered for an error or an expired quote, as the other two problems have no retry button.
  if (mode === "fleet_tariff" && status !== "ready" && status !== "loading") {
    return (
      <p role="status" className="flex flex-wrap items-center gap-2 text-sm text-trovela-grey">
        {t(`internalPricing.${PROBLEMS[status]}`)}
        {(status === "error" || status === "expired") && (
          <Button variant="outline" size="chat" onClick={price.retry}>
            {tCommon("retry")}
          </Button>
        )}
      </p>
    );
  }
  // The strict comparison matters: a price of 0 is a price and is shown, while an empty field is
  // not.
  if (price.price === "") return <p className="text-sm text-trovela-grey">{t("internalPricing.none")}</p>;
  const currency = quote?.currency ?? "EUR";
  // Rounding removes what floating point leaves behind: 19.99 * 100 gives 1998.9999999999998,
  // which becomes 1999 cents.
  const total = formatMoney(Math.round(price.price * 100), currency, locale);
  const rows = fareRows(quote?.fareBreakdown, { currency, ...(quote && { extras: quote.extras }) });
  return (
    <div>
      <div className="flex items-center gap-1">
        <span className="font-bold text-2xl tabular-nums">{total}</span>
        {rows.length > 0 && (
          <PriceBreakdownPopover
            label={t("priceBreakdown.title")}
            rows={rows.map(({ key, label, amount }) => ({ key, label, value: amount }))}
            total={{ label: tConfirm("total"), value: total }}
            align="start"
          />
        )}
      </div>
      <p className="text-sm text-trovela-grey">{t("internalAssignment.net")}</p>
    </div>
  );
}
