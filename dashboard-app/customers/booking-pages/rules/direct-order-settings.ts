import type { FleetBookingPageSettings } from "./booking-page-settings";

/** How customers order from a fleet directly, wherever they do. */
export type DirectOrderSettings = Pick<
  FleetBookingPageSettings,
  "allowVehicleSelection" | "quoteMode" | "customerPaymentPolicy"
>;

/** A price needs a vehicle, so without the choice of one there is none; and without a price, there is nothing to pay online. */
export function directOrderSettingsFrom(settings: DirectOrderSettings): DirectOrderSettings {
  const { allowVehicleSelection, customerPaymentPolicy: policy } = settings;
  const quoteMode = allowVehicleSelection ? settings.quoteMode : "off";
  const isPaidOnline = policy === "trovela_online_checkout" && quoteMode !== "off";
  return {
    allowVehicleSelection,
    quoteMode,
    customerPaymentPolicy: isPaidOnline ? policy : "fleet_handles_payment",
  };
}
