import { useMemo } from "react";
import { useTranslations } from "#ui/environment";
import type { SizePresetKey } from "../rules/shipment-items";

/** The words for goods that have no name of their own. */
export function useShipmentLabels() {
  const t = useTranslations("transportChoice.shipment");
  const tPreset = useTranslations("dashboardPlaceOrder.transportChoice.presets");
  return useMemo(
    () => ({
      euroPallet: t("euroPallet"),
      custom: t("newItem"),
      legacyPreset: (preset: SizePresetKey) => tPreset(preset),
    }),
    [t, tPreset],
  );
}
