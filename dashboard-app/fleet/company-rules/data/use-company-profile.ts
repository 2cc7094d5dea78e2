/*
 * Reads and writes the text a fleet keeps about itself, and reads its earlier versions. Both hooks
 * meet in the query cache: a save puts the new profile there and marks the history as outdated.
 * Without an organization neither query runs.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import { companyProfileHistorySchema, companyProfileSchema, companyProfileWriteSchema } from "#sdk/forms";

const PATH = "/api/fleet/company-profile";
const tiers = { staleTime: QUERY_STALE_TIMES.DYNAMIC, gcTime: QUERY_GC_TIMES.DYNAMIC, meta: { silent: true } };
/**
 * Shared by the history query and by save, because invalidating works only while both use the same
 * key.
 */
const historyKey = (organizationId: string) => ["fleet-company-profile-history", organizationId || "none"];

/** What a fleet writes about itself. */
export function useCompanyProfile(organizationId: string) {
  const queryClient = useQueryClient();
  const queryKey = ["fleet-company-profile", organizationId || "none"];
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) =>
      requestDashboardJson({ method: "GET", path: PATH, responseSchema: companyProfileSchema, signal }),
    enabled: organizationId !== "",
    ...tiers,
  });
  /** For `useRecordForm`, which finds out what has become of it when the answer gets lost. */
  async function save(body: { profile: string; expectedVersion: number }) {
    const saved = await requestDashboardJson({
      method: "PUT",
      path: PATH,
      body,
      requestSchema: companyProfileWriteSchema,
      responseSchema: companyProfileSchema,
    });
    // The answer is the new profile with its new version, so it goes into the cache without
    // another request. The next save then has the right version to expect.
    queryClient.setQueryData(queryKey, saved);
    // The answer lacks the list of versions, so the history has to be fetched again. Nobody waits
    // for it.
    queryClient.invalidateQueries({ queryKey: historyKey(organizationId) });
    return saved;
  }
  return { ...query, save };
}

/** Every version that was ever saved, as the platform orders them. */
export function useCompanyProfileHistory(organizationId: string, enabled: boolean) {
  return useQuery({
    queryKey: historyKey(organizationId),
    // Unwraps the answer, so the cache and the caller hold the bare list.
    queryFn: async ({ signal }) => {
      const path = `${PATH}/history`;
      return (await requestDashboardJson({ method: "GET", path, responseSchema: companyProfileHistorySchema, signal }))
        .versions;
    },
    enabled: enabled && organizationId !== "",
    ...tiers,
  });
}
