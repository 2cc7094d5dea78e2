/*
 * Calls the fleet customer service and turns its protobuf links into plain views with ISO times
 * and string states, so that callers need not know the generated types. Calls that answer with one
 * link pass through a check that throws when it is absent; lists are mapped link by link. Reading
 * an invitation uses a client without authentication, the other calls use the order transport. The
 * query keys are defined here, but no call touches the cache: whoever changes a link has to
 * invalidate them.
 */
import { createClient } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { createServiceTransport, orderTransport } from "#app/runtime";
import {
  type FleetCustomerLink,
  FleetCustomerLinkSource,
  FleetCustomerLinkState,
  FleetCustomerService,
} from "#sdk/gen/orders/v1/order_pb";
import {
  type BookingQuoteMode,
  type CustomerPaymentPolicy,
  normalizeBookingQuoteMode,
  normalizeCustomerPaymentPolicy,
  timestampToIsoOrEpoch,
  timestampToIsoOrNull,
} from "../booking/booking-terms";

const links = createClient(FleetCustomerService, orderTransport);
/** Whoever is invited may not have an account yet. */
const publicLinks = createClient(FleetCustomerService, createServiceTransport("order", { withAuth: false }));

/** How a linked business books its fleet. */
export type FleetCustomerBookingSettings = {
  configured: boolean;
  allowScheduledOrders: boolean;
  collectReference: boolean;
  allowVehicleSelection: boolean;
  quoteMode: BookingQuoteMode;
  customerPaymentPolicy: CustomerPaymentPolicy;
};

/**
 * Stands in when the link has no settings of its own; configured: false tells the two cases apart.
 * Frozen, because it is shared by the whole module.
 */
const USUAL_SETTINGS: Readonly<FleetCustomerBookingSettings> = Object.freeze({
  configured: false,
  allowScheduledOrders: true,
  collectReference: true,
  allowVehicleSelection: true,
  quoteMode: "off",
  customerPaymentPolicy: "fleet_handles_payment",
});

/** What ties a business to a fleet, as either side sees it. */
export type FleetCustomerLinkView = {
  id: string;
  fleetOrganizationId: string;
  /** Nothing until the invitation is accepted. */
  customerOrganizationId: string | null;
  /**
   * "invited" also covers each state that is neither active nor blocked.
   */
  status: "active" | "blocked" | "invited";
  source: "invite" | "manual" | "booking_page";
  invitedEmail: string | null;
  inviteExpiresAt: string | null;
  fleetName: string;
  fleetLogoUrl: string;
  customerName: string;
  customerLogoUrl: string;
  orderCount: number;
  lastOrderAt: string | null;
  activatedAt: string | null;
  createdAt: string;
  updatedAt: string;
  enabledVehicleTypeIds: string[];
  serviceCatalogConfigured: boolean;
  bookingSettings: FleetCustomerBookingSettings;
};

/**
 * Takes the whole link and checks two states by name. An unspecified or newly added state falls
 * through to "invited", so it never passes for active.
 */
function statusOf({ state }: FleetCustomerLink): FleetCustomerLinkView["status"] {
  if (state === FleetCustomerLinkState.ACTIVE) return "active";
  return state === FleetCustomerLinkState.BLOCKED ? "blocked" : "invited";
}

function sourceOf({ source }: FleetCustomerLink): FleetCustomerLinkView["source"] {
  if (source === FleetCustomerLinkSource.INVITE) return "invite";
  // Whatever is neither an invite nor manual is shown as a booking page, an unspecified source
  // included.
  return source === FleetCustomerLinkSource.MANUAL ? "manual" : "booking_page";
}

/**
 * Protobuf strings are "" when unset, so the customer's organization and the invited e-mail become
 * null here, while names and logos stay "". The booking fields of the message are read only if
 * bookingSettingsConfigured is set; otherwise their false and empty defaults would look like
 * choices of the fleet. The id list and the usual settings are copied, so a view can be changed
 * without touching the message or the shared defaults.
 */
export const mapFleetCustomerLink = (link: FleetCustomerLink): FleetCustomerLinkView => ({
  id: link.id,
  fleetOrganizationId: link.fleetOrganizationId,
  customerOrganizationId: link.customerOrganizationId || null,
  status: statusOf(link),
  source: sourceOf(link),
  invitedEmail: link.invitedEmail || null,
  inviteExpiresAt: timestampToIsoOrNull(link.inviteExpiresAt),
  fleetName: link.fleetName,
  fleetLogoUrl: link.fleetLogoUrl,
  customerName: link.customerName,
  customerLogoUrl: link.customerLogoUrl,
  orderCount: link.orderCount,
  lastOrderAt: timestampToIsoOrNull(link.lastOrderAt),
  activatedAt: timestampToIsoOrNull(link.activatedAt),
  createdAt: timestampToIsoOrEpoch(link.createdAt),
  updatedAt: timestampToIsoOrEpoch(link.updatedAt),
  enabledVehicleTypeIds: [...link.enabledVehicleTypeIds],
  serviceCatalogConfigured: link.serviceCatalogConfigured,
  bookingSettings: link.bookingSettingsConfigured
    ? {
        configured: true,
        allowScheduledOrders: link.bookingAllowScheduledOrders,
        collectReference: link.bookingCollectReference,
        allowVehicleSelection: link.bookingAllowVehicleSelection,
        quoteMode: normalizeBookingQuoteMode(link.bookingQuoteMode),
        customerPaymentPolicy: normalizeCustomerPaymentPolicy(link.bookingCustomerPaymentPolicy),
      }
    : { ...USUAL_SETTINGS },
});

/** Everything that lists links; a change makes all of it stale. */
export const FLEET_CUSTOMER_LINKS_KEY = ["fleet-customers", "links"] as const;

/**
 * No scope, null and "" share one key that ends in null. As the key begins with
 * FLEET_CUSTOMER_LINKS_KEY, invalidating that prefix reaches each scope.
 */
export const fleetCustomerLinksQueryKey = (scope?: string | null) => [...FLEET_CUSTOMER_LINKS_KEY, scope || null];

/**
 * Differs from the links key in its second part, so invalidating one leaves the other as it is.
 */
export const MY_LINKED_FLEETS_KEY = ["fleet-customers", "my-fleets"] as const;

/** The fleets that a business books directly. */
export const myLinkedFleetsQueryOptions = (organizationId: string) =>
  queryOptions({
    queryKey: [...MY_LINKED_FLEETS_KEY, organizationId || null],
    // The request message names no organization; the id only keeps the cached answers of different
    // organizations apart.
    queryFn: ({ signal }) => listLinkedFleets(signal),
  });

/**
 * A message field may be absent even in a successful answer. Throwing here makes that a failed
 * call instead of a view full of gaps.
 */
function linkIn({ link }: { link?: FleetCustomerLink }, message = "Fleet customer link response was empty.") {
  if (!link) throw new Error(message);
  return mapFleetCustomerLink(link);
}

/** What somebody who was invited may know before signing in. */
export async function getFleetCustomerClaimInfo(token: string) {
  const claim = await publicLinks.getFleetCustomerClaim({ token });
  // Picks the fields one by one, so that the caller gets a plain object without the rest of the
  // message.
  const { fleetName, maskedEmail, valid, expired, bookingPageSlug } = claim;
  return { fleetName, maskedEmail, valid, expired, bookingPageSlug };
}

/** Ties the organization that is open to the fleet that sent the invitation. */
export const acceptFleetCustomerClaim = async (token: string) => linkIn(await links.acceptFleetCustomerLink({ token }));

export async function listLinkedFleets(signal?: AbortSignal): Promise<FleetCustomerLinkView[]> {
  const answer = await links.listMyLinkedFleets({}, signal ? { signal } : {});
  return answer.links.map(mapFleetCustomerLink);
}

/** Ties the organization that is open to the fleet of a booking page. */
export const linkFromBookingPage = async (slug: string) =>
  linkIn(await links.linkFleetCustomerFromBookingPage({ slug }));

/** A page of the fleet's customers, and how many there are. */
export async function listCustomerLinks({ limit = 50, offset = 0 } = {}, signal?: AbortSignal) {
  // Without arguments this is the first 50. The third page of 50 has offset 100, and total counts
  // beyond the page.
  const answer = await links.listFleetCustomers({ limit, offset }, signal ? { signal } : {});
  return { links: answer.links.map(mapFleetCustomerLink), total: answer.total };
}

export const inviteCustomer = async (email: string, message = "") =>
  linkIn(await links.inviteFleetCustomer({ email, message }), "Fleet customer invite response was empty.");

export async function revokeCustomerInvite(linkId: string): Promise<void> {
  // Returns no view, so the new state is only seen by loading the links again.
  await links.revokeFleetCustomerInvite({ linkId });
}

export async function setCustomerLinkStatus(linkId: string, status: "active" | "blocked") {
  const { ACTIVE, BLOCKED } = FleetCustomerLinkState;
  // A link cannot be set back to invited from here; the parameter allows just these two.
  return linkIn(await links.updateFleetCustomerLinkStatus({ linkId, state: status === "blocked" ? BLOCKED : ACTIVE }));
}
