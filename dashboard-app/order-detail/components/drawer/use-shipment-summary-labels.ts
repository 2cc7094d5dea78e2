/*
 * Gathers the translated words for the shipment summary into one object, mixing plain texts with
 * two functions that need a value first.
 */
import { useMemo } from "react";
import { useShipmentLabels } from "#app/order-creation";
import { useTranslations } from "#ui/environment";
import type { ShipmentSummaryLabels } from "./shipment-summary";

/** The words of the goods in an order's drawer. */
export function useShipmentSummaryLabels(): ShipmentSummaryLabels {
  const t = useTranslations();
  const { euroPallet, legacyPreset } = useShipmentLabels();
  // The object stays the same until a translation source changes, so it can serve as a dependency
  // or a memoised prop.
  return useMemo(
    () => ({
      heading: t("orderEdit.shipment"),
      reference: t("orderSheet.packageLabels.reference"),
      packages: t("orderSheet.goods.packages"),
      weight: t("transportChoice.shipment.weightKg"),
      volume: t("orderSheet.goods.volume"),
      // The euro pallet has its own label; other presets go through legacyPreset.
      preset: (preset) => (preset === "euro_pallet" ? euroPallet : legacyPreset(preset)),
      item: (number) => t("transportChoice.itemNumber", { number }),
      weightEach: t("transportChoice.itemWeightEach"),
      fragile: t("transportChoice.itemFragile"),
      upright: t("transportChoice.itemKeepUpright"),
      noStacking: t("transportChoice.itemNoStacking"),
    }),
    [t, euroPallet, legacyPreset],
  );
}
