/*
 * Lists the order price tiers with their bounds and prices, and marks the one that the recent
 * number of orders falls into. The rows come from tmsTierBreakdown, while the notes below draw on
 * the volume options and the annual term of the same price list. It only displays: it holds no
 * state and sends nothing.
 */
import {
  findTmsContractTerm,
  formatTmsMoney,
  type TmsPriceList,
  tmsTierBreakdown,
  tmsUnitPriceAbove,
  tmsVolumeOptions,
} from "#app/plans-payments/contract";
import { TMS_CARD_LIST_CLASS } from "#app/plans-payments/contract-view";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge, cn } from "#ui/foundation";

type TmsOrderTiersSectionProps = { priceList: TmsPriceList; recentUnits: number | undefined };

/** What orders cost by their number in a month. */
export function TmsOrderTiersSection({ priceList, recentUnits = 0 }: TmsOrderTiersSectionProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.orderTiers");
  const tCheckout = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const locale = useLocale();
  const count = (units: number) => units.toLocaleString(locale);
  const money = (cents: number) => formatTmsMoney(cents, priceList.currency, locale);

  // The last option that is not individual, so this relies on the options coming in ascending
  // order. It is undefined if each option is individual.
  const last = tmsVolumeOptions(priceList)
    .filter(({ individual }) => !individual)
    .at(-1);
  // Null when there is no such option or no unit price above it; the first note is then dropped.
  const above = last ? tmsUnitPriceAbove(priceList, last.units) : null;
  const months = findTmsContractTerm(priceList, "annual")?.freeMonthsPerYear ?? 0;
  // Entries may be undefined or false and are filtered out before joining. The second is always
  // text, so the paragraph is not empty.
  const notes = [
    last &&
      above !== null &&
      tCheckout("tierAbove", {
        units: count(last.units),
        unit: money(above),
        enterprise: count(priceList.disposition.enterpriseFromUnits),
      }),
    months > 0 ? t("note", { months }) : t("noteMonthly"),
  ];
  // An order price is shown per unit as soon as it has a unit amount: (0, 0) is free, (2900, 0) is
  // flat and (0, 12) is per order.
  const priceOf = (flatCents: number, unitCents: number) => {
    if (flatCents === 0 && unitCents === 0) return t("free");
    return unitCents === 0 ? t("flat", { amount: money(flatCents) }) : t("unit", { amount: money(unitCents) });
  };

  return (
    <section aria-labelledby="tms-order-tiers">
      <h3 id="tms-order-tiers" className="mb-3 font-semibold text-lg">
        {t("title")}
      </h3>
      <ul className={TMS_CARD_LIST_CLASS}>
        {tmsTierBreakdown(priceList, 0).map(({ from, to, flatAmountCents, unitAmountCents }) => {
          // Both bounds count, and a null upper bound has no end. With 240 recent orders the tier
          // from 101 to 500 is marked; with 0, also the default for an unknown number, none is.
          const isRecent = recentUnits > 0 && recentUnits >= from && (to === null || recentUnits <= to);
          return (
            <li
              key={from}
              aria-current={isRecent || undefined}
              className={cn(
                "flex flex-wrap items-center gap-x-3 gap-y-1 py-3 text-sm",
                isRecent && "ring-2 ring-trovela-navy ring-inset first:rounded-t-2xl last:rounded-b-2xl",
              )}
            >
              <span>
                {to === null ? t("from", { from: count(from) }) : t("range", { from: count(from), to: count(to) })}
              </span>
              {isRecent && <Badge variant="secondary">{t("recent", { count: recentUnits })}</Badge>}
              <span className="ms-auto font-medium tabular-nums">{priceOf(flatAmountCents, unitAmountCents)}</span>
            </li>
          );
        })}
      </ul>
      <p className="mt-3 text-sm text-trovela-grey">{notes.filter(Boolean).join(" ")}</p>
    </section>
  );
}
