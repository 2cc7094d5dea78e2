import { create } from "@bufbuild/protobuf";
import {
  type FleetCustomerLink,
  type OrderParty,
  OrderPartyRole,
  OrderPartySchema,
  OrderPartySource,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { changeOrder } from "../orders/order-changes";

/** The business that has booked a fleet's order, and therefore sees it among its own, and the fleet that it has chosen. */
export function directParties(link: FleetCustomerLink, customer: Caller): OrderParty[] {
  const { organizationId, organizationName, organizationType } = customer;
  const fleet = { organizationId: link.fleetOrganizationId, organizationName: link.fleetName };
  return [
    { role: OrderPartyRole.CUSTOMER_ORG, organizationId, organizationName, organizationType },
    { role: OrderPartyRole.FULFILLMENT_ORG, ...fleet, organizationType: "fleet" },
  ].map((party) => create(OrderPartySchema, { ...party, source: OrderPartySource.ORDER_CREATE }));
}

/** What somebody has booked without an account belongs to his business once it is linked with the fleet. */
export function claimBookings(backend: Backend, link: FleetCustomerLink, customer: Caller): void {
  const email = customer.email.toLowerCase();
  const booked = backend.store.orders
    .list(link.fleetOrganizationId)
    .filter(
      ({ bookingChannel, bookerContact, parties }) =>
        bookingChannel === "public" &&
        bookerContact?.email.toLowerCase() === email &&
        parties.every(({ role }) => role !== OrderPartyRole.CUSTOMER_ORG),
    );
  for (const order of booked) {
    const claimed = changeOrder(backend, order, "", (draft) => {
      draft.parties.push(...directParties(link, customer));
      return undefined;
    });
    link.orderCount += 1;
    link.lastOrderAt = claimed.createdAt;
  }
}
