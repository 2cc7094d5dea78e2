import { useQuery } from "@tanstack/react-query";
import { useEffectiveFleetCompanyRules } from "#app/dispatch/assignment/company-rules";
import { type FleetDriver, fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useAllFleetVehicles } from "#app/fleet/vehicles";

const NO_DRIVERS: FleetDriver[] = [];

/** Whom and what a tour can be planned with. */
export function useTourChoices(organizationId: string) {
  const { data: drivers = NO_DRIVERS } = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const { vehicles } = useAllFleetVehicles(organizationId);
  const companyRules = useEffectiveFleetCompanyRules(organizationId);
  return { drivers, vehicles, companyRules };
}

export type TourChoices = ReturnType<typeof useTourChoices>;
