import type { FleetBookingPageView } from "#app/customers/booking-pages";

/** A fleet that a linked business books from its own workspace. */
export type DirectedFleet = {
  fleetOrganizationId: string;
  fleetName: string;
  enabledVehicleTypeIds?: readonly string[];
  serviceCatalogConfigured?: boolean;
};

/** Whom a booking goes to: the fleet of a page, or one that the customer is linked with. */
export type BookingTarget = { slug: string } | { fleetOrganizationId: string };

export const bookingTargetId = (target: BookingTarget): string =>
  "slug" in target ? target.slug : target.fleetOrganizationId;

/** Stands in for the page of a fleet that is booked directly. Without a page of its own it names no price. */
export function directedBookingPage(fleet: DirectedFleet): FleetBookingPageView {
  const vehicleTypeIds = [...(fleet.enabledVehicleTypeIds ?? [])];
  const epoch = new Date(0).toISOString();
  return {
    organizationId: fleet.fleetOrganizationId,
    slug: "directed",
    enabled: true,
    title: fleet.fleetName,
    intro: "",
    requireCustomerEmail: false,
    allowScheduledOrders: true,
    collectReference: true,
    allowVehicleSelection: true,
    allowedVehicleTypeIds: vehicleTypeIds,
    enabledVehicleTypeIds: vehicleTypeIds,
    serviceCatalogConfigured: fleet.serviceCatalogConfigured ?? false,
    vehicleTypes: [],
    itemCatalog: null,
    quoteMode: "off",
    customerPaymentPolicy: "fleet_handles_payment",
    logoUrl: "",
    accentColor: "",
    contactEmail: "",
    contactPhone: "",
    orderEmailIntakeEnabled: false,
    orderEmailIntakeAddress: "",
    orderEmailIntakeAvailable: false,
    orderEmailIntakeSenderPolicy: "approved_senders",
    orderEmailIntakeApprovedSenders: [],
    createdAt: epoch,
    updatedAt: epoch,
  };
}
