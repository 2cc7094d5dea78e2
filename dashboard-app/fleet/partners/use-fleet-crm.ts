import type { DescMethodUnary, MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { keepPreviousData, type QueryClient } from "@tanstack/react-query";
import { QUERY_STALE_TIMES, crmTransport as transport } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import {
  type CrmAccount,
  type CrmAddress,
  type CrmContact,
  type CrmPlace,
  CrmRecordStatus,
  type CrmRelationshipType,
  CrmService,
  type ListCrmActivitiesRequestSchema,
} from "#sdk/gen/crm/v1/crm_pb";

/** Lists show the first page alone. */
export const FLEET_CRM_PAGE_SIZE = 100;

const { method } = CrmService;
const pageSize = FLEET_CRM_PAGE_SIZE;
const readingFor = (organizationId: string) => ({
  transport,
  enabled: organizationId !== "",
  staleTime: QUERY_STALE_TIMES.DYNAMIC,
  meta: { silent: true },
});

export function useFleetCrmPlacesAndAddresses(organizationId: string, includeArchived = false) {
  const input = { organizationId, pageSize, includeArchived };
  const options = readingFor(organizationId);
  return {
    addresses: useQuery(method.listAddresses, input, options),
    places: useQuery(method.listPlaces, input, options),
  };
}

/** Everything that a fleet knows of its business partners. */
export function useFleetCrmDirectory(organizationId: string, includeArchived = false) {
  const input = { organizationId, pageSize, includeArchived };
  const options = readingFor(organizationId);
  return {
    accounts: useQuery(method.listAccounts, input, options),
    contacts: useQuery(method.listContacts, input, options),
    ...useFleetCrmPlacesAndAddresses(organizationId, includeArchived),
  };
}

/** Finds business partners by name. Whom it found before stays until the answer is there. */
export const useFleetCrmAccountSearch = (
  organizationId: string | null | undefined,
  text: string,
  roles: CrmRelationshipType[] = [],
) =>
  useQuery(
    method.listAccounts,
    { organizationId: organizationId ?? "", query: text.trim(), roles, pageSize },
    { ...readingFor(organizationId ?? ""), placeholderData: keepPreviousData },
  );

type ActivityFilter = Omit<MessageInitShape<typeof ListCrmActivitiesRequestSchema>, "$typeName" | "$unknown">;

/** What happened between the fleet and its partners, the latest first. */
export const useFleetCrmActivities = (organizationId: string, filter: ActivityFilter = {}) =>
  useQuery(method.listCrmActivities, { ...filter, organizationId, pageSize }, readingFor(organizationId));

const keyOf = <Method extends DescMethodUnary>(schema: Method, input: MessageInitShape<Method["input"]>) =>
  createConnectQueryKey({ schema, transport, input, cardinality: "finite" });

export function fleetCrmPlaceQueryKeys(organizationId: string, includeArchived = false) {
  const input = { organizationId, pageSize, includeArchived };
  return [keyOf(method.listAddresses, input), keyOf(method.listPlaces, input)];
}

export function fleetCrmListQueryKeys(organizationId: string, includeArchived = false) {
  const input = { organizationId, pageSize, includeArchived };
  return [
    keyOf(method.listAccounts, input),
    keyOf(method.listContacts, input),
    ...fleetCrmPlaceQueryKeys(organizationId, includeArchived),
    keyOf(method.listCrmActivities, { organizationId, pageSize }),
  ];
}

const invalidate = async (queryClient: QueryClient, keys: ReturnType<typeof fleetCrmListQueryKeys>) => {
  await Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
};

/** Reads the directory anew wherever it shows, searches and archived records too. Every write ends with it. */
export const invalidateFleetCrmQueries = (queryClient: QueryClient, organizationId: string, includeArchived = false) =>
  invalidate(queryClient, fleetCrmListQueryKeys(organizationId, includeArchived));

/** Reads places and addresses anew. For forms that change nothing but a partner's places and addresses. @public */
export const invalidateFleetCrmPlaceQueries = (
  queryClient: QueryClient,
  organizationId: string,
  includeArchived = false,
) => invalidate(queryClient, fleetCrmPlaceQueryKeys(organizationId, includeArchived));

type CrmRecords = { account: CrmAccount; contact: CrmContact; address: CrmAddress; place: CrmPlace };
type Kind = keyof CrmRecords;
type Answer<Of extends Kind> = { [Name in Of]?: CrmRecords[Name] | undefined };
type Save<Of extends Kind> = { organizationId: string } & { [Name in Of]: CrmRecords[Name] | undefined };

type Calls<Of extends Kind, Archive> = {
  create: (request: Save<Of>) => Promise<Answer<Of>>;
  update: (request: Save<Of>) => Promise<Answer<Of>>;
  archive: (request: Archive) => Promise<Answer<Of>>;
  read: (organizationId: string, id: string) => Promise<Answer<Of>>;
  /** Where a new record is to be found. */
  list: (sent: Save<Of>) => Promise<CrmRecords[Of][]>;
};

/** What the platform sets itself, or puts in from other records. */
const SET_BY_PLATFORM = Object.fromEntries(
  [
    ...["id", "organizationId", "etag", "status", "source", "createdAt", "updatedAt", "lastUsedAt", "useCount"],
    ...["address", "contact"],
  ].map((name) => [name, undefined]),
);
const isSaved = (record: object | undefined, sent: object | undefined) =>
  shows(record, { ...sent, ...SET_BY_PLATFORM });

/** Adding, changing and putting away one kind of record. */
function useCrmChanges<Of extends Kind, Archive extends { organizationId: string }>(
  kind: Of,
  idOf: (archive: Archive) => string,
  { create, update, archive, read, list }: Calls<Of, Archive>,
) {
  return {
    create: useChange({
      send: create,
      ifUnanswered: {
        newIn: async (sent) =>
          (await list(sent)).map((record) => ({ id: record.id, [kind]: record }) as Answer<Of> & { id: string }),
        isIt: (found, sent) => isSaved(found[kind], sent[kind]),
      },
    }),
    update: useChange({
      send: update,
      ifUnanswered: async (sent) => {
        const now = await read(sent.organizationId, sent[kind]?.id ?? "");
        return isSaved(now[kind], sent[kind]) ? now : undefined;
      },
    }),
    archive: useChange({
      send: archive,
      ifUnanswered: async (sent) => {
        const now = await read(sent.organizationId, idOf(sent));
        return now[kind]?.status === CrmRecordStatus.ARCHIVED ? now : undefined;
      },
    }),
  };
}

const crm = createClient(CrmService, transport);

export const readCrmAccount = (organizationId: string, accountId: string) =>
  crm.getAccount({ organizationId, accountId });

type Archived<Id extends string> = { organizationId: string; etag: string } & { [Name in Id]: string };

export function useFleetCrmMutations() {
  const account = useCrmChanges("account", ({ accountId }: Archived<"accountId">) => accountId, {
    create: (request) => crm.createAccount(request),
    update: (request) => crm.updateAccount(request),
    archive: (request) => crm.archiveAccount(request),
    read: readCrmAccount,
    list: async ({ organizationId, account: sent }) =>
      (await crm.listAccounts({ organizationId, query: sent?.displayName, pageSize })).accounts,
  });
  const contact = useCrmChanges("contact", ({ contactId }: Archived<"contactId">) => contactId, {
    create: (request) => crm.createContact(request),
    update: (request) => crm.updateContact(request),
    archive: (request) => crm.archiveContact(request),
    read: (organizationId, contactId) => crm.getContact({ organizationId, contactId }),
    list: async ({ organizationId, contact: sent }) =>
      (await crm.listContacts({ organizationId, accountId: sent?.accountId, pageSize })).contacts,
  });
  const address = useCrmChanges("address", ({ addressId }: Archived<"addressId">) => addressId, {
    create: (request) => crm.createAddress(request),
    update: (request) => crm.updateAddress(request),
    archive: (request) => crm.archiveAddress(request),
    read: (organizationId, addressId) => crm.getAddress({ organizationId, addressId }),
    list: async ({ organizationId }) => (await crm.listAddresses({ organizationId, pageSize })).addresses,
  });
  const place = useCrmChanges("place", ({ placeId }: Archived<"placeId">) => placeId, {
    create: (request) => crm.createPlace(request),
    update: (request) => crm.updatePlace(request),
    archive: (request) => crm.archivePlace(request),
    read: (organizationId, placeId) => crm.getPlace({ organizationId, placeId }),
    list: async ({ organizationId }) => (await crm.listPlaces({ organizationId, pageSize })).places,
  });
  return {
    createAccount: account.create,
    updateAccount: account.update,
    archiveAccount: account.archive,
    createContact: contact.create,
    updateContact: contact.update,
    archiveContact: contact.archive,
    createAddress: address.create,
    updateAddress: address.update,
    archiveAddress: address.archive,
    createPlace: place.create,
    updatePlace: place.update,
    archivePlace: place.archive,
  };
}
