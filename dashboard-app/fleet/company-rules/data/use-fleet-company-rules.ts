import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import {
  type CompanyRulesWrite,
  companyRulesWriteSchema,
  toEffectiveCompanyRules,
  type VersionedCompanyRules,
  versionedCompanyRulesSchema,
} from "#sdk/forms";

const path = "/api/fleet/company-rules";

export const getFleetCompanyRules = (signal?: AbortSignal): Promise<VersionedCompanyRules> =>
  requestDashboardJson({ method: "GET", path, responseSchema: versionedCompanyRulesSchema, signal });

/** Replaces the whole record. What breaks its limits is refused before it is sent. */
export const putFleetCompanyRules = (body: CompanyRulesWrite, signal?: AbortSignal): Promise<VersionedCompanyRules> =>
  requestDashboardJson({
    method: "PUT",
    path,
    body,
    requestSchema: companyRulesWriteSchema,
    responseSchema: versionedCompanyRulesSchema,
    signal,
  });

const companyRulesQueryOptions = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: ["fleet-company-rules", organizationId || "none"],
    queryFn: ({ signal }) => getFleetCompanyRules(signal),
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });

/** A fleet's standing instructions for dispatch, and the one way to change them. */
export function useFleetCompanyRules(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const options = companyRulesQueryOptions(organizationId);
  const query = useQuery(options);
  const { mutateAsync, isPending } = useChange({
    send: (write: CompanyRulesWrite) => putFleetCompanyRules(write),
    ifUnanswered: async ({ rules }) => {
      const now = await getFleetCompanyRules();
      return shows(now.rules, rules) ? now : undefined;
    },
    onSuccess: (saved) => queryClient.setQueryData(options.queryKey, saved),
    onError: () => queryClient.invalidateQueries({ queryKey: options.queryKey }),
  });
  return { ...query, save: mutateAsync, isSaving: isPending };
}

/** Whom the fleet does not want to drive. While that is not known, nobody is blocked; the platform checks again. */
export function useEffectiveFleetCompanyRules(organizationId: string | null | undefined) {
  const { data } = useQuery(companyRulesQueryOptions(organizationId));
  return useMemo(() => toEffectiveCompanyRules(data?.rules), [data]);
}
