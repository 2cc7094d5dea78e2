/*
 * Works out what each row of a vehicle list would become and has the platform check it in a dry
 * run. Two queries follow one another: the first finds brands and models in the catalogue, the
 * second checks the rows prepared from them. The chosen types are the only local state; changing
 * one prepares the rows anew, which changes the key of the check and so asks again. Verdicts are
 * looked up row by row, and `ready` holds the prepared rows that passed.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useMemo, useState } from "react";
import { bulkImportFleetVehicles } from "#app/fleet/vehicles";
import { vehiclesTransport } from "#app/runtime";
import { readTogether } from "#app/runtime/reading";
import { VehicleCatalogService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type BrandModels, brandModelKey, resolveBrandModels } from "../rules/brand-models";
import {
  chooseVehicleType,
  classifyVehicleIssue,
  prepareVehicleRows,
  readVehicleTypes,
  type VehicleIssue,
} from "../rules/vehicle-rows";
import type { ListedVehicle } from "./read-fleet-setup-list";

const catalog = createClient(VehicleCatalogService, vehiclesTransport);
const BRAND_PAGE_SIZE = 20;
const MODEL_PAGE_SIZE = 50;

/**
 * One shared map, as a new one on each render would make `prepared` be computed again while the
 * catalogue is loading.
 */
const NO_MODELS: BrandModels = new Map();

export type VehicleCheck = "ready" | VehicleIssue;

type VehicleReviewOptions = {
  organizationId: string;
  rows: readonly ListedVehicle[];
  vehicleTypes: readonly { id: string; name: string }[];
  defaultVehicleTypeId?: string | undefined;
  country: string;
};

/** The rows of a vehicle list as they would be added: what each is, and whether the platform takes it. */
export function useVehicleReview(options: VehicleReviewOptions) {
  const { organizationId, rows, vehicleTypes, defaultVehicleTypeId, country } = options;
  // Read on the first render only. Later changes to the props do not reset types picked by hand,
  // and types that load later are not taken into account.
  const [types, setTypes] = useState(() => readVehicleTypes(rows, vehicleTypes, defaultVehicleTypeId));
  const catalogue = useQuery({
    queryKey: ["fleet-list-models", rows],
    queryFn: ({ signal }) =>
      resolveBrandModels(rows, {
        searchBrands: async (search) =>
          (await catalog.listBrands({ search, pageSize: BRAND_PAGE_SIZE }, { signal })).brands,
        searchModels: async (brandId, search) =>
          (await catalog.listModels({ brandId, search, pageSize: MODEL_PAGE_SIZE }, { signal })).models,
      }),
    staleTime: Number.POSITIVE_INFINITY,
    structuralSharing: false,
    meta: { silent: true },
  });
  const models = catalogue.data ?? NO_MODELS;
  const prepared = useMemo(
    () => prepareVehicleRows({ organizationId, country }, rows, types, models),
    [organizationId, country, rows, types, models],
  );
  // Waits for the catalogue, since the models are part of the prepared rows, and does not ask when
  // no row could be prepared. If the catalogue fails, no check runs.
  const check = useQuery({
    queryKey: ["fleet-list-check", organizationId, prepared],
    queryFn: () => bulkImportFleetVehicles({ organizationId, rows: prepared, dryRun: true }),
    enabled: catalogue.data !== undefined && prepared.length > 0,
    meta: { silent: true },
  });

  const reading = readTogether({ catalogue, check });
  // Keyed by the row number as text, so the verdict on row 12 is found under "12".
  const results = new Map(check.data?.results.map((result) => [result.reference, result]));
  function checkOf(row: ListedVehicle): VehicleCheck | undefined {
    const result = results.get(String(row.row));
    if (!result) return undefined;
    // A refusal is classified with regard to whether the catalogue had a model for the row.
    const isModelUnknown = !models.get(brandModelKey(row) ?? "");
    return result.success ? "ready" : classifyVehicleIssue(result.errorMessage, isModelUnknown);
  }

  return {
    types,
    // The updater gets the latest types, so two quick picks do not undo each other.
    chooseType: (row: ListedVehicle, id: string) => setTypes((chosen) => chooseVehicleType(rows, chosen, row, id)),
    modelOf: (row: ListedVehicle) => models.get(brandModelKey(row) ?? ""),
    checkOf,
    isChecking: catalogue.isFetching || check.isFetching,
    hasFailed: reading.hasFailed,
    retry: reading.refetch,
    /** What can be added now. */
    ready: prepared.filter(({ reference }) => results.get(reference)?.success),
  };
}

export type VehicleReview = ReturnType<typeof useVehicleReview>;
