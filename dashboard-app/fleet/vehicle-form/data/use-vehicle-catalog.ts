/*
 * Queries the vehicle catalogue for makes and models and turns the generated messages into the
 * choices that the form works with. Both hooks share one set of options and trim the search, so
 * outer spaces do not start a new request.
 */
import { useQuery } from "@connectrpc/connect-query";
import { keepPreviousData } from "@tanstack/react-query";
import { QUERY_STALE_TIMES, vehiclesTransport as transport } from "#app/runtime";
import {
  type ListBrandsResponse,
  type ListModelsResponse,
  VehicleCatalogService,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { VehicleBrandChoice, VehicleModelChoice } from "../rules/vehicle-form";

/**
 * Only the first 50 matches are requested and no further page follows; a longer list is narrowed
 * by searching.
 */
const PAGE_SIZE = 50;
const options = {
  transport,
  staleTime: QUERY_STALE_TIMES.STATIC,
  // The list stays while the next one is on its way.
  placeholderData: keepPreviousData,
  meta: { silent: true },
};

const readBrands = ({ brands }: ListBrandsResponse): VehicleBrandChoice[] =>
  brands.map(({ id, name, logoUrl }) => ({ id, name, logoUrl: logoUrl || null }));

/**
 * Unset years arrive as 0 and become null.
 */
const readModels = ({ models }: ListModelsResponse): VehicleModelChoice[] =>
  models.map(({ id, brandId, name, yearFrom, yearTo }) => ({
    id,
    brandId,
    name,
    yearFrom: yearFrom || null,
    yearTo: yearTo || null,
  }));

export function useVehicleBrands(search: string, enabled: boolean) {
  return useQuery(
    VehicleCatalogService.method.listBrands,
    { search: search.trim(), pageSize: PAGE_SIZE },
    { ...options, enabled, select: readBrands },
  );
}

/**
 * Without a make the query stays off. Right after a switch, `data` may still hold the previous
 * make's rows, so callers filter by `brandId`.
 */
export function useVehicleModels(brandId: string, search: string, enabled: boolean) {
  return useQuery(
    VehicleCatalogService.method.listModels,
    { brandId, search: search.trim(), pageSize: PAGE_SIZE },
    { ...options, enabled: enabled && brandId !== "", select: readModels },
  );
}
