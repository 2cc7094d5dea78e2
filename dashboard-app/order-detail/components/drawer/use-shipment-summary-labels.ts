import { useMemo } from "react";
import { useShipmentLabels } from "#app/order-creation";
import { useTranslations } from "#ui/environment";
import type { ShipmentSummaryLabels } from "./shipment-summary";

/** The words of the goods in an order's drawer. */
export function useShipmentSummaryLabels(): ShipmentSummaryLabels {
  const t = useTranslations("orderSheet");
  const tChoice = useTranslations("transportChoice");
  const { euroPallet, legacyPreset } = useShipmentLabels();
  return useMemo(
    () => ({
      heading: t("section.goods"),
      reference: t("goods.reference"),
      packages: t("goods.packages"),
      weight: t("goods.weight"),
      volume: t("goods.volume"),
      preset: (preset) => (preset === "euro_pallet" ? euroPallet : legacyPreset(preset)),
      item: (number) => tChoice("itemNumber", { number }),
      weightEach: tChoice("itemWeightEach"),
      fragile: tChoice("itemFragile"),
      upright: tChoice("itemKeepUpright"),
      noStacking: tChoice("itemNoStacking"),
    }),
    [t, tChoice, euroPallet, legacyPreset],
  );
}
