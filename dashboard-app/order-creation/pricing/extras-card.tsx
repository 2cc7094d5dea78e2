/*
 * Shows the bookable extras of the chosen vehicle in a collapsible card, taken from the fleet's
 * own catalogue for internal orders and from the vehicle's offer otherwise. The loaded offer goes
 * through useFittedExtras together with the current selection, and the result tells both the
 * summary and the open section whether something was adjusted. The selection itself stays with the
 * caller.
 */
import { PackagePlus } from "lucide-react";
import type { ComponentProps } from "react";
import { useTranslations } from "#ui/environment";
import { OrderFormCard } from "../components/frame/order-form-card";
import { useFleetCatalogExtras, useVehicleExtras } from "../data/use-offered-extras";
import { FleetExtrasSection, VehicleExtrasSection } from "./extras-sections";
import { useFittedExtras } from "./use-fitted-extras";

/**
 * The card supplies vehicleId and isAdjusted itself, so callers cannot pass them.
 */
type ExtrasCardProps = Omit<ComponentProps<typeof VehicleExtrasSection>, "vehicleId" | "isAdjusted"> & {
  vehicleTypeId: string | null;
  isInternal: boolean;
};

/** Services that come with the vehicle; closed until somebody looks for them, since most orders need none. */
export function ExtrasCard({ vehicleTypeId, isInternal, ...section }: ExtrasCardProps) {
  const t = useTranslations("dashboardPlaceOrder.extras");
  // Both hooks run on every render because hooks may not be called conditionally; the one that is
  // not needed gets null.
  const vehicleExtras = useVehicleExtras(isInternal ? null : vehicleTypeId);
  const fleetExtras = useFleetCatalogExtras(isInternal ? vehicleTypeId : null);
  const { data: extras } = isInternal ? fleetExtras : vehicleExtras;
  // Also while the card is closed: what is not offered must not be ordered.
  const isAdjusted = useFittedExtras({ vehicleTypeId, extras, state: section.state, onChange: section.onChange });
  // Must stay below the hooks. While the fleet catalogue loads, extras is undefined and the card
  // remains visible.
  if (!vehicleTypeId || (isInternal && extras?.length === 0)) return null;

  const names = Object.values(section.state.selected).map(({ name }) => name);
  const summary = [isAdjusted && t("restoredSelectionAdjusted"), names.filter(Boolean).join(", ")];
  return (
    <OrderFormCard id="order-extras" icon={PackagePlus} title={t("label")} summary={summary.filter(Boolean).join(" ")}>
      {isInternal ? (
        <FleetExtrasSection vehicleTypeId={vehicleTypeId} isAdjusted={isAdjusted} {...section} />
      ) : (
        <VehicleExtrasSection vehicleId={vehicleTypeId} isAdjusted={isAdjusted} {...section} />
      )}
    </OrderFormCard>
  );
}
