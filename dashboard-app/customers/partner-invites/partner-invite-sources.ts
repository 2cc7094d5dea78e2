import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { createServiceTransport, crmTransport, orderTransport } from "#app/runtime";
import { CrmService } from "#sdk/gen/crm/v1/crm_pb";
import { OrderService, SubcontractOrderConfirmationState } from "#sdk/gen/orders/v1/order_pb";
import { partnerInviteOrderPath, partnerInvitePath } from "./partner-invite-paths";

/** Through which link a partner comes. */
export type PartnerInviteSource = {
  path: (token: string) => string;
  /** The name of the fleet that invites; whoever opens the link may not be signed in. */
  loadInviter: (token: string) => Promise<string>;
  connect: (organizationId: string, token: string) => Promise<unknown>;
  /** How the way is counted. */
  analyticsSource: "invite" | "transport_order";
};

const publicCrm = createClient(CrmService, createServiceTransport("crm"));
const crm = createClient(CrmService, crmTransport);
const publicOrders = createClient(OrderService, createServiceTransport("order"));
const orders = createClient(OrderService, orderTransport);

/** A fleet invites a partner from its directory. */
export const ACCOUNT_PARTNER_INVITE_SOURCE: PartnerInviteSource = {
  path: partnerInvitePath,
  loadInviter: async (token) => (await publicCrm.getAccountPartnerInvite({ token })).inviterName,
  connect: (organizationId, token) => crm.acceptAccountPartnerInvite({ organizationId, token }),
  analyticsSource: "invite",
};

/** A subcontractor has confirmed a transport order and wants the next ones in his own dispatch. */
export const TRANSPORT_ORDER_PARTNER_SOURCE: PartnerInviteSource = {
  path: partnerInviteOrderPath,
  loadInviter: async (token) => {
    const { confirmation } = await publicOrders.getSubcontractOrderConfirmation({ token });
    if (confirmation?.state !== SubcontractOrderConfirmationState.CONFIRMED) {
      throw new ConnectError("transport order is not confirmed", Code.NotFound);
    }
    return confirmation.fleetName;
  },
  connect: (organizationId, token) => orders.claimSubcontractOrderPartner({ organizationId, token }),
  analyticsSource: "transport_order",
};
