/*
 * Sets up public booking pages for two fleets, and tariffs for one of them. Both pages start from
 * the same shared settings and then add their own texts, contact data and quote mode. Pages are
 * keyed by organization id, so a fleet has one page, while tariffs are keyed by organization and
 * vehicle type.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { PUBLIC_BASE_DOMAIN } from "#sdk/addresses";
import { FleetBookingPageSchema, OrderEmailIntakeSenderPolicy } from "#sdk/gen/orders/v1/order_pb";
import { FleetTariffSchema } from "#sdk/gen/pricing/v1/pricing_pb";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";
import { VEHICLE_TYPE_IDS } from "./vehicle-types";

/** Two fleets on whose pages anybody books: one shows where its prices begin, the other has fixed ones. */
export function seedBookingPages({ store, now }: SeedWorld): void {
  const createdAt = timestampFromDate(dayAt(now, -120, 10));
  // Spread first into both pages, so a field that a page names itself wins over the one here.
  const usual = {
    enabled: true,
    requireCustomerEmail: true,
    allowScheduledOrders: true,
    collectReference: true,
    allowVehicleSelection: true,
    customerPaymentPolicy: "fleet_handles_payment",
    orderEmailIntakeAvailable: true,
    createdAt,
    updatedAt: createdAt,
  };
  // This page takes orders by e-mail, but only under a policy of approved senders, listed here as
  // a whole domain.
  const rheinland = create(FleetBookingPageSchema, {
    ...usual,
    organizationId: "org-rheinland",
    slug: "rheinland-transporte",
    title: "Rheinland Transporte",
    intro: "Vom Paket bis zum Lkw: Wir holen heute noch ab.",
    quoteMode: "estimate",
    contactEmail: "dispo@rheinland-transporte.example",
    contactPhone: "+4922155530100",
    orderEmailIntakeEnabled: true,
    orderEmailIntakeAddress: `rheinland-transporte@orders.${PUBLIC_BASE_DOMAIN}`,
    orderEmailIntakeSenderAccess: {
      policy: OrderEmailIntakeSenderPolicy.APPROVED_SENDERS,
      approvedSenders: ["@kuechen-bergmann.example"],
    },
  });
  // The intake address is set here as well, yet orderEmailIntakeEnabled is not, so intake by
  // e-mail is available to this fleet without being switched on.
  const lahn = create(FleetBookingPageSchema, {
    ...usual,
    organizationId: "org-lahn",
    slug: "lahn-kurier",
    title: "Lahn Kurier",
    intro: "Eilige Sendungen zwischen Gießen, Marburg und Frankfurt.",
    quoteMode: "binding",
    accentColor: "#0f5c4a",
    contactPhone: "+4964155520200",
    orderEmailIntakeAddress: `lahn-kurier@orders.${PUBLIC_BASE_DOMAIN}`,
  });
  for (const page of [rheinland, lahn]) store.bookingPages.put(page.organizationId, page, page.organizationId);

  // One tariff per vehicle type, each with the platform as its pricing source.
  for (const vehicleTypeId of VEHICLE_TYPE_IDS) {
    const standard = {
      vehicleTypeId,
      currencyCode: "EUR",
      pricingSource: "platform",
      version: 1n,
      updatedAt: createdAt,
    };
    store.fleetTariffs.put(`org-lahn/${vehicleTypeId}`, create(FleetTariffSchema, standard), "org-lahn");
  }
}
