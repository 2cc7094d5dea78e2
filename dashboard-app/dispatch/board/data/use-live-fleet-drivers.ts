/*
 * Reads a fleet's drivers with a query while a stream of their states runs for the same
 * organization.
 */
import { useQuery } from "@tanstack/react-query";
import { fleetDriversQueryOptions, selectFleetDrivers, useFleetDriverStateStream } from "#app/fleet/drivers";

/** A fleet's drivers, as their apps report them. */
export function useLiveFleetDrivers(organizationId: string) {
  // Called for its effect alone; its result is not used.
  useFleetDriverStateStream(organizationId);
  return useQuery({
    ...fleetDriversQueryOptions(organizationId),
    select: selectFleetDrivers,
    meta: { silent: true },
  });
}
