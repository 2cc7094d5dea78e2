import { PackagePlus } from "lucide-react";
import type { ComponentProps } from "react";
import { useTranslations } from "#ui/environment";
import { OrderFormCard } from "../components/frame/order-form-card";
import { FleetExtrasSection, VehicleExtrasSection } from "./extras-sections";

type ExtrasCardProps = Omit<ComponentProps<typeof VehicleExtrasSection>, "vehicleId"> & {
  vehicleTypeId: string | null;
  isInternal: boolean;
};

/** Services that come with the vehicle; closed until somebody looks for them, since most orders need none. */
export function ExtrasCard({ vehicleTypeId, isInternal, ...section }: ExtrasCardProps) {
  const t = useTranslations("dashboardPlaceOrder.extras");
  if (!vehicleTypeId) return null;
  const summary = Object.values(section.state.selected)
    .map(({ name }) => name)
    .filter(Boolean)
    .join(", ");
  return (
    <OrderFormCard id="order-extras" icon={PackagePlus} title={t("label")} summary={summary}>
      {isInternal ? (
        <FleetExtrasSection vehicleTypeId={vehicleTypeId} {...section} />
      ) : (
        <VehicleExtrasSection vehicleId={vehicleTypeId} {...section} />
      )}
    </OrderFormCard>
  );
}
