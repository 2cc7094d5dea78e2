import { useQuery } from "@tanstack/react-query";
import { useEffectiveFleetCompanyRules } from "#app/fleet/company-rules";
import { fleetDriversQueryOptions, selectFleetDrivers } from "#app/fleet/drivers";
import { useDispatchVehicles } from "#app/fleet/vehicles";
import { readTogether } from "#app/runtime/reading";
import { findDriverByMemberId } from "../rules/tour-resources";

/** Whom and what a tour can be planned with. */
export function useTourChoices(organizationId: string) {
  const driverList = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  const { vehicles, readiness, ...vehicleList } = useDispatchVehicles(organizationId);
  const rules = useEffectiveFleetCompanyRules(organizationId);
  const { data, ...reading } = readTogether({ drivers: driverList, vehicles: vehicleList });
  if (!data) return { ...reading, data };
  const { drivers } = data;
  // Tours name a driver by his membership, the fleet's rules by the id of the driver list.
  const companyRules = {
    driver: (memberId: string) => rules.driver(findDriverByMemberId(drivers, memberId)?.id ?? memberId),
  };
  return { ...reading, data: { drivers, vehicles, readiness, companyRules } };
}

export type TourChoices = NonNullable<ReturnType<typeof useTourChoices>["data"]>;
