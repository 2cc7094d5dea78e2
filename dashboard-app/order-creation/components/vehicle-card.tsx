/*
 * Puts the choice of a vehicle into a card of the order form that is open at first. Vehicles,
 * selection and errors pass straight through to TransportSection, while labels and the refresh
 * button are added here.
 */
import { Truck } from "lucide-react";
import type { ComponentProps, ReactNode } from "react";
import { useTranslations } from "#ui/environment";
import { useOrderRefresh } from "../data/use-order-refresh";
import { OrderFormCard } from "./frame/order-form-card";
import { RefreshOrderButton } from "./frame/refresh-order-button";
import { TransportSection } from "./transport/transport-section";
import { useVehiclePickerLabels } from "./transport/use-vehicle-picker-labels";

/**
 * The left out props are settled by the card. Since no mode is passed, the section keeps its
 * default "vehicle" and shows the picker; no shipment is passed either.
 */
type VehicleCardProps = Omit<
  ComponentProps<typeof TransportSection>,
  "variant" | "sectionTitle" | "vehicleLabels" | "shipment" | "mode" | "children"
> & { summary?: ReactNode };

/** With which vehicle the goods travel. */
export function VehicleCard({ summary, ...transport }: VehicleCardProps) {
  const t = useTranslations("dashboardPlaceOrder");
  const { refresh, isRefreshing } = useOrderRefresh();
  // An error counts only while there are no vehicles. If a list is present despite the error, it
  // can still be used, and no refresh button appears.
  const hasFailed = Boolean(transport.vehicleError) && transport.vehicles.length === 0;
  return (
    <OrderFormCard id="order-vehicle" icon={Truck} title={t("vehicleType")} summary={summary} defaultOpen>
      <TransportSection {...transport} variant="section" vehicleLabels={useVehiclePickerLabels()}>
        {hasFailed && (
          <div className="flex justify-center">
            <RefreshOrderButton onRefresh={refresh} isRefreshing={isRefreshing} />
          </div>
        )}
      </TransportSection>
    </OrderFormCard>
  );
}
