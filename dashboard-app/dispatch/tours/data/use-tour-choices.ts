import { useQuery } from "@tanstack/react-query";
import { type FleetDriver, fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useAllFleetVehicles } from "#app/fleet/vehicles";
import { useEffectiveFleetCompanyRules } from "#app/fleet-admin/company-rules";
import { findDriverByMemberId } from "../rules/tour-resources";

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
  return {
    drivers,
    vehicles,
    /** Why the fleet does not want somebody to drive. Tours name members; the rules name drivers. */
    blockOf: (memberId: string) => companyRules.driver(findDriverByMemberId(drivers, memberId)?.id ?? memberId),
  };
}

export type TourChoices = ReturnType<typeof useTourChoices>;
