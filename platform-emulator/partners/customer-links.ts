/*
 * Manages the links through which a business books a fleet directly. A link is made by connect,
 * completed by activateLink and written by saveLink, which stamps it and applies the terms for
 * direct orders. Ending a link moves it out of the list into a stored value, from which a later
 * connect brings it back. Between one customer and one fleet there is thus either a listed link, a
 * parked one or none.
 */
import { randomUUID } from "node:crypto";
import { create, fromJson, toJson } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type FleetCustomerLink,
  FleetCustomerLinkSchema,
  FleetCustomerLinkSource,
  FleetCustomerLinkState,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { notify } from "../notifications/notify";
import { dispatchersOf } from "../notifications/order-notices";
import { claimBookings } from "./customer-orders";
import { recordOfLink } from "./customer-records";
import { withDirectOrderTerms } from "./direct-order-terms";

const endedKey = (customerId: string, fleetId: string) => `ended-customer-link/${customerId}/${fleetId}`;

/** The connection through which a business books a fleet directly, if it has one. */
export const linkBetween = ({ store }: Pick<Backend, "store">, customerId: string, fleetId: string) =>
  store.fleetCustomerLinks.list(fleetId).find(({ customerOrganizationId }) => customerOrganizationId === customerId);

/**
 * A link in the list is not enough: one in another state, such as blocked, does not count as a
 * connection.
 */
export const isConnected = (backend: Pick<Backend, "store">, customerId: string, fleetId: string): boolean =>
  linkBetween(backend, customerId, fleetId)?.state === FleetCustomerLinkState.ACTIVE;

export function saveLink({ store, clock }: Backend, link: FleetCustomerLink): FleetCustomerLink {
  link.updatedAt = timestampFromDate(clock.now());
  // Filed under the fleet's organization, because linkBetween searches the list of the fleet.
  return store.fleetCustomerLinks.put(link.id, withDirectOrderTerms(store, link), link.fleetOrganizationId);
}

/** The caller's business books the fleet from now on, and sees what he has booked before. */
export function activateLink(backend: Backend, link: FleetCustomerLink, caller: Caller): FleetCustomerLink {
  const { organizationId: customerOrganizationId, organizationName: customerName } = caller;
  const activatedAt = timestampFromDate(backend.clock.now());
  // The customer has to be on the link before the next two steps, which both work from it. Saving
  // comes last, so the link is stored in its final form.
  Object.assign(link, { state: FleetCustomerLinkState.ACTIVE, customerOrganizationId, customerName, activatedAt });
  recordOfLink(backend, link);
  claimBookings(backend, link, caller);
  return saveLink(backend, link);
}

/** Connects the caller's business with a fleet. A connection that had ended goes on as it was. */
export function connect(backend: Backend, caller: Caller, fleetId: string): FleetCustomerLink {
  const { store, clock, accounts } = backend;
  const known = linkBetween(backend, caller.organizationId, fleetId);
  // A link in any state is returned as it stands and its state is not touched, so connecting again
  // does not lift a block. Nobody is notified either.
  if (known) return withDirectOrderTerms(store, known);
  const key = endedKey(caller.organizationId, fleetId);
  const ended = store.values.get(key);
  if (ended) {
    // The parked copy goes away as the link returns to the list, so the two never stand side by
    // side. The link keeps its id and its active state, since disconnect parks only active links,
    // and the dispatchers get no second notice.
    store.values.delete(key);
    return saveLink(backend, fromJson(FleetCustomerLinkSchema, ended));
  }
  // Has no customer and no active state yet; activateLink adds both at the end and saves it.
  const link = create(FleetCustomerLinkSchema, {
    id: randomUUID(),
    fleetOrganizationId: fleetId,
    fleetName: String(accounts.organization.find(({ id }) => id === fleetId)?.name ?? ""),
    source: FleetCustomerLinkSource.BOOKING_PAGE,
    createdAt: timestampFromDate(clock.now()),
  });
  const { organizationName: name } = caller;
  for (const { userId } of dispatchersOf(accounts, fleetId)) {
    notify(backend, userId, {
      kind: "fleet.customer_connected",
      text: {
        de: [`${name} kann jetzt direkt bei Ihnen buchen`, "Der Kunde steht in Ihrer Kundenliste."],
        en: [`${name} can book you directly now`, "The customer is on your customer list."],
      },
      data: {},
    });
  }
  return activateLink(backend, link, caller);
}

/** Ends a customer's connection with a fleet. What the fleet has blocked stays blocked. */
export function disconnect(backend: Backend, customerId: string, fleetId: string): void {
  const link = linkBetween(backend, customerId, fleetId);
  // Also returns when there is no link at all. A blocked link stays in the list, where connect
  // finds it; if it were parked, the customer could leave and come back to get round the block.
  if (link?.state !== FleetCustomerLinkState.ACTIVE) return;
  // Parked as JSON, which connect reads back with the same schema, and written before the link is
  // deleted.
  backend.store.values.set(endedKey(customerId, fleetId), toJson(FleetCustomerLinkSchema, link));
  backend.store.fleetCustomerLinks.delete(link.id);
}
