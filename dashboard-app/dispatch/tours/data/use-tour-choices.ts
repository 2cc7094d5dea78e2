import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { type FleetDriver, fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { QUERY_STALE_TIMES, requestDashboardJson } from "#app/runtime";
import { toEffectiveCompanyRules, versionedCompanyRulesSchema } from "#sdk/forms";

const NO_DRIVERS: FleetDriver[] = [];

/** Whom and what a tour can be planned with. */
export function useTourChoices(organizationId: string) {
  const { data: drivers = NO_DRIVERS } = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const { vehicles } = useAllFleetVehicles(organizationId);
  const companyRules = useCompanyRules(organizationId);
  return { drivers, vehicles, companyRules };
}

export type TourChoices = ReturnType<typeof useTourChoices>;

function useCompanyRules(organizationId: string) {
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
    meta: { silent: true },
  });
  return useMemo(() => toEffectiveCompanyRules(data?.rules), [data]);
}
