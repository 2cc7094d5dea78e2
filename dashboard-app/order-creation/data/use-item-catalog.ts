import { useQuery } from "@connectrpc/connect-query";
import { createServiceTransport, QUERY_STALE_TIMES } from "#app/runtime";
import { type GetItemCatalogResponse, VehicleService } from "#sdk/gen/vehicles/v1/vehicles_pb";
import { toItemCatalog } from "../rules/item-catalog";

const readCatalog = ({ catalog }: GetItemCatalogResponse) => (catalog ? toItemCatalog(catalog) : undefined);

/** The kinds of goods that the platform offers for choice. Guests may see them too. */
export function useItemCatalog({ enabled = true } = {}) {
  return useQuery(
    VehicleService.method.getItemCatalog,
    {},
    {
      transport: createServiceTransport("vehicles"),
      enabled,
      staleTime: QUERY_STALE_TIMES.DYNAMIC,
      select: readCatalog,
      meta: { silent: true },
    },
  );
}
