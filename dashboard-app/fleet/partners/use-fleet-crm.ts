/*
 * Reads and writes a fleet's business partners, contacts, addresses and places through the CRM
 * service. Query hooks and key builders are fed the same inputs, so that an invalidation hits the
 * cache entries which the hooks filled. Writes go through one generic builder, `useCrmChanges`,
 * which pairs each of them with a way to find out whether it took effect when no answer came. What
 * lies behind the first page is read by walking through page tokens.
 */
import type { DescMethodUnary, MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import {
  keepPreviousData,
  type QueryClient,
  type UseQueryResult,
  useQueries,
  useQuery as useWholeQuery,
} from "@tanstack/react-query";
import { findListed, pagesByToken, QUERY_STALE_TIMES, crmTransport as transport, wholeList } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import {
  type CrmAccount,
  type CrmAddress,
  type CrmContact,
  type CrmPlace,
  CrmRecordStatus,
  type CrmRelationshipType,
  CrmService,
  type GetAccountResponse,
  type ListCrmActivitiesRequestSchema,
  type ListPlacesResponse,
} from "#sdk/gen/crm/v1/crm_pb";

/** Lists show the first page alone. */
export const FLEET_CRM_PAGE_SIZE = 100;

/** Where all pages are read. */
const pageSize = 200;

/**
 * The part of TanStack Query's function context that is used here. Handing the signal on lets a
 * request stop once its query is cancelled.
 */
type Signalled = { signal: AbortSignal };

const { method } = CrmService;
/**
 * Spread into hooks and keys alike. A page size changed on one side alone would make keys that no
 * longer match the entries.
 */
const firstPage = { pageSize: FLEET_CRM_PAGE_SIZE, pageToken: "" };
/**
 * An empty organization id switches a query off, so a caller may mount a hook before the
 * organization is known.
 */
const readingFor = (organizationId: string) => ({
  transport,
  enabled: organizationId !== "",
  staleTime: QUERY_STALE_TIMES.DYNAMIC,
  meta: { silent: true },
});

/**
 * Two independent queries, each with its own loading and error state. `fleetCrmPlaceQueryKeys`
 * builds its keys from the same input, so a field that is added here belongs there too.
 */
export function useFleetCrmPlacesAndAddresses(organizationId: string, includeArchived = false) {
  const input = { organizationId, ...firstPage, includeArchived };
  const options = readingFor(organizationId);
  return {
    addresses: useQuery(method.listAddresses, input, options),
    places: useQuery(method.listPlaces, input, options),
  };
}

/** Everything that a fleet knows of its business partners. */
export function useFleetCrmDirectory(organizationId: string, includeArchived = false) {
  const input = { organizationId, ...firstPage, includeArchived };
  const options = readingFor(organizationId);
  return {
    accounts: useQuery(method.listAccounts, input, options),
    contacts: useQuery(method.listContacts, input, options),
    ...useFleetCrmPlacesAndAddresses(organizationId, includeArchived),
  };
}

/** The people who work at a business partner. */
export const useCrmContactsOf = (organizationId: string, accountId: string) =>
  useQuery(
    method.listContacts,
    { organizationId, accountId, ...firstPage },
    readingFor(accountId === "" ? "" : organizationId),
  );

/** Finds business partners by name. Whom it found before stays until the answer is there. */
export const useFleetCrmAccountSearch = (
  organizationId: string | null | undefined,
  text: string,
  roles: CrmRelationshipType[] = [],
) =>
  useQuery(
    method.listAccounts,
    { organizationId: organizationId ?? "", query: text.trim(), roles, ...firstPage },
    { ...readingFor(organizationId ?? ""), placeholderData: keepPreviousData },
  );

/**
 * Drops the message's own marker fields, so that callers pass plain values. The hook spreads the
 * organization and the page after the filter, which therefore cannot override them.
 */
type ActivityFilter = Omit<MessageInitShape<typeof ListCrmActivitiesRequestSchema>, "$typeName" | "$unknown">;

/** What happened between the fleet and its partners, the latest first. */
export const useFleetCrmActivities = (organizationId: string, filter: ActivityFilter = {}) =>
  useQuery(method.listCrmActivities, { ...filter, organizationId, ...firstPage }, readingFor(organizationId));

/**
 * Builds the key that connect-query's own `useQuery` uses for this method, transport and input.
 * "finite" sets it apart from infinite queries.
 */
const keyOf = <Method extends DescMethodUnary>(schema: Method, input: MessageInitShape<Method["input"]>) =>
  createConnectQueryKey({ schema, transport, input, cardinality: "finite" });

export function fleetCrmPlaceQueryKeys(organizationId: string, includeArchived = false) {
  const input = { organizationId, ...firstPage, includeArchived };
  return [keyOf(method.listAddresses, input), keyOf(method.listPlaces, input)];
}

/**
 * Activities are keyed without a filter. Keys match by part, so filtered activity lists of the
 * same organization are covered as well.
 */
export function fleetCrmListQueryKeys(organizationId: string, includeArchived = false) {
  const input = { organizationId, ...firstPage, includeArchived };
  return [
    keyOf(method.listAccounts, input),
    keyOf(method.listContacts, input),
    ...fleetCrmPlaceQueryKeys(organizationId, includeArchived),
    keyOf(method.listCrmActivities, { organizationId, ...firstPage }),
  ];
}

/**
 * Resolves when the active queries under all the keys have been refetched. A failed refetch does
 * not reject it, since `invalidateQueries` throws only when told to.
 */
const invalidate = async (queryClient: QueryClient, keys: ReturnType<typeof fleetCrmListQueryKeys>) => {
  await Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
};

/** Reads the directory anew wherever it shows, searches and archived records too. Every write ends with it. */
export function invalidateFleetCrmQueries(queryClient: QueryClient, organizationId: string, includeArchived = false) {
  // A table may name a hundred partners that were read one by one. They are read anew where they are shown next.
  queryClient.invalidateQueries({ queryKey: keyOf(method.getAccount, { organizationId }), refetchType: "none" });
  // Keys match by their beginning and by part of their input. So this also reaches entries with
  // more input, such as a search text, and longer keys, such as those that end in "every-page".
  // Only these list reads are awaited.
  return invalidate(queryClient, fleetCrmListQueryKeys(organizationId, includeArchived));
}

/** Reads places and addresses anew. For forms that change nothing but a partner's places and addresses. @public */
export const invalidateFleetCrmPlaceQueries = (
  queryClient: QueryClient,
  organizationId: string,
  includeArchived = false,
) => invalidate(queryClient, fleetCrmPlaceQueryKeys(organizationId, includeArchived));

/**
 * The generic types below derive their fields from these names, and `useCrmChanges` reads
 * `sent[kind]` and `now[kind]`. A key must therefore equal the field name in the CRM requests and
 * answers.
 */
type CrmRecords = { account: CrmAccount; contact: CrmContact; address: CrmAddress; place: CrmPlace };
type Kind = keyof CrmRecords;
type Answer<Of extends Kind> = { [Name in Of]?: CrmRecords[Name] | undefined };
type Save<Of extends Kind> = { organizationId: string } & { [Name in Of]: CrmRecords[Name] | undefined };

/**
 * What one kind of record needs: the first three calls write, while `read` and `find` serve to
 * check on a write that got no answer.
 */
type Calls<Of extends Kind, Archive> = {
  create: (request: Save<Of>) => Promise<Answer<Of>>;
  update: (request: Save<Of>) => Promise<Answer<Of>>;
  archive: (request: Archive) => Promise<Answer<Of>>;
  read: (organizationId: string, id: string) => Promise<Answer<Of>>;
  /** Looks for a record wherever a new one may stand. */
  find: (sent: Save<Of>, isIt: (record: CrmRecords[Of]) => boolean) => Promise<CrmRecords[Of] | undefined>;
};

/** What the platform sets itself, or puts in from other records. */
const SET_BY_PLATFORM = Object.fromEntries(
  [
    ...["id", "organizationId", "etag", "status", "source", "createdAt", "updatedAt", "lastUsedAt", "useCount"],
    ...["address", "contact"],
  ].map((name) => [name, undefined]),
);
/**
 * The platform's fields are spread last so that they blank what was sent: { id: "a1", displayName:
 * "X" } becomes { id: undefined, displayName: "X" }. An outdated etag or a missing id in the
 * request thus does not enter the comparison as a value.
 */
const isSaved = (record: object | undefined, sent: object | undefined) =>
  shows(record, { ...sent, ...SET_BY_PLATFORM });

/** Adding, changing and putting away one kind of record. */
function useCrmChanges<Of extends Kind, Archive extends { organizationId: string }>(
  kind: Of,
  idOf: (archive: Archive) => string,
  { create, update, archive, read, find }: Calls<Of, Archive>,
) {
  // Each `ifUnanswered` gives back an answer in the shape of the write itself once the stored data
  // proves the change, and undefined when it does not.
  return {
    create: useChange({
      send: create,
      // An equal one from before serves as well.
      ifUnanswered: async (sent) => {
        // A new record has no id yet that the sender knows, so it is looked for by its content.
        const found = await find(sent, (record) => isSaved(record, sent[kind]));
        return found && ({ [kind]: found } as Answer<Of>);
      },
    }),
    update: useChange({
      send: update,
      ifUnanswered: async (sent) => {
        // Here the id is known and one read is enough. The update counts as done only if the
        // stored record shows the values that were sent.
        const now = await read(sent.organizationId, sent[kind]?.id ?? "");
        return isSaved(now[kind], sent[kind]) ? now : undefined;
      },
    }),
    archive: useChange({
      send: archive,
      ifUnanswered: async (sent) => {
        // An archive request carries ids and an etag but no record to compare, so the status
        // decides. `idOf` is needed because the id field has another name for each kind.
        const now = await read(sent.organizationId, idOf(sent));
        return now[kind]?.status === CrmRecordStatus.ARCHIVED ? now : undefined;
      },
    }),
  };
}

/**
 * The plain client, for calls that do not go through connect-query's hooks: writes, page walks and
 * hand-written query functions.
 */
const crm = createClient(CrmService, transport);

export const readCrmAccount = (organizationId: string, accountId: string) =>
  crm.getAccount({ organizationId, accountId });

/** How the directory is searched behind its first pages: the platform finds partners, the others are read page by page. */
export const fleetCrmSearch = (organizationId: string) => ({
  accounts(query: string) {
    // The key ends in "found" because this entry holds a bare array of accounts, while the hook's
    // entry for the same input holds the whole response. Under one key the two shapes would
    // overwrite each other.
    const input = { organizationId, query, ...firstPage };
    return {
      queryKey: [...keyOf(method.listAccounts, input), "found"],
      queryFn: async ({ signal }: Signalled) => (await crm.listAccounts(input, { signal })).accounts,
    };
  },
  // Keyed by the first page although it reads pages of 200: that beginning is what an invalidation
  // of the contact list matches.
  contacts: () => ({
    queryKey: [...keyOf(method.listContacts, { organizationId, ...firstPage }), "every-page"],
    async queryFn({ signal }: Signalled) {
      // The signal goes into each page request, so that a cancelled search does not read on to the
      // last page.
      const read = (pageToken: string) => crm.listContacts({ organizationId, pageSize, pageToken }, { signal });
      return (await wholeList("contacts", pagesByToken(read))).contacts;
    },
  }),
  // Follows the key scheme of the contacts and likewise caches the bare array instead of a
  // response.
  places: () => ({
    queryKey: [...keyOf(method.listPlaces, { organizationId, ...firstPage }), "every-page"],
    async queryFn({ signal }: Signalled) {
      const read = (pageToken: string) => crm.listPlaces({ organizationId, pageSize, pageToken }, { signal });
      return (await wholeList("places", pagesByToken(read))).places;
    },
  }),
});

/**
 * Stands outside the hook so that `combine` keeps its identity; an inline function would run again
 * on every render. Accounts that are loading or have failed are dropped, so the result can be
 * shorter than the list of ids and must not be paired with it by index.
 */
const readAccounts = (answers: UseQueryResult<GetAccountResponse>[]) =>
  answers.flatMap(({ data }) => data?.account ?? []);

/** Business partners by their ids, for what is behind the first page of the directory. */
export const useCrmAccounts = (organizationId: string, accountIds: readonly string[]): CrmAccount[] =>
  useQueries({
    queries: [...new Set(accountIds)].filter(Boolean).map((accountId) => ({
      queryKey: keyOf(method.getAccount, { organizationId, accountId }),
      // Caches the whole response under the standard key. That lets `invalidateFleetCrmQueries`
      // mark it as stale by the organization alone.
      queryFn: () => readCrmAccount(organizationId, accountId),
      meta: { silent: true },
    })),
    combine: readAccounts,
  });

/**
 * A stable reference for `select`, which then reruns only when the data changes.
 */
const readPlaces = ({ places }: ListPlacesResponse) => places;

/** The places that an organization has saved for itself. */
export function useOwnCrmPlaces(organizationId: string) {
  // `ownPlacesOnly` gives this list an entry of its own, apart from the general list of places.
  const input = { organizationId, ownPlacesOnly: true, ...firstPage };
  return useWholeQuery({
    queryKey: keyOf(method.listPlaces, input),
    queryFn: (query) => {
      const { signal } = query;
      // `input` brings the empty page token of the first page along, so `pageToken` has to come
      // after the spread. The other way round, each request would ask for the first page again.
      const read = (pageToken: string) => crm.listPlaces({ ...input, pageToken }, { signal });
      // Yields a whole response rather than an array, which fits the plain `listPlaces` key;
      // `readPlaces` unwraps it.
      return wholeList("places", pagesByToken(read), query);
    },
    select: readPlaces,
    enabled: organizationId !== "",
    staleTime: 30_000,
    meta: { silent: true },
  });
}

/** Finds a business partner among all whose names contain a text. */
export function findCrmAccount(
  organizationId: string,
  query: string | undefined,
  isIt: (account: CrmAccount) => boolean,
): Promise<CrmAccount | undefined> {
  // The text only narrows what the platform sends. `isIt` makes the choice, since several names
  // may contain the same text.
  const read = (pageToken: string) => crm.listAccounts({ organizationId, query, pageSize, pageToken });
  return findListed("accounts", pagesByToken(read), isIt);
}

/**
 * The name of the id field is a parameter: `Archived<"placeId">` has `organizationId`, `etag` and
 * `placeId`.
 */
type Archived<Id extends string> = { organizationId: string; etag: string } & { [Name in Id]: string };

/**
 * Binds the CRM calls of the four kinds and flattens the results into one object. `useCrmChanges`
 * is itself made of hooks, so these calls must stay unconditional and in the same order on every
 * render.
 */
export function useFleetCrmMutations() {
  const account = useCrmChanges("account", ({ accountId }: Archived<"accountId">) => accountId, {
    create: (request) => crm.createAccount(request),
    update: (request) => crm.updateAccount(request),
    archive: (request) => crm.archiveAccount(request),
    read: readCrmAccount,
    // The sent display name narrows the search, and `isIt` then compares the record itself.
    find: ({ organizationId, account: sent }, isIt) => findCrmAccount(organizationId, sent?.displayName, isIt),
  });
  const contact = useCrmChanges("contact", ({ contactId }: Archived<"contactId">) => contactId, {
    create: (request) => crm.createContact(request),
    update: (request) => crm.updateContact(request),
    archive: (request) => crm.archiveContact(request),
    read: (organizationId, contactId) => crm.getContact({ organizationId, contactId }),
    find: ({ organizationId, contact: sent }, isIt) => {
      // Limits the walk to the partner that the contact was sent with.
      const request = { organizationId, accountId: sent?.accountId };
      return findListed(
        "contacts",
        pagesByToken((pageToken) => crm.listContacts({ ...request, pageSize, pageToken })),
        isIt,
      );
    },
  });
  const address = useCrmChanges("address", ({ addressId }: Archived<"addressId">) => addressId, {
    create: (request) => crm.createAddress(request),
    update: (request) => crm.updateAddress(request),
    archive: (request) => crm.archiveAddress(request),
    read: (organizationId, addressId) => crm.getAddress({ organizationId, addressId }),
    find: ({ organizationId }, isIt) => {
      // Nothing but the organization narrows this list, so the walk may pass through many pages
      // before it ends without a match.
      const read = (pageToken: string) => crm.listAddresses({ organizationId, pageSize, pageToken });
      return findListed("addresses", pagesByToken(read), isIt);
    },
  });
  const place = useCrmChanges("place", ({ placeId }: Archived<"placeId">) => placeId, {
    create: (request) => crm.createPlace(request),
    update: (request) => crm.updatePlace(request),
    archive: (request) => crm.archivePlace(request),
    read: (organizationId, placeId) => crm.getPlace({ organizationId, placeId }),
    find: ({ organizationId }, isIt) => {
      // As with addresses, the request names no text or partner, and `isIt` alone picks the place.
      const read = (pageToken: string) => crm.listPlaces({ organizationId, pageSize, pageToken });
      return findListed("places", pagesByToken(read), isIt);
    },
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
