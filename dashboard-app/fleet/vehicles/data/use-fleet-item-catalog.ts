import { createClient } from "@connectrpc/connect";
import { useMutation, useQuery, useQueryClient } from "@tanstack/react-query";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, vehiclesTransport as transport } from "#app/runtime";
import { type FleetItemCatalog, FleetVehicleService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { required } from "./fleet-vehicle-client";

const vehicles = createClient(FleetVehicleService, transport);
const NO_FLEET = "A fleet workspace is required.";

/** The goods that a fleet has names for, and the usual sizes that it offers. */
export function useFleetItemCatalog(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const queryKey = ["fleet-item-catalog", organizationId || "none"];
  const query = useQuery({
    queryKey,
    queryFn: async ({ signal }) => {
      if (!organizationId) throw new Error(NO_FLEET);
      const { catalog } = await vehicles.getFleetItemCatalog({ organizationId }, { signal });
      return required(catalog, "Fleet item catalog response missing catalog.");
    },
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const save = useMutation({
    mutationFn: async (catalog: FleetItemCatalog) => {
      if (!organizationId) throw new Error(NO_FLEET);
      const saved = await vehicles.updateFleetItemCatalog({ organizationId, catalog });
      return required(saved.catalog, "Fleet item catalog update missing catalog.");
    },
    onSuccess: (catalog) => queryClient.setQueryData(queryKey, catalog),
    onError: () => queryClient.invalidateQueries({ queryKey }),
    meta: { silent: true },
  });
  return { ...query, save: save.mutateAsync, isSaving: save.isPending };
}
