/*
 * Loads what a fleet can assign to an order: its drivers from the auth client, its vehicles from
 * the vehicle service. Both hooks stay idle until the caller enables them and an organization is
 * known.
 */
import { useQuery as useRpcQuery } from "@connectrpc/connect-query";
import { useQuery } from "@tanstack/react-query";
import { authClient, QUERY_STALE_TIMES, vehiclesTransport } from "#app/runtime";
import { normalizeRoleList } from "#auth-config";
import { FleetVehicleService, type ListFleetVehiclesResponse } from "#sdk/gen/vehicles/v1/vehicles_pb";

export type FleetDriverChoice = { memberId: string; userId: string; name: string; email: string };

/**
 * Counts members of every role, because the driver filter runs on the answer.
 */
const MAX_MEMBERS = 100;

/** Members of a fleet who drive, by name. */
export function useFleetDriverChoices(organizationId: string, enabled: boolean) {
  return useQuery({
    queryKey: ["order-driver-choices", organizationId],
    queryFn: async ({ signal }): Promise<FleetDriverChoice[]> => {
      const query = { organizationId, limit: MAX_MEMBERS };
      const { data, error } = await authClient.organization.listMembers({ query, fetchOptions: { signal } });
      // The client returns its error as a value; throwing turns it into a failed query before data
      // is read.
      if (error) throw new Error("The drivers could not be loaded", { cause: error });
      // The role field goes through normalizeRoleList first, so a member who holds further roles
      // besides driver is kept.
      return data.members
        .filter(({ role }) => normalizeRoleList(role).includes("driver"))
        .map(({ id, userId, user }) => ({ memberId: id, userId, name: user.name, email: user.email }))
        .sort((a, b) => a.name.localeCompare(b.name));
    },
    enabled: enabled && organizationId !== "",
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    meta: { silent: true },
  });
}

/**
 * Defined outside the hook so that select keeps its identity between renders.
 */
const readVehicles = ({ vehicles }: ListFleetVehiclesResponse) => vehicles;

export function useFleetVehicleChoices(organizationId: string, enabled: boolean) {
  return useRpcQuery(
    FleetVehicleService.method.listFleetVehicles,
    { organizationId, pageSize: 100 },
    {
      transport: vehiclesTransport,
      enabled: enabled && organizationId !== "",
      select: readVehicles,
      meta: { silent: true },
    },
  );
}
