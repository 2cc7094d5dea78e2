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

const INVITATION_MS = 14 * 24 * 3_600_000;
const { ACTIVE, BLOCKED, INVITED } = FleetCustomerLinkState;

const maskEmail = (email: string) => email.replace(/^(.).*(?=@)/, "$1***");

/** Which businesses book which fleets directly. */
export function fleetCustomerMethods({ store, clock }: Backend): Partial<ServiceImpl<typeof FleetCustomerService>> {
  const save = (link: FleetCustomerLink) => {
    link.updatedAt = timestampFromDate(clock.now());
    return store.fleetCustomerLinks.put(link.id, link, link.fleetOrganizationId);
  };
  function ownLink({ organizationId }: Caller, id: string): FleetCustomerLink {
    const link = store.fleetCustomerLinks.get(id);
    if (link?.fleetOrganizationId !== organizationId) throw notFound("customer");
    return link;
  }
  /** An invitation is known by the secret in its link. */
  const invited = (token: string) =>
    store.fleetCustomerLinks.get(String(store.values.get(`fleet-customer-claim/${token}`) ?? ""));
  const hasRunOut = ({ inviteExpiresAt }: FleetCustomerLink) =>
    !inviteExpiresAt || timestampDate(inviteExpiresAt) <= clock.now();

  return {
    listFleetCustomers: (request, context) => {
      const { organizationId } = callerWith(context, "fleetControl");
      const links = store.fleetCustomerLinks.list(organizationId);
      return { links: slicePage(links, request), total: links.length };
    },

    listMyLinkedFleets: (_, context) => {
      const { organizationId } = callerOf(context);
      return {
        links: store.fleetCustomerLinks.list().filter((link) => link.customerOrganizationId === organizationId),
      };
    },

    inviteFleetCustomer: ({ email }, context) => {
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
      store.values.set(`fleet-customer-claim/${randomUUID()}`, link.id);
      return { link: save(link) };
    },

    revokeFleetCustomerInvite: ({ linkId }, context) => {
      const link = ownLink(callerWith(context, "fleetControl"), linkId);
      if (link.state !== INVITED) throw invalid("the invitation was accepted");
      store.fleetCustomerLinks.delete(link.id);
      return {};
    },

    updateFleetCustomerLinkStatus: ({ linkId, state }, context) => {
      const link = ownLink(callerWith(context, "fleetControl"), linkId);
      if (link.state === INVITED) throw invalid("the invitation was not accepted yet");
      link.state = state === BLOCKED ? BLOCKED : ACTIVE;
      return { link: save(link) };
    },

    getFleetCustomerClaim: ({ token }) => {
      const link = invited(token);
      if (!link) return { valid: false };
      const { fleetName, invitedEmail, state } = link;
      const expired = hasRunOut(link);
      return { fleetName, maskedEmail: maskEmail(invitedEmail), valid: state === INVITED && !expired, expired };
    },

    acceptFleetCustomerLink: ({ token }, context) => {
      const { email, organizationId, organizationName } = callerOf(context);
      const link = invited(token);
      if (link?.state !== INVITED || hasRunOut(link)) throw notFound("invitation");
      if (link.invitedEmail.toLowerCase() !== email.toLowerCase()) throw forbidden("somebody else was invited");
      Object.assign(link, { state: ACTIVE, customerOrganizationId: organizationId, customerName: organizationName });
      link.activatedAt = timestampFromDate(clock.now());
      return { link: save(link) };
    },
  };
}
