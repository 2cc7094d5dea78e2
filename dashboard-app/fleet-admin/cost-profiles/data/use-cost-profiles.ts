import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { archiveCarrierCostProfile, listCarrierCostProfiles, upsertCarrierCostProfile } from "#app/order-creation";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import type { CarrierCostProfile } from "#sdk/gen/pricing/v1/carrier_costing_pb";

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
  const save = useMutation({
    mutationFn: ({ profile, expectedVersion }: { profile: CarrierCostProfile; expectedVersion: bigint | undefined }) =>
      upsertCarrierCostProfile({ organizationId: organizationId ?? "", expectedVersion, profile }),
    onSettled,
    meta: { silent: true },
  });
  const archive = useMutation({
    mutationFn: ({ id, version }: CarrierCostProfile) =>
      archiveCarrierCostProfile({ organizationId: organizationId ?? "", id, expectedVersion: version }),
    onSettled,
    meta: { silent: true },
  });
  return { query, save, archive };
}
