/*
 * Writes a fleet's current settings and booking terms onto the given link in place and returns
 * that same object, so callers run it whenever they need the terms to be up to date.
 */
import type { FleetCustomerLink } from "#sdk/gen/orders/v1/order_pb";
import type { Store } from "../store/store";

/** A customer's link with what his fleet has set for direct orders by now. */
export function withDirectOrderTerms({ bookingPages, fleetSettings }: Store, link: FleetCustomerLink) {
  const { enabledVehicleTypeIds = [], serviceCatalogConfigured = false } =
    fleetSettings.get(link.fleetOrganizationId) ?? {};
  Object.assign(link, { enabledVehicleTypeIds, serviceCatalogConfigured });
  const page = bookingPages.get(link.fleetOrganizationId);
  // Without a booking page, the booking fields keep whatever the link already carried.
  if (!page) return link;
  const { allowVehicleSelection, customerPaymentPolicy: policy } = page;
  return Object.assign(link, {
    bookingSettingsConfigured: true,
    bookingAllowScheduledOrders: page.allowScheduledOrders,
    bookingCollectReference: page.collectReference,
    bookingAllowVehicleSelection: allowVehicleSelection,
    bookingQuoteMode: allowVehicleSelection ? page.quoteMode : "off",
    bookingCustomerPaymentPolicy: policy === "inherit" ? "fleet_handles_payment" : policy,
  });
}
