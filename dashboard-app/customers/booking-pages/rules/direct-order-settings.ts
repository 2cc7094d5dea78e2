import type { FleetBookingPageSettings } from "./booking-page-settings";

/** How customers order from a fleet directly, wherever they do. */
export type DirectOrderSettings = Pick<
  FleetBookingPageSettings,
  "allowVehicleSelection" | "quoteMode" | "customerPaymentPolicy"
>;

/** A price needs a vehicle, so without the choice of one there is none. */
export const directOrderSettingsFrom = (settings: DirectOrderSettings): DirectOrderSettings => ({
  allowVehicleSelection: settings.allowVehicleSelection,
  quoteMode: settings.allowVehicleSelection ? settings.quoteMode : "off",
  customerPaymentPolicy:
    settings.customerPaymentPolicy === "inherit" ? "fleet_handles_payment" : settings.customerPaymentPolicy,
});
