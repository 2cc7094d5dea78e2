import type { CrmAccount, CrmAddress, CrmContact, CrmPlace } from "#sdk/gen/crm/v1/crm_pb";

type CrmRecords = { accounts: CrmAccount; contacts: CrmContact; addresses: CrmAddress; places: CrmPlace };
export type CrmSection = keyof CrmRecords;

/** A record of the directory with its kind; no value yet for a new one. */
export type CrmSectionRecord = {
  [Section in CrmSection]: { section: Section; value?: CrmRecords[Section] | undefined };
}[CrmSection];
