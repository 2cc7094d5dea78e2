/*
 * Ties an entry in a fleet's company directory to an organization on the platform, along three
 * ways that end in the same `connect`: directly by the fleet, through an invitation token, or
 * through the token of a confirmed transport order. Invitations live in the shared key-value store
 * under two keys, one from token to invitation and one from account to its latest token, so that a
 * new invitation or a disconnect can cancel the earlier one. Order tokens aren't stored but
 * computed again from the order id.
 */
import { createHash, randomUUID } from "node:crypto";
import { clone, create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { AccountPartnerLinkSchema, CrmAccountSchema, type CrmService, PartnerLinkStatus } from "#sdk/gen/crm/v1/crm_pb";
import { type OrderService, SubcontractOrderConfirmationState } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";

const INVITE_DAYS = 14;

/**
 * `expiresAt` is kept as ISO text and turned back into a date on reading.
 */
type Invite = { organizationId: string; accountId: string; expiresAt: string };

type CrmMethods = Pick<
  ServiceImpl<typeof CrmService>,
  | "createAccountPartnerInvite"
  | "connectAccountPartner"
  | "disconnectAccountPartner"
  | "getAccountPartnerInvite"
  | "acceptAccountPartnerInvite"
>;
type OrderMethods = Pick<
  ServiceImpl<typeof OrderService>,
  "getSubcontractOrderConfirmation" | "claimSubcontractOrderPartner"
>;

/** The secret part of the link that a subcontractor gets with his transport order. */
export const subcontractToken = (orderId: string): string =>
  createHash("sha256").update(`subcontract/${orderId}`).digest("base64url").slice(0, 32);

/** Companies of a fleet's directory, and the organizations on the platform that they are. */
export function partnerLinkMethods({ store, clock, accounts }: Backend): { crm: CrmMethods; orders: OrderMethods } {
  const inviteKey = (token: string) => `partner-invite/${token}`;

  // A missing account and one of another organization give the same refusal. Callers get a copy,
  // so their edits count only once they put it back.
  function ownAccount(context: HandlerContext, organizationId: string, accountId: string) {
    const caller = callerWith(context, "fleetControl", organizationId);
    const account = store.crmAccounts.get(accountId);
    if (account?.organizationId !== caller.organizationId) throw notFound("partner");
    return clone(CrmAccountSchema, account);
  }

  // A cancelled or used token holds null and so fails like an unknown one. The expiry moment
  // itself is already too late.
  function openInvite(token: string): Invite {
    const invite = store.values.get(inviteKey(token)) as Invite | undefined;
    if (!invite || new Date(invite.expiresAt) <= clock.now()) throw notFound("invitation");
    return invite;
  }

  // Relies on its callers to have settled who is asking. It refuses the fleet itself and
  // organizations that are neither fleet nor driver, and replaces the whole earlier link,
  // invitation state and expiry included.
  function connect(fleetId: string, accountId: string, partnerId: string) {
    const partner = accounts.organization.find(({ id }) => id === partnerId);
    const held = store.crmAccounts.get(accountId);
    if (!partner || !held) throw notFound("partner");
    if (partnerId === fleetId || (partner.type !== "fleet" && partner.type !== "driver")) {
      throw invalid("name another carrier");
    }
    const account = clone(CrmAccountSchema, held);
    account.partnerLink = create(AccountPartnerLinkSchema, {
      state: PartnerLinkStatus.CONNECTED,
      partnerOrganizationId: partnerId,
      partnerName: String(partner.name),
      partnerSlug: String(partner.slug ?? ""),
      partnerLogo: String(partner.logo ?? ""),
      partnerType: String(partner.type),
    });
    return store.crmAccounts.put(account.id, account, account.organizationId);
  }

  /** A link ends with its partner; invitations that were sent before no longer open it. */
  function forgetInvites(accountId: string): void {
    const token = store.values.get(`partner-invite-of/${accountId}`);
    if (typeof token === "string") store.values.set(inviteKey(token), null);
  }

  // The token can't be turned back into an id, so this hashes the id of one order after another
  // until one matches. The list is asked for without an organization, since the holder of the
  // token isn't the owner of the order.
  const orderOfToken = (token: string) => store.orders.list().find(({ id }) => subcontractToken(id) === token);

  return {
    crm: {
      createAccountPartnerInvite: ({ organizationId, accountId }, context) => {
        const account = ownAccount(context, organizationId, accountId);
        if (account.partnerLink?.state === PartnerLinkStatus.CONNECTED) {
          throw refusal(Code.FailedPrecondition, "PARTNER_ALREADY_CONNECTED", "the partner is connected");
        }
        // Must run before the new token is stored: it finds the old one through the account's key,
        // which is overwritten below.
        forgetInvites(accountId);
        const token = randomUUID();
        // 14 × 86,400,000 ms = 1,209,600,000 ms from now.
        const expiresAt = new Date(clock.now().getTime() + INVITE_DAYS * 86_400_000);
        const invite: Invite = {
          organizationId: account.organizationId,
          accountId,
          expiresAt: expiresAt.toISOString(),
        };
        store.values.set(inviteKey(token), invite);
        store.values.set(`partner-invite-of/${accountId}`, token);
        account.partnerLink = create(AccountPartnerLinkSchema, {
          state: PartnerLinkStatus.INVITED,
          inviteExpiresAt: timestampFromDate(expiresAt),
        });
        return { token, account: store.crmAccounts.put(account.id, account, account.organizationId) };
      },

      connectAccountPartner: ({ organizationId, accountId, partnerOrganizationId }, context) => {
        const account = ownAccount(context, organizationId, accountId);
        return { account: connect(account.organizationId, accountId, partnerOrganizationId) };
      },

      disconnectAccountPartner: ({ organizationId, accountId }, context) => {
        const account = ownAccount(context, organizationId, accountId);
        forgetInvites(accountId);
        account.partnerLink = undefined;
        return { account: store.crmAccounts.put(account.id, account, account.organizationId) };
      },

      getAccountPartnerInvite: ({ token }) => {
        const { organizationId } = openInvite(token);
        return { inviterName: String(accounts.organization.find(({ id }) => id === organizationId)?.name) };
      },

      acceptAccountPartnerInvite: ({ organizationId, token }, context) => {
        const caller = callerWith(context, "fleetControl", organizationId);
        const invite = openInvite(token);
        connect(invite.organizationId, invite.accountId, caller.organizationId);
        // Comes after `connect`, so an acceptance that is refused there leaves the invitation
        // usable.
        store.values.set(inviteKey(token), null);
        return {};
      },
    },

    orders: {
      // An order without an external assignee is treated as unknown. The acknowledgement time
      // alone decides between open and confirmed.
      getSubcontractOrderConfirmation: ({ token }) => {
        const order = orderOfToken(token);
        if (!order?.assignment?.externalAssignee) throw notFound("transport order");
        const { OPEN, CONFIRMED } = SubcontractOrderConfirmationState;
        const { acknowledgedAt: confirmedAt } = order.assignment;
        return {
          confirmation: {
            state: confirmedAt ? CONFIRMED : OPEN,
            fleetName: String(accounts.organization.find(({ id }) => id === order.organizationId)?.name),
            orderReference: order.internalReference,
            ...(confirmedAt && { confirmedAt }),
          },
        };
      },

      claimSubcontractOrderPartner: ({ organizationId, token }, context) => {
        const caller = callerWith(context, "fleetControl", organizationId);
        const order = orderOfToken(token);
        const { acknowledgedAt, externalAssignee } = order?.assignment ?? {};
        // The order must be acknowledged and its assignee must come from the directory, since the
        // account id says which entry to connect; an assignee with just a name or email isn't
        // enough.
        if (!order || !acknowledgedAt || !externalAssignee?.crmAccountId) throw notFound("transport order");
        connect(order.organizationId, externalAssignee.crmAccountId, caller.organizationId);
        return {};
      },
    },
  };
}
