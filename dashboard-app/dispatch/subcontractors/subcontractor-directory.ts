/*
 * Reads and writes the fleet's subcontractors in the CRM and turns them into what the picker lists
 * and what an order keeps. Searches deliver accounts, which groupSubcontractorDirectory merges
 * with platform companies into groups without doubles. Two paths write: useCreateSubcontractor
 * adds a company and, if given, a person, while saveCarrierAsPartner adds a company and links it
 * to its organization. Both take two steps that can fail in between, so each looks for the company
 * of an earlier attempt before it adds one.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useRef } from "react";
import { findCrmAccount, useFleetCrmMutations } from "#app/fleet/partners";
import { type CarrierRef, carrierFromTransportCompany, connectedPartnerCarrier } from "#app/orders/carriers";
import { crmTransport, pagesByToken, wholeList } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type CrmAccount,
  CrmAccountSchema,
  CrmAccountType,
  type CrmContact,
  CrmContactSchema,
  CrmRelationshipType,
  CrmService,
} from "#sdk/gen/crm/v1/crm_pb";
import type { TransportCompany } from "#sdk/gen/orders/v1/order_pb";

const crm = createClient(CrmService, crmTransport);

/**
 * Both roles are searched, because new companies are written as SUBCONTRACTOR and saved carriers
 * as CARRIER_PARTNER; with one role missing, those entries would not be found again.
 */
export const SUBCONTRACTOR_ACCOUNT_ROLES = [
  CrmRelationshipType.SUBCONTRACTOR,
  CrmRelationshipType.CARRIER_PARTNER,
] as const;

/**
 * The organization is part of each key, so cached answers of one fleet do not show up for another.
 */
export const subcontractorDirectoryQueryKeys = {
  accounts: (organizationId: string, query: string) => ["subcontractor-directory", organizationId, query],
  contacts: (organizationId: string, accountId: string) => ["subcontractor-contacts", organizationId, accountId],
};

/** A company of the directory, with the person there, as an order keeps them. */
export type SubcontractorSnapshot = {
  crmAccountId: string;
  crmContactId: string;
  company: string;
  name: string;
  phone: string;
  email: string;
};

export function subcontractorSnapshot(account: CrmAccount, contact?: CrmContact): SubcontractorSnapshot {
  // Keeps an order from pairing a company with a person of another one. Without a contact the
  // personal fields become empty texts.
  if (contact && contact.accountId !== account.id) throw new Error("Contact belongs to another account.");
  return {
    crmAccountId: account.id,
    crmContactId: contact?.id ?? "",
    company: account.displayName,
    name: contact?.name ?? "",
    phone: contact?.phone ?? "",
    email: contact?.email ?? "",
  };
}

export async function searchSubcontractorAccounts(organizationId: string, query: string, signal?: AbortSignal) {
  // One page of at most 50 accounts is read; whoever lies beyond it is found by a narrower search.
  const request = { organizationId, roles: [...SUBCONTRACTOR_ACCOUNT_ROLES], query: query.trim(), pageSize: 50 };
  return (await crm.listAccounts(request, { signal })).accounts;
}

export async function listSubcontractorContacts(organizationId: string, accountId: string, signal?: AbortSignal) {
  // Unlike the account search, this is read page by page to the end, since the contact select has
  // no search of its own.
  const read = (pageToken: string) =>
    crm.listContacts({ organizationId, accountId, pageSize: 100, pageToken }, { signal });
  return (await wholeList("contacts", pagesByToken(read))).contacts;
}

export type NewSubcontractor = { company: string; name: string; phone: string; email: string };

/** Writes a new subcontractor into the directory. */
export function useCreateSubcontractor(organizationId: string, onCreated: (snapshot: SubcontractorSnapshot) => void) {
  const { createAccount, createContact } = useFleetCrmMutations();
  // When only its contact has failed, the next attempt does not add the company a second time.
  const added = useRef<CrmAccount>(undefined);

  async function addCompany(displayName: string): Promise<CrmAccount> {
    // Compares with the name as the CRM returned it. If "Acme" was added and its contact failed, a
    // retry with "Acme" reuses the account, while a retry with "Acme Nord" adds a new company.
    if (added.current?.displayName === displayName) return added.current;
    const fields = { type: CrmAccountType.COMPANY, roles: [CrmRelationshipType.SUBCONTRACTOR] };
    const company = create(CrmAccountSchema, { organizationId, displayName, ...fields });
    const { account } = await createAccount.mutateAsync({ organizationId, account: company });
    if (!account) throw new ConnectError("CRM account response was empty.", Code.Internal);
    // Has to be set before the contact is written, or a failure there would lose the account.
    added.current = account;
    return account;
  }

  return useChange({
    send: async ({ company, name, phone, email }: NewSubcontractor) => {
      const account = await addCompany(company.trim());
      const person = { name: name.trim(), phone: phone.trim(), email: email.trim() };
      // Without any detail of a person no contact is written, and the company alone is the result.
      if (!person.name && !person.phone && !person.email) return subcontractorSnapshot(account);
      const { id: accountId, displayName } = account;
      // A contact needs something to be called by: with just a phone number given, it takes the
      // company's name.
      const fields = { organizationId, accountId, ...person, name: person.name || displayName, isPrimary: true };
      const { contact } = await createContact.mutateAsync({
        organizationId,
        contact: create(CrmContactSchema, fields),
      });
      if (!contact) throw new ConnectError("CRM contact response was empty.", Code.Internal);
      return subcontractorSnapshot(account, contact);
    },
    // Company and contact are looked for by themselves.
    ifUnanswered: "again",
    onSuccess: onCreated,
  });
}

export type DirectoryEntry =
  { kind: "carrier"; key: string; carrier: CarrierRef } | { kind: "crm"; key: string; account: CrmAccount };
export type DirectoryGroup = { id: "partners" | "registered" | "saved"; entries: DirectoryEntry[] };

const carrierEntry = (carrier: CarrierRef): DirectoryEntry => ({
  kind: "carrier",
  key: `carrier:${carrier.organizationId}`,
  carrier,
});

/** Whom a fleet can give an order to: partners first, then carriers of the platform, then who is only written down. */
export function groupSubcontractorDirectory(
  accounts: readonly CrmAccount[],
  companies: readonly TransportCompany[],
  ownOrganizationId: string,
): DirectoryGroup[] {
  const partners: DirectoryEntry[] = [];
  const saved: DirectoryEntry[] = [];
  for (const account of accounts) {
    const carrier = connectedPartnerCarrier(account);
    // An account connected to an organization on the platform is listed as that carrier, so
    // choosing it leads to an offer and not to a snapshot.
    if (carrier) partners.push(carrierEntry(carrier));
    else saved.push({ kind: "crm", key: `crm:${account.id}`, account });
  }
  // Carrier keys are built from the organization id, so a partner and a platform hit for the same
  // organization have equal keys, whatever their names are.
  const known = new Set(partners.map(({ key }) => key));
  const registered = companies.flatMap((company) => {
    const carrier = carrierFromTransportCompany(company);
    // Leaves out companies that cannot be turned into a carrier, and the fleet itself, which must
    // not be offered its own order.
    if (!carrier || carrier.organizationId === ownOrganizationId) return [];
    const entry = carrierEntry(carrier);
    return known.has(entry.key) ? [] : [entry];
  });
  const groups: DirectoryGroup[] = [
    { id: "partners", entries: partners },
    { id: "registered", entries: registered },
    { id: "saved", entries: saved },
  ];
  // Empty groups go, so that no heading stands without entries and an empty result means that
  // nobody was found.
  return groups.filter(({ entries }) => entries.length > 0);
}

/** A carrier as the fleet's directory has it, once it is connected there. */
export const findConnectedPartner = (organizationId: string, carrier: CarrierRef) =>
  findCrmAccount(
    organizationId,
    carrier.name,
    (account) => connectedPartnerCarrier(account)?.organizationId === carrier.organizationId,
  );

/** Writes a carrier of the platform into the fleet's directory, connected from the start. */
export async function saveCarrierAsPartner(
  organizationId: string,
  carrier: CarrierRef,
): Promise<CrmAccount | undefined> {
  // An earlier try may have got as far as the company.
  const known = await findCrmAccount(
    organizationId,
    carrier.name,
    (account) => account.displayName === carrier.name && !account.partnerLink,
  );
  const fields = {
    organizationId,
    displayName: carrier.name,
    type: CrmAccountType.COMPANY,
    roles: [CrmRelationshipType.CARRIER_PARTNER],
  };
  // The fields above are used for a new account only. If an earlier try created the account but
  // did not link it, this one finds it by name and goes straight on to linking.
  const account = known ?? (await crm.createAccount({ organizationId, account: fields })).account;
  if (!account) throw new ConnectError("CRM account response was empty.", Code.Internal);
  const link = { organizationId, accountId: account.id, partnerOrganizationId: carrier.organizationId };
  return (await crm.connectAccountPartner(link)).account;
}
