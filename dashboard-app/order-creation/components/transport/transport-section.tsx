import type { ReactNode } from "react";
import { cn } from "#ui/foundation";
import { VehicleTypePicker, type VehicleTypePickerProps } from "#ui/logistics";
import { ShipmentSection, type ShipmentSectionProps } from "../shipment/shipment-section";

export const TRANSPORT_SECTION_ID = "order-transport-section";

/** `vehicle`: the customer chooses a vehicle type. `items`: he describes the goods, and the vehicle follows. */
export type TransportInputMode = "vehicle" | "items";

type TransportSectionProps = {
  /** `card` has a heading above the vehicles; `section` lies flush inside a part of the page. */
  variant?: "card" | "section";
  sectionTitle?: string;
  mode?: TransportInputMode;
  vehicles: VehicleTypePickerProps["vehicles"];
  selectedVehicle: string | null;
  onVehicleSelect: (id: string) => void;
  isLoadingVehicles?: boolean;
  vehicleError?: unknown;
  vehicleLabels: VehicleTypePickerProps["labels"];
  renderVehiclePrice?: VehicleTypePickerProps["renderPrice"];
  vehicleLayout?: "carousel" | "tiles";
  /** The goods; left out where the page has a place of its own for them. */
  shipment?: Omit<ShipmentSectionProps, "required" | "className">;
  /** Stands between the vehicles and the goods. */
  children?: ReactNode;
  shipmentAside?: ReactNode;
};

/** With which vehicle goods travel, and what they are. */
export function TransportSection({
  variant = "card",
  sectionTitle,
  mode = "vehicle",
  vehicles,
  selectedVehicle,
  onVehicleSelect,
  isLoadingVehicles = false,
  vehicleError,
  vehicleLabels,
  renderVehiclePrice,
  vehicleLayout = "carousel",
  shipment,
  children,
  shipmentAside,
}: TransportSectionProps) {
  const choosesVehicle = mode === "vehicle";
  const isCard = variant === "card";
  return (
    <div
      id={TRANSPORT_SECTION_ID}
      tabIndex={-1}
      className={cn("flex flex-col outline-none", isCard ? "gap-6" : "gap-4")}
    >
      {!isCard && sectionTitle && (
        <h2 className="font-semibold text-caps text-trovela-grey uppercase">{sectionTitle}</h2>
      )}
      {choosesVehicle && (
        <VehicleTypePicker
          vehicles={vehicles}
          selectedVehicle={selectedVehicle ?? undefined}
          onSelect={onVehicleSelect}
          isLoading={isLoadingVehicles}
          error={vehicleError}
          labels={vehicleLabels}
          layout={vehicleLayout === "tiles" ? "tiles" : "scroll"}
          testIdPrefix="dashboard-vehicle-type"
          showHeading={isCard}
          gutter={isCard ? "card" : "flush"}
          {...(renderVehiclePrice && { renderPrice: renderVehiclePrice })}
        />
      )}
      {children}
      {shipment && (
        <div className={cn(isCard && "px-4 sm:px-6", shipmentAside && "grid gap-4 sm:grid-cols-2")}>
          <ShipmentSection
            {...shipment}
            required={!choosesVehicle}
            fitHint={choosesVehicle ? shipment.fitHint : undefined}
          />
          {shipmentAside}
        </div>
      )}
    </div>
  );
}

/** Leads the keyboard to the choice of a vehicle. */
export function focusVehicleChoice(): void {
  const section = document.getElementById(TRANSPORT_SECTION_ID);
  section?.scrollIntoView({ block: "center" });
  // The row of vehicles may be scrolled: focusing brings the first one back.
  (section?.querySelector<HTMLElement>("button[aria-pressed]") ?? section)?.focus();
}
