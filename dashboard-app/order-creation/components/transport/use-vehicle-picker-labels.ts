/*
 * Gathers the texts of the vehicle picker from three translation namespaces into one object.
 */
import { useMemo } from "react";
import { useTranslations } from "#ui/environment";
import type { VehicleTypePickerProps } from "#ui/logistics";

/** The words of the vehicle picker in the order form. */
export function useVehiclePickerLabels(): VehicleTypePickerProps["labels"] {
  const t = useTranslations("dashboardPlaceOrder");
  const tCommon = useTranslations("common");
  const tCatalog = useTranslations("vehicleTypeCatalog");
  // The object stays the same until one of the three translators changes, so a render of the form
  // alone does not hand the picker new labels. A further translator used inside belongs in the
  // dependency list as well.
  return useMemo(
    () => ({
      heading: t("vehicleType"),
      loading: tCommon("loading"),
      error: t("errorLoadingVehicles"),
      empty: t("noVehiclesAvailable"),
      info: t("vehicleInfo"),
      pallets: tCatalog("specs.pallets"),
      palletsShort: tCatalog("specs.palletsShort"),
      loadArea: tCatalog("specs.dimensions"),
      payload: tCatalog("specs.payload"),
      examples: tCatalog("examplesLabel"),
      models: tCatalog("modelExamplesLabel"),
    }),
    [t, tCommon, tCatalog],
  );
}
