/*
 * Shows the volume tiers as cards with their monthly price and marks the one recommended from
 * recent usage. Tiers with individual pricing show a text in place of an amount. Beneath the cards
 * a note can tell what orders cost beyond the largest tier with a fixed price. The chosen volume
 * lives in the parent and is reported back as the tier's units.
 */
import {
  formatTmsMoney,
  type TmsPriceList,
  type TmsVolumeOption,
  tmsDispositionAmount,
  tmsUnitPriceAbove,
} from "#app/plans-payments/contract";
import { useLocale, useTranslations } from "#ui/environment";
import { Badge } from "#ui/foundation";
import { OptionCard } from "./option-card";

type TmsVolumeTierPickerProps = {
  tiers: readonly TmsVolumeOption[];
  /**
   * Must equal the units of a tier exactly; a number between two tiers selects no card.
   */
  value: number;
  /**
   * Also matched exactly against a tier's units. The badge needs the recent count as well, so with
   * that being null no recommendation appears.
   */
  recommended?: number | undefined;
  /** Orders in a usual month of late, on which the recommendation rests. */
  recentUnits: number | null;
  priceList: TmsPriceList;
  disabled?: boolean;
  /**
   * Set to false to leave out the note below the cards. The note also disappears when there is no
   * tier with a fixed price or no unit price above it.
   */
  aboveNote?: boolean;
  onChange: (units: number) => void;
};

/** How many orders a month the fleet plans for. */
export function TmsVolumeTierPicker({
  tiers,
  value,
  recommended,
  recentUnits,
  priceList,
  disabled,
  aboveNote = true,
  onChange,
}: TmsVolumeTierPickerProps) {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.checkout");
  const locale = useLocale();
  const count = (units: number) => units.toLocaleString(locale);
  const money = (cents: number) => formatTmsMoney(cents, priceList.currency, locale);
  // Takes the last tier in list order that is not individual, so the tiers must be sorted by
  // rising volume. With 100, 300 and an individual 1000 the note speaks of 300.
  const last = tiers.filter(({ individual }) => !individual).at(-1);
  const above = last ? tmsUnitPriceAbove(priceList, last.units) : null;
  return (
    <div className="@container">
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a frame of its own. */}
      <div role="group" aria-label={t("volumeTitle")} className="grid @2xl:grid-cols-4 grid-cols-2 gap-3">
        {tiers.map(({ units, individual, perWorkday }) => (
          <OptionCard
            key={units}
            selected={units === value}
            disabled={disabled}
            onSelect={() => onChange(units)}
            title={individual ? t("tierFrom", { units: count(units) }) : t("tierUpTo", { units: count(units) })}
          >
            <span className="mt-1 text-trovela-grey">
              {perWorkday === undefined ? t("tierEnterprise") : t("tierPerWorkday", { count: count(perWorkday) })}
            </span>
            <span className="mt-3 tabular-nums">
              {individual ? (
                t("tierIndividual")
              ) : (
                <>
                  <span className="text-trovela-grey">{t("tierPriceLead")}</span>{" "}
                  {money(tmsDispositionAmount(priceList, units))}
                </>
              )}
            </span>
            {recommended === units && recentUnits !== null && (
              <Badge variant="info" className="mt-2 h-auto self-start whitespace-normal py-1 leading-4">
                {t("tierRecommended", { count: count(recentUnits) })}
              </Badge>
            )}
          </OptionCard>
        ))}
      </div>
      {aboveNote && last && above !== null && (
        <p className="mt-3 text-sm text-trovela-grey">
          {t("tierAbove", {
            units: count(last.units),
            unit: money(above),
            enterprise: count(priceList.disposition.enterpriseFromUnits),
          })}
        </p>
      )}
    </div>
  );
}
