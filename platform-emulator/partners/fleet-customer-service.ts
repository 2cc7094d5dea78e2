/*
 * Manages the links between fleets and the businesses that book them directly. A fleet invites an
 * address, which stores a link in the invited state and a token leading to it; the invited
 * business accepts with that token before it runs out. A business can also connect by itself
 * through an open booking page, without an invitation. Once accepted, a link can be switched
 * between active and blocked by the fleet, and the lists refresh its terms each time they are
 * read.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  type FleetCustomerLink,
  FleetCustomerLinkSchema,
  FleetCustomerLinkSource,
  FleetCustomerLinkState,
  type FleetCustomerService,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { callerOf, callerWith } from "../rpc/caller-context";
import { slicePage } from "../rpc/pages";
import { forbidden, invalid, notFound } from "../rpc/refusal";
import { openBookingPage } from "./booking-page-service";
import { activateLink, connect, saveLink } from "./customer-links";
import { withDirectOrderTerms } from "./direct-order-terms";

/**
 * Fourteen days in milliseconds, 1,209,600,000, counted from the moment of inviting.
 */
const INVITATION_MS = 14 * 24 * 3_600_000;
const { ACTIVE, BLOCKED, INVITED } = FleetCustomerLinkState;

const maskEmail = (email: string) => email.replace(/^(.).*(?=@)/, "$1***");

/** Which businesses book which fleets directly. */
export function fleetCustomerMethods(backend: Backend): Partial<ServiceImpl<typeof FleetCustomerService>> {
  const { store, clock, origin, deliver } = backend;
  const withTerms = (link: FleetCustomerLink) => withDirectOrderTerms(store, link);
  const save = (link: FleetCustomerLink) => saveLink(backend, link);
  // A link of another fleet is reported exactly like one that does not exist, so the answer does
  // not reveal it.
  function ownLink({ organizationId }: Caller, id: string): FleetCustomerLink {
    const link = store.fleetCustomerLinks.get(id);
    if (link?.fleetOrganizationId !== organizationId) throw notFound("customer");
    return link;
  }
  /** An invitation is known by the secret in its link. */
  const invited = (token: string) =>
    store.fleetCustomerLinks.get(String(store.values.get(`fleet-customer-claim/${token}`) ?? ""));
  // A link without an expiry counts as run out, and so does one whose expiry is this very moment.
  const hasRunOut = ({ inviteExpiresAt }: FleetCustomerLink) =>
    !inviteExpiresAt || timestampDate(inviteExpiresAt) <= clock.now();

  return {
    listFleetCustomers: (request, context) => {
      const { organizationId } = callerWith(context, "fleetControl");
      const links = store.fleetCustomerLinks.list(organizationId).map(withTerms);
      // The total counts the links before the page is cut out, so it stays the same from page to
      // page.
      return { links: slicePage(links, request), total: links.length };
    },

    listMyLinkedFleets: (_, context) => {
      const { organizationId } = callerOf(context);
      return {
        links: store.fleetCustomerLinks
          .list()
          .filter((link) => link.customerOrganizationId === organizationId)
          .map(withTerms),
      };
    },

    inviteFleetCustomer: ({ email, message }, context) => {
      const { organizationId, organizationName } = callerWith(context, "fleetControl");
      if (!/^\S+@\S+\.\S+$/.test(email)) throw invalid("the e-mail address is not valid");
      const now = clock.now();
      const link = create(FleetCustomerLinkSchema, {
        id: randomUUID(),
        fleetOrganizationId: organizationId,
        fleetName: organizationName,
        state: INVITED,
        source: FleetCustomerLinkSource.INVITE,
        invitedEmail: email,
        inviteExpiresAt: timestampFromDate(new Date(now.getTime() + INVITATION_MS)),
        createdAt: timestampFromDate(now),
      });
      const token = `fcl_v1_${randomUUID()}`;
      // The token is stored apart from the link and leads to it by id, so the link itself does not
      // carry the secret to those who list it.
      store.values.set(`fleet-customer-claim/${token}`, link.id);
      // An empty message is left out, so that the text starts with the address instead of blank
      // lines.
      const text = [message, `${origin}/de/claim/${token}`].filter(Boolean).join("\n\n");
      deliver({ to: email, kind: "email", subject: `${organizationName} invites you to Trovela`, text });
      return { link: save(link) };
    },

    revokeFleetCustomerInvite: ({ linkId }, context) => {
      const link = ownLink(callerWith(context, "fleetControl"), linkId);
      if (link.state !== INVITED) throw invalid("the invitation was accepted");
      // The token's entry stays behind, but it now leads to no link, so a later claim is answered
      // as not valid.
      store.fleetCustomerLinks.delete(link.id);
      return {};
    },

    updateFleetCustomerLinkStatus: ({ linkId, state }, context) => {
      const link = ownLink(callerWith(context, "fleetControl"), linkId);
      if (link.state === INVITED) throw invalid("the invitation was not accepted yet");
      // Any requested state other than blocked makes the link active, so a link can never be put
      // back to invited here.
      link.state = state === BLOCKED ? BLOCKED : ACTIVE;
      return { link: save(link) };
    },

    // This needs no signed-in caller, which is why the address is masked. An invitation already
    // accepted is not valid even before its expiry.
    getFleetCustomerClaim: ({ token }) => {
      const link = invited(token);
      if (!link) return { valid: false };
      const { fleetName, invitedEmail, state } = link;
      const expired = hasRunOut(link);
      const bookingPageSlug = store.bookingPages.get(link.fleetOrganizationId)?.slug ?? "";
      const valid = state === INVITED && !expired;
      return { fleetName, maskedEmail: maskEmail(invitedEmail), valid, expired, bookingPageSlug };
    },

    acceptFleetCustomerLink: ({ token }, context) => {
      const caller = callerOf(context);
      const link = invited(token);
      // State and expiry are checked before the caller, so a used or expired token gives the same
      // answer to everyone.
      if (link?.state !== INVITED || hasRunOut(link)) throw notFound("invitation");
      if (link.invitedEmail.toLowerCase() !== caller.email.toLowerCase()) throw forbidden("somebody else was invited");
      if (caller.organizationType !== "business") throw forbidden("only businesses connect with a fleet");
      return { link: activateLink(backend, link, caller) };
    },

    linkFleetCustomerFromBookingPage: ({ slug }, context) => {
      const caller = callerOf(context);
      if (caller.organizationType !== "business") throw forbidden("only businesses connect with a fleet");
      const { organizationId: fleetOrganizationId } = openBookingPage(store, slug);
      const link = connect(backend, caller, fleetOrganizationId);
      // A business that the fleet has blocked cannot get round this by visiting the booking page
      // again.
      if (link.state === BLOCKED) throw forbidden("the fleet takes no orders of this customer");
      return { link };
    },
  };
}
