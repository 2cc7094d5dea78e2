import { useQuery } from "@tanstack/react-query";
import { useEffectiveFleetCompanyRules } from "#app/fleet/company-rules";
import { type FleetDriver, fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useDispatchVehicles } from "#app/fleet/vehicles";
import { findDriverByMemberId } from "../rules/tour-resources";

const NO_DRIVERS: FleetDriver[] = [];

/** Whom and what a tour can be planned with. */
export function useTourChoices(organizationId: string) {
  const { data: drivers = NO_DRIVERS } = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const { vehicles, readiness } = useDispatchVehicles(organizationId);
  const rules = useEffectiveFleetCompanyRules(organizationId);
  // Tours name a driver by his membership, the fleet's rules by the id of the driver list.
  const companyRules = {
    driver: (memberId: string) => rules.driver(findDriverByMemberId(drivers, memberId)?.id ?? memberId),
  };
  return { drivers, vehicles, readiness, companyRules };
}

export type TourChoices = ReturnType<typeof useTourChoices>;
