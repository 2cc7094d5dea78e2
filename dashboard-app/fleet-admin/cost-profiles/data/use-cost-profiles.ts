/*
 * Reads an organization's cost profiles through one cached query and pairs it with two changes,
 * saving and archiving. Neither change patches the cached list: both invalidate its key when they
 * settle, so the next render comes from what the server holds. Each change also brings a check
 * that reads the list afresh, for when no answer came back.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { archiveCarrierCostProfile, listCarrierCostProfiles, upsertCarrierCostProfile } from "#app/order-creation";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import type { CarrierCostProfile } from "#sdk/gen/pricing/v1/carrier_costing_pb";

/**
 * An empty string, undefined and null all end up as null, so they share one cache entry, and for
 * them the query stays disabled.
 */
export const carrierCostProfilesQueryKey = (organizationId: string | null | undefined) =>
  ["carrier-cost-profiles", organizationId || null] as const;

/** What orders cost the fleet itself. A save names the version that it replaces. */
export function useCostProfiles(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const queryKey = carrierCostProfilesQueryKey(organizationId);
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => listCarrierCostProfiles(organizationId ?? "", signal),
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  // After a refusal too: somebody else may have changed the list.
  const onSettled = () => queryClient.invalidateQueries({ queryKey });
  const read = () => listCarrierCostProfiles(organizationId ?? "");
  const save = useChange({
    send: ({ profile, expectedVersion }: { profile: CarrierCostProfile; expectedVersion: bigint | undefined }) =>
      upsertCarrierCostProfile({ organizationId: organizationId ?? "", expectedVersion, profile }),
    ifUnanswered: {
      newIn: read,
      // A new profile carries an empty id and the sent version is the one being replaced, so
      // neither can be expected in the stored record and both are blanked.
      isIt: (found, { profile }) => shows(found, { ...profile, id: profile.id || undefined, version: undefined }),
      held: ({ profile }) => (profile.id ? undefined : query.data),
    },
    onSettled,
  });
  const archive = useChange({
    send: ({ id, version }: CarrierCostProfile) =>
      archiveCarrierCostProfile({ organizationId: organizationId ?? "", id, expectedVersion: version }),
    // `every` is true for an empty list, so archiving the last profile counts as done. If the id
    // is still listed the answer is undefined, not false.
    ifUnanswered: async (archived) => (await read()).every(({ id }) => id !== archived.id) || undefined,
    onSettled,
  });
  return { query, save, archive };
}
