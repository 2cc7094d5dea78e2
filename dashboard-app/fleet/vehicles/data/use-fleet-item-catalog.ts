/*
 * Reads a fleet's item catalogue and saves changes to it. A change first reads the catalogue anew,
 * applies the caller's function to it and sends the result whole. The saved answer goes straight
 * into the query cache, so the screen follows without another read.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import { QUERY_GC_TIMES, QUERY_STALE_TIMES, vehiclesTransport as transport } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { readAnew } from "#app/runtime/records";
import { type FleetItemCatalog, FleetVehicleService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { required } from "./fleet-vehicle-client";

const vehicles = createClient(FleetVehicleService, transport);
const NO_FLEET = "A fleet workspace is required.";

/** The goods that a fleet has names for, and the usual sizes that it offers. */
export function useFleetItemCatalog(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const queryKey = ["fleet-item-catalog", organizationId || "none"];
  async function read(signal?: AbortSignal) {
    // The query is disabled without a fleet, but read is also called directly after an unanswered
    // save, so it checks for itself.
    if (!organizationId) throw new Error(NO_FLEET);
    const { catalog } = await vehicles.getFleetItemCatalog({ organizationId }, { signal });
    return required(catalog, "Fleet item catalog response missing catalog.");
  }
  const query = useQuery({
    queryKey,
    queryFn: ({ signal }) => read(signal),
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });
  const save = useChange({
    send: async (catalog: FleetItemCatalog) => {
      if (!organizationId) throw new Error(NO_FLEET);
      const saved = await vehicles.updateFleetItemCatalog({ organizationId, catalog });
      return required(saved.catalog, "Fleet item catalog update missing catalog.");
    },
    // After a save without an answer, the stored catalogue is compared with the one sent, leaving
    // the revision aside. Undefined means the save could not be confirmed.
    ifUnanswered: async (catalog) => {
      const now = await read();
      return shows(now, { ...catalog, revision: undefined }) ? now : undefined;
    },
    onSuccess: (catalog) => queryClient.setQueryData(queryKey, catalog),
    // After a failure the cached catalogue may be out of date, so it is marked for reading again.
    onError: () => queryClient.invalidateQueries({ queryKey }),
  });
  // Kept apart from the mutation's own state because it also covers the fresh read that comes
  // before sending.
  const [isSaving, setSaving] = useState(false);
  /** What a colleague has saved meanwhile stays: the change is made to today's catalogue. */
  async function change(apply: (now: FleetItemCatalog) => FleetItemCatalog): Promise<void> {
    setSaving(true);
    try {
      await save.mutateAsync(apply(await readAnew(query)));
    } finally {
      // Runs after a failure too; the error still reaches whoever called change.
      setSaving(false);
    }
  }
  return { ...query, change, isSaving };
}
