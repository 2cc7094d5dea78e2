import { createConnectQueryKey } from "@connectrpc/connect-query";
import { useIsFetching, useQueryClient } from "@tanstack/react-query";
import { VehicleService } from "#sdk/gen/vehicles/v1/vehicles_pb";

const queryKey = createConnectQueryKey({ schema: VehicleService, cardinality: undefined });

/** Asks the platform anew for what the form offers: vehicle types, their extras, kinds of goods. */
export function useOrderRefresh() {
  const queryClient = useQueryClient();
  return {
    isRefreshing: useIsFetching({ queryKey }) > 0,
    refresh: () => queryClient.refetchQueries({ queryKey, type: "active" }),
  };
}
