import { createClient } from "@connectrpc/connect";
import { crmTransport } from "#app/runtime";
import { type CrmAccount, CrmService } from "#sdk/gen/crm/v1/crm_pb";

const crm = createClient(CrmService, crmTransport);

type Account = { organizationId: string; accountId: string };
type AccountAnswer = { account?: CrmAccount | undefined };

/** Makes a link with which a business partner connects his own organization. */
export const createAccountPartnerInvite = (account: Account) => crm.createAccountPartnerInvite(account);

/** Connects an organization that was connected before. */
export const connectAccountPartner = (request: Account & { partnerOrganizationId: string }): Promise<AccountAnswer> =>
  crm.connectAccountPartner(request);

/** Ends a connection, or an invitation that nobody has taken up. */
export const disconnectAccountPartner = (account: Account): Promise<AccountAnswer> =>
  crm.disconnectAccountPartner(account);
