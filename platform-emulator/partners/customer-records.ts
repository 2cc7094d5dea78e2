/*
 * Finds or creates the account under which a fleet keeps a customer. A linked business is sought
 * by the id of its link, then by e-mail address; a guest is sought by address alone, and a new
 * account is made only when the search fails. Because both ways share the address lookup, a guest
 * who later links his business can keep his account, which is then completed and marked with the
 * link's id.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import {
  type CrmAccount,
  CrmAccountSchema,
  CrmAccountType,
  CrmRecordSource,
  CrmRecordStatus,
  CrmRelationshipType,
} from "#sdk/gen/crm/v1/crm_pb";
import { type FleetCustomerLink, type Order, OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { billingDataOf, issuerOf } from "../invoicing/document-issuer";

type NewRecord = { name: string; email: string; source: CrmRecordSource };

/**
 * A blank address matches nobody: without the early return it would hit the first contact or
 * account whose own address is blank. The billing address is compared as stored, which works for
 * accounts made here because addRecord trims and lowercases it.
 */
function findByEmail({ store }: Backend, fleetId: string, email: string): CrmAccount | undefined {
  const wanted = email.trim().toLowerCase();
  if (!wanted) return undefined;
  const contact = store.crmContacts.list(fleetId).find((entry) => entry.email.toLowerCase() === wanted);
  return store.crmAccounts
    .list(fleetId)
    .find(({ id, billingMetadata }) => id === contact?.accountId || billingMetadata.billing_email === wanted);
}

function addRecord({ store, clock }: Backend, fleetId: string, { name, email, source }: NewRecord): CrmAccount {
  const account = create(CrmAccountSchema, {
    id: randomUUID(),
    organizationId: fleetId,
    displayName: name,
    type: CrmAccountType.COMPANY,
    roles: [CrmRelationshipType.BUSINESS_CUSTOMER],
    billingMetadata: { billing_email: email.trim().toLowerCase() },
    status: CrmRecordStatus.ACTIVE,
    source,
    etag: "1",
    createdAt: timestampFromDate(clock.now()),
  });
  return store.crmAccounts.put(account.id, account, fleetId);
}

/** What a business has said of itself when it was founded, or in its settings since. */
function organizationDataOf({ accounts }: Backend, organizationId: string): Record<string, string> {
  // The metadata may be JSON text or an object already. An unknown organization gives empty
  // strings throughout.
  const { metadata } = accounts.organization.find(({ id }) => id === organizationId) ?? {};
  const data = typeof metadata === "string" ? JSON.parse(metadata) : (metadata ?? {});
  // The first address object present is taken whole, not merged with the others: billingDetails
  // holding only a city leaves the street empty even if address has one.
  const {
    street = "",
    postalCode = "",
    city = "",
    country = "",
  } = data.billingDetails ?? data.billingAddress ?? data.address ?? {};
  return { address_line1: street, postal_code: postalCode, city, country_code: country, vat_id: data.vat ?? "" };
}

/** The record of a connected business in the fleet's directory. Who has booked before keeps the one that he has. */
export function recordOfLink(backend: Backend, link: FleetCustomerLink): CrmAccount {
  const { id, fleetOrganizationId: fleetId, customerOrganizationId, customerName, invitedEmail } = link;
  const known = backend.store.crmAccounts
    .list(fleetId)
    .find(({ externalRefs }) => externalRefs.fleet_customer_link_id === id);
  // A record that already bears the link's id is returned untouched, so the completion below is
  // skipped for it.
  if (known) return known;
  const company = issuerOf(backend, customerOrganizationId);
  const email = invitedEmail || company.contactEmail;
  const source = CrmRecordSource.FLEET_CUSTOMER_LINK;
  const record =
    findByEmail(backend, fleetId, email) ?? addRecord(backend, fleetId, { name: customerName, email, source });
  // What the company says of itself completes what the fleet knows; a guest has named only himself.
  if (record.source === CrmRecordSource.BOOKING_PAGE) record.displayName = customerName;
  for (const data of [billingDataOf(company), organizationDataOf(backend, customerOrganizationId)]) {
    // Only empty or absent entries are filled, so what the fleet has wins, then the issuer's
    // billing data, then the organization's metadata.
    for (const [name, text] of Object.entries(data)) record.billingMetadata[name] ||= text;
  }
  Object.assign(record.externalRefs, {
    fleet_customer_link_id: id,
    customer_organization_id: customerOrganizationId,
  });
  return record;
}

/** The record of somebody who has booked on the fleet's page. */
export const recordOfGuest = (backend: Backend, fleetId: string, name: string, email: string): CrmAccount =>
  findByEmail(backend, fleetId, email) ??
  addRecord(backend, fleetId, { name, email, source: CrmRecordSource.BOOKING_PAGE });

export function bookedBy(draft: Order, { id, displayName }: CrmAccount): void {
  const { crmContext } = create(OrderSchema, {
    crmContext: { crmAccountId: id, crmAccountDisplayName: displayName },
  });
  draft.crmContext = crmContext;
}
