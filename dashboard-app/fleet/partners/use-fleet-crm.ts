import type { DescMethodUnary, MessageInitShape } from "@bufbuild/protobuf";
import { createConnectQueryKey, useMutation, useQuery } from "@connectrpc/connect-query";
import type { QueryClient } from "@tanstack/react-query";
import { QUERY_STALE_TIMES, crmTransport as transport } from "#app/runtime";
import { type CrmRelationshipType, CrmService, type ListCrmActivitiesRequestSchema } from "#sdk/gen/crm/v1/crm_pb";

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

export const useFleetCrmAccountSearch = (
  organizationId: string | null | undefined,
  text: string,
  roles: CrmRelationshipType[] = [],
) =>
  useQuery(
    method.listAccounts,
    { organizationId: organizationId ?? "", query: text.trim(), roles, pageSize },
    readingFor(organizationId ?? ""),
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

export const invalidateFleetCrmPlaceQueries = (
  queryClient: QueryClient,
  organizationId: string,
  includeArchived = false,
) => invalidate(queryClient, fleetCrmPlaceQueryKeys(organizationId, includeArchived));

const writing = { transport, meta: { silent: true } };

export const useFleetCrmMutations = () => ({
  createAccount: useMutation(method.createAccount, writing),
  updateAccount: useMutation(method.updateAccount, writing),
  archiveAccount: useMutation(method.archiveAccount, writing),
  createContact: useMutation(method.createContact, writing),
  updateContact: useMutation(method.updateContact, writing),
  archiveContact: useMutation(method.archiveContact, writing),
  createAddress: useMutation(method.createAddress, writing),
  updateAddress: useMutation(method.updateAddress, writing),
  archiveAddress: useMutation(method.archiveAddress, writing),
  createPlace: useMutation(method.createPlace, writing),
  updatePlace: useMutation(method.updatePlace, writing),
  archivePlace: useMutation(method.archivePlace, writing),
});
