/*
 * Serves the partner directory of an organization from the in-memory stores. One generic directory
 * is built over each of the four record stores, and the handlers go through it to find the
 * caller's organization, check the etag, and stamp and store the record. Lists are filtered first
 * and cut into pages last. Places refer to their contact and address by id, so what is known of
 * both is filled in when a place is returned. Search, order prefill and the activity list keep no
 * records of their own: they are worked out on each call from the directory and from the orders.
 */
import { randomUUID } from "node:crypto";

import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  type CrmAccount,
  type CrmAddress,
  type CrmContact,
  type CrmPlace,
  CrmRecordSource,
  CrmRecordStatus,
  type CrmService,
} from "#sdk/gen/crm/v1/crm_pb";
import type { Backend } from "../backend";
import { callerIn } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { assertCurrent, invalid, notFound, refusal } from "../rpc/refusal";

type Entry = CrmAccount | CrmContact | CrmAddress | CrmPlace;
/**
 * The part of a store that a directory needs. Records are listed by owner but fetched by id alone,
 * so whoever calls get has to compare the organization himself, as find does.
 */
type Entries<Record extends Entry> = {
  get: (id: string) => Record | undefined;
  list: (owner: string) => Record[];
  put: (id: string, record: Record, owner: string) => Record;
};

/** What all four kinds of records can do: be listed, read, added, changed and put away. */
function directory<Record extends Entry>({ clock }: Backend, entries: Entries<Record>, what: string) {
  // The single way into the store for add, change and archive. It overwrites the organization,
  // etag and update time on the record it is given, so whatever a client sent in these fields has
  // no effect.
  const save = (record: Record, organizationId: string, etag: string): Record => {
    record.organizationId = organizationId;
    record.etag = etag;
    record.updatedAt = timestampFromDate(clock.now());
    return entries.put(record.id, record, organizationId);
  };

  // An id that does not exist and a record of another organization end in the same error, so the
  // answer does not reveal that the id is in use elsewhere. Change and archive start here and
  // inherit the check.
  function find(context: HandlerContext, organizationId: string, id: string): Record {
    const caller = callerIn(context, organizationId);
    const record = entries.get(id);
    if (record?.organizationId !== caller.organizationId) throw notFound(what);
    return record;
  }

  return {
    find,
    all: (context: HandlerContext, organizationId: string, includeArchived = false) =>
      entries
        .list(callerIn(context, organizationId).organizationId)
        .filter(({ status }) => includeArchived || status !== CrmRecordStatus.ARCHIVED),
    // The id, status and creation time are set here even if the client sent others. Only the
    // source is kept when given; an unspecified one is 0 in a protobuf enum and becomes MANUAL.
    add: (context: HandlerContext, organizationId: string, record: Record | undefined): Record => {
      const caller = callerIn(context, organizationId);
      if (!record) throw invalid(`the ${what} is missing`);
      record.id = randomUUID();
      record.status = CrmRecordStatus.ACTIVE;
      record.source ||= CrmRecordSource.MANUAL;
      record.createdAt = timestampFromDate(clock.now());
      return save(record, caller.organizationId, "1");
    },
    // The incoming record replaces the held one as a whole, so a field the client leaves out is
    // lost. Only the creation time is always carried over, and status and source when they are
    // unspecified. A client that sends ACTIVE for an archived record therefore brings it back.
    change: (context: HandlerContext, organizationId: string, record: Record | undefined): Record => {
      if (!record) throw invalid(`the ${what} is missing`);
      const held = find(context, organizationId, record.id);
      assertCurrent(record.etag, held.etag, `the ${what}`);
      record.createdAt = held.createdAt;
      record.status ||= held.status;
      record.source ||= held.source;
      // The next etag counts on from the held one: a record added with "1" gets "2" here, and a
      // second change that still carries "1" no longer matches.
      return save(record, held.organizationId, String(Number(held.etag) + 1));
    },
    // The record stays in the store with a new status and a new etag. Lists leave it out unless
    // archived ones are asked for, while find still returns it by id.
    archive: (context: HandlerContext, organizationId: string, id: string, etag: string): Record => {
      const held = find(context, organizationId, id);
      assertCurrent(etag, held.etag, `the ${what}`);
      held.status = CrmRecordStatus.ARCHIVED;
      return save(held, held.organizationId, String(Number(held.etag) + 1));
    },
  };
}

/** Orders that come by e-mail belong to one partner, so no address may stand with two. */
function assertSendersFree(account: CrmAccount | undefined, known: readonly CrmAccount[]): void {
  // The account's own entry is left out, otherwise a partner could not be saved again with the
  // addresses he already has.
  const others = known
    .filter(({ id }) => id !== account?.id)
    .flatMap((other) => other.orderEmailSenders?.senders ?? []);
  const sender = account?.orderEmailSenders?.senders.find((address) => others.includes(address));
  // A missing account also passes here, since it has no senders; add and change then refuse it as
  // invalid.
  if (!sender) return;
  const message = "the address belongs to another partner";
  throw refusal(Code.AlreadyExists, "CRM_ORDER_EMAIL_SENDER_TAKEN", message, { sender });
}

/** The directory of an organization: business partners, their people, addresses and places. */
export function crmMethods(backend: Backend): Partial<ServiceImpl<typeof CrmService>> {
  const { store } = backend;
  const accounts = directory(backend, store.crmAccounts, "partner");
  const contacts = directory(backend, store.crmContacts, "contact");
  const addresses = directory(backend, store.crmAddresses, "address");
  const places = directory(backend, store.crmPlaces, "place");

  /** A place with what is known of its address and its contact. */
  function complete(place: CrmPlace): CrmPlace {
    // An id that leads to no record leaves the address or contact that the place already carries.
    // Of a contact only name, phone and email are taken over.
    const contact = store.crmContacts.get(place.contactId);
    place.address = store.crmAddresses.get(place.addressId) ?? place.address;
    place.contact = contact
      ? { $typeName: "crm.v1.CrmPlaceContact", name: contact.name, phone: contact.phone, email: contact.email }
      : place.contact;
    return place;
  }

  // Without a contact marked as primary, the first one listed for the account stands in; undefined
  // when the account has none.
  const primaryContact = (organizationId: string, accountId: string) => {
    const people = store.crmContacts.list(organizationId).filter((contact) => contact.accountId === accountId);
    return people.find(({ isPrimary }) => isPrimary) ?? people[0];
  };

  return {
    listAccounts: (request, context) => {
      // An empty query is part of every name and so filters nothing. Of several requested roles
      // one match is enough, and no requested role means all accounts.
      const query = request.query.trim().toLowerCase();
      const found = accounts
        .all(context, request.organizationId, request.includeArchived)
        .filter(({ displayName }) => displayName.toLowerCase().includes(query))
        .filter(({ roles }) => request.roles.length === 0 || roles.some((role) => request.roles.includes(role)));
      const { page, nextPageToken } = tokenPage(found, request);
      return { accounts: page, nextPageToken };
    },
    getAccount: ({ organizationId, accountId }, context) => ({
      account: accounts.find(context, organizationId, accountId),
    }),
    createAccount: ({ organizationId, account }, context) => {
      // The check has to come before add, which stores at once. It sees only accounts that are not
      // archived, so the addresses of an archived partner can be given to another.
      assertSendersFree(account, accounts.all(context, organizationId));
      return { account: accounts.add(context, organizationId, account) };
    },
    updateAccount: ({ organizationId, account }, context) => {
      assertSendersFree(account, accounts.all(context, organizationId));
      return { account: accounts.change(context, organizationId, account) };
    },
    archiveAccount: ({ organizationId, accountId, etag }, context) => ({
      account: accounts.archive(context, organizationId, accountId, etag),
    }),

    listContacts: (request, context) => {
      const found = contacts
        .all(context, request.organizationId, request.includeArchived)
        .filter(({ accountId }) => !request.accountId || accountId === request.accountId);
      const { page, nextPageToken } = tokenPage(found, request);
      return { contacts: page, nextPageToken };
    },
    getContact: ({ organizationId, contactId }, context) => ({
      contact: contacts.find(context, organizationId, contactId),
    }),
    createContact: ({ organizationId, contact }, context) => ({
      contact: contacts.add(context, organizationId, contact),
    }),
    updateContact: ({ organizationId, contact }, context) => ({
      contact: contacts.change(context, organizationId, contact),
    }),
    archiveContact: ({ organizationId, contactId, etag }, context) => ({
      contact: contacts.archive(context, organizationId, contactId, etag),
    }),

    listAddresses: (request, context) => {
      const found = addresses.all(context, request.organizationId, request.includeArchived);
      const { page, nextPageToken } = tokenPage(found, request);
      return { addresses: page, nextPageToken };
    },
    getAddress: ({ organizationId, addressId }, context) => ({
      address: addresses.find(context, organizationId, addressId),
    }),
    createAddress: ({ organizationId, address }, context) => ({
      address: addresses.add(context, organizationId, address),
    }),
    updateAddress: ({ organizationId, address }, context) => ({
      address: addresses.change(context, organizationId, address),
    }),
    archiveAddress: ({ organizationId, addressId, etag }, context) => ({
      address: addresses.archive(context, organizationId, addressId, etag),
    }),

    listPlaces: (request, context) => {
      // A place without an account counts as the organization's own.
      const found = places
        .all(context, request.organizationId, request.includeArchived)
        .filter(({ accountId }) => !request.ownPlacesOnly || !accountId);
      const { page, nextPageToken } = tokenPage(found, request);
      // Only the places of the page are completed, which spares the lookups for the rest.
      return { places: page.map(complete), nextPageToken };
    },
    getPlace: ({ organizationId, placeId }, context) => ({
      place: complete(places.find(context, organizationId, placeId)),
    }),
    createPlace: ({ organizationId, place }, context) => ({
      place: complete(places.add(context, organizationId, place)),
    }),
    updatePlace: ({ organizationId, place }, context) => ({
      place: complete(places.change(context, organizationId, place)),
    }),
    archivePlace: ({ organizationId, placeId, etag }, context) => ({
      place: places.archive(context, organizationId, placeId, etag),
    }),

    searchCrm: ({ organizationId, query, pageSize }, context) => {
      const wanted = query.trim().toLowerCase();
      // Each hit is a row of kind, id, title and subtitle. The filter skips the first two, so a
      // search for "contact" does not match every contact by its kind. A place is searched by its
      // label and the formatted address it carries.
      const hits = [
        ...accounts.all(context, organizationId).map(({ id, displayName }) => ["account", id, displayName, ""]),
        ...contacts.all(context, organizationId).map(({ id, name, email }) => ["contact", id, name, email]),
        ...places
          .all(context, organizationId)
          .map(({ id, label, address }) => ["place", id, label, address?.formattedAddress]),
      ].filter(([, , ...texts]) => texts.some((text) => text?.toLowerCase().includes(wanted)));
      const results = hits.map(([resourceType, resourceId, title, subtitle]) => ({
        resourceType,
        resourceId,
        title,
        subtitle,
      }));
      // Hits stand in the order accounts, contacts, places, and the cut is made across all of
      // them. With 15 matching accounts, 10 contacts and no page size, the answer holds the 15
      // accounts and the first 5 contacts.
      return { results: results.slice(0, pageSize || 20) };
    },

    // Starts from a place, a contact or, for any other type, an account id, and gathers the
    // records that belong with it. A place leads to its account and that account's primary
    // contact, a contact to its account.
    resolveOrderPrefill: ({ organizationId, resourceType, resourceId }, context) => {
      const caller = callerIn(context, organizationId);
      const place = resourceType === "place" ? complete(places.find(context, organizationId, resourceId)) : undefined;
      const contact =
        resourceType === "contact"
          ? contacts.find(context, organizationId, resourceId)
          : primaryContact(caller.organizationId, place?.accountId ?? resourceId);
      // Empty ids are skipped with ||, because an unset protobuf string is "" and not undefined.
      const account = store.crmAccounts.get(contact?.accountId || place?.accountId || resourceId);
      // An id that leads nowhere gives an empty answer here, whereas an unknown place or contact
      // has already been refused by find.
      if (!contact && !account && !place) return {};
      return {
        prefill: {
          contactId: contact?.id,
          contactName: contact?.name,
          contactPhone: contact?.phone,
          contactEmail: contact?.email,
          accountId: account?.id,
          accountDisplayName: account?.displayName,
          placeId: place?.id,
          placeLabel: place?.label,
          addressId: place?.addressId,
        },
      };
    },

    listCrmActivities: (request, context) => {
      const caller = callerIn(context, request.organizationId);
      // Without a requested account, every order linked to some account counts. The newest come
      // first, and an order without a creation time is treated as time 0 and goes last.
      const orders = store.orders
        .list(caller.organizationId)
        .filter(({ crmContext }) =>
          request.accountId ? crmContext?.crmAccountId === request.accountId : crmContext?.crmAccountId,
        )
        .sort(
          (one, other) =>
            (other.createdAt ? timestampMs(other.createdAt) : 0) - (one.createdAt ? timestampMs(one.createdAt) : 0),
        );
      const { page, nextPageToken } = tokenPage(orders, request);
      const activities = page.map(({ id, internalReference, createdAt, crmContext }) => ({
        id: `order-${id}`,
        kind: "order_created",
        source: CrmRecordSource.INTERNAL_ORDER,
        resourceType: "order",
        resourceId: id,
        resourceLabel: internalReference,
        accountId: crmContext?.crmAccountId,
        orderId: id,
        occurredAt: createdAt,
      }));
      return { activities, nextPageToken };
    },
  };
}
