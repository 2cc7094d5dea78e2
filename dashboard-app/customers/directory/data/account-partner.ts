import { createClient } from "@connectrpc/connect";
import { crmTransport } from "#app/runtime";
import { type CrmAccount, CrmService } from "#sdk/gen/crm/v1/crm_pb";

const crm = createClient(CrmService, crmTransport);

type Account = { organizationId: string; accountId: string };
type AccountAnswer = { account?: CrmAccount | undefined };

/** The partner as the directory has him now, if he `isSo`. */
export async function readAccountPartner(
  { organizationId, accountId }: Account,
  isSo: (link: CrmAccount["partnerLink"]) => boolean,
): Promise<AccountAnswer | undefined> {
  const { account } = await crm.getAccount({ organizationId, accountId });
  return account && isSo(account.partnerLink) ? { account } : undefined;
}

/** Makes a link with which a business partner connects his own organization. */
export const createAccountPartnerInvite = (account: Account) => crm.createAccountPartnerInvite(account);

/** Connects an organization that was connected before. */
export const connectAccountPartner = (request: Account & { partnerOrganizationId: string }): Promise<AccountAnswer> =>
  crm.connectAccountPartner(request);

/** Ends a connection, or an invitation that nobody has taken up. */
export const disconnectAccountPartner = (account: Account): Promise<AccountAnswer> =>
  crm.disconnectAccountPartner(account);
