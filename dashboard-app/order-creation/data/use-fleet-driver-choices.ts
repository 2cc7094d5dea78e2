/*
 * Reads a fleet's drivers and hands them out by name.
 */
import { useQuery } from "@tanstack/react-query";
import { type FleetDriverList, fleetDriversQueryOptions } from "#app/fleet/drivers";

/**
 * toSorted returns a new array, so the list in the query cache keeps its own order.
 */
const byName = ({ drivers }: FleetDriverList) => drivers.toSorted((one, other) => one.name.localeCompare(other.name));

/** Everybody who drives for a fleet, by name. */
export const useFleetDriverChoices = (organizationId: string) =>
  useQuery({ ...fleetDriversQueryOptions(organizationId), select: byName, meta: { silent: true } });
