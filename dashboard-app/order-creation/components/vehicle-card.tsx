import { Truck } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { OrderFormCard } from "./frame/order-form-card";
import { TransportSection } from "./transport/transport-section";
import { useVehiclePickerLabels } from "./transport/use-vehicle-picker-labels";

export const VEHICLE_CARD_ID = "order-vehicle";

type VehicleCardProps = Omit<
  ComponentProps<typeof TransportSection>,
  "variant" | "sectionTitle" | "vehicleLabels" | "shipment" | "mode"
> & { summary?: ReactNode };

/** With which vehicle the goods travel. */
export function VehicleCard({ summary, ...transport }: VehicleCardProps) {
  const t = useTranslations("dashboardPlaceOrder");
  return (
    <OrderFormCard id={VEHICLE_CARD_ID} icon={Truck} title={t("vehicleType")} summary={summary} defaultOpen>
      <TransportSection {...transport} variant="section" vehicleLabels={useVehiclePickerLabels()} />
    </OrderFormCard>
  );
}
