/*
 * Builds a function that invalidates the queries of one organisation's drivers and of its
 * getting-started state. Further keys can be passed at the call; the promise it returns waits for
 * all of them.
 */
import { type QueryKey, useQueryClient } from "@tanstack/react-query";
import { fleetDriversQueryKey } from "#app/fleet/drivers";
import { fleetGettingStartedQueryKey } from "#app/runtime/queries";

/** Reads the fleet's drivers anew, and whatever else somebody's arrival changes. */
export function useRefreshRoster(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  return (...others: QueryKey[]) =>
    Promise.all(
      [fleetDriversQueryKey(organizationId), fleetGettingStartedQueryKey(organizationId), ...others].map((queryKey) =>
        queryClient.invalidateQueries({ queryKey }),
      ),
    );
}
