import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import { toEffectiveCompanyRules, versionedCompanyRulesSchema } from "#sdk/forms";

/** Whom the fleet does not want to drive. While that is not known, nobody is blocked; the platform checks again. */
export function useEffectiveFleetCompanyRules(organizationId: string) {
  const { data } = useQuery({
    queryKey: ["fleet-company-rules", organizationId || "none"],
    queryFn: ({ signal }) =>
      requestDashboardJson({
        method: "GET",
        path: "/api/fleet/company-rules",
        responseSchema: versionedCompanyRulesSchema,
        signal,
      }),
    enabled: organizationId !== "",
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  return useMemo(() => toEffectiveCompanyRules(data?.rules), [data]);
}
