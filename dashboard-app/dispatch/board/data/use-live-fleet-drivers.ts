import { useQuery } from "@tanstack/react-query";
import {
  type FleetDriver,
  fleetDriversQueryOptions,
  selectFleetDrivers,
  useFleetDriverStateStream,
} from "#app/fleet/drivers";

const NO_DRIVERS: FleetDriver[] = [];

/** A fleet's drivers, as their apps report them. */
export function useLiveFleetDrivers(organizationId: string) {
  useFleetDriverStateStream(organizationId);
  const query = useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
  return { ...query, drivers: query.data ?? NO_DRIVERS };
}
