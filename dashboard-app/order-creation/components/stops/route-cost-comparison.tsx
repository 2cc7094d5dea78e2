/*
 * Puts the difference between two route costs into one short line of text, and renders nothing
 * while either cost is absent.
 */
import { compareRouteCost, type RouteCost } from "#app/order-creation";
import { joinWords } from "#sdk/locale";
import { useLocale, useTranslations } from "#ui/environment";

type RouteCostComparisonProps = {
  cost?: RouteCost | undefined;
  baseline?: RouteCost | undefined;
  className?: string;
};

/** What the new order of the stops saves: "12 min faster, 3.4 km shorter". */
export function RouteCostComparison({ cost, baseline, className }: RouteCostComparisonProps) {
  const t = useTranslations("routeOrder");
  const locale = useLocale();
  if (!cost || !baseline) return null;

  // No result becomes an empty object, and the filter drops an absent time or distance, so a time
  // difference alone leaves one part.
  const { time, distance } = compareRouteCost(cost, baseline, locale) ?? {};
  const parts = [
    time && t(time.saves ? "faster" : "slower", { value: time.value }),
    distance && t(distance.saves ? "shorter" : "longer", { value: distance.value }),
  ].filter(Boolean);
  return <span className={`tabular-nums ${className ?? ""}`}>{joinWords(parts) || t("same")}</span>;
}
