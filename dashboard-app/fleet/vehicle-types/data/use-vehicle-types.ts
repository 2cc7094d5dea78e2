import { useQuery } from "@connectrpc/connect-query";
import { useMemo } from "react";
import { createServiceTransport, QUERY_GC_TIMES, QUERY_STALE_TIMES } from "#app/runtime";
import {
  type FleetSettings,
  type ListVehicleTypesResponse,
  VehicleService,
  type VehicleType,
  VehicleTypeAudience,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { useLocale } from "#ui/environment";
import { toVehicleTypeCards } from "../rules/vehicle-type-card";

const NO_TYPES: VehicleType[] = [];

const readTypes = ({ vehicles }: ListVehicleTypesResponse): VehicleType[] =>
  vehicles.filter(({ id, name, active }) => id && name && active);

type VehicleTypeOptions = { audience?: VehicleTypeAudience; withAuth?: boolean; enabled?: boolean };

/** The platform's vehicle types, as customers book them or as fleets own them. */
export function useVehicleTypes({
  audience = VehicleTypeAudience.PLATFORM,
  withAuth = true,
  enabled = true,
}: VehicleTypeOptions = {}) {
  return useQuery(
    VehicleService.method.listVehicleTypes,
    { includeInactive: false, audience },
    {
      transport: createServiceTransport("vehicles", { withAuth }),
      enabled,
      staleTime: QUERY_STALE_TIMES.STATIC,
      gcTime: QUERY_GC_TIMES.STATIC,
      select: readTypes,
      meta: { silent: true },
    },
  );
}

/** The vehicle types that a fleet works with: all, until it has made its choice. */
export function useFleetVehicleTypes(
  settings: Partial<Pick<FleetSettings, "serviceCatalogConfigured" | "enabledVehicleTypeIds">> | null | undefined,
) {
  const locale = useLocale();
  // biome-ignore lint/plugin: whoever gets them also gets how far reading has come
  const { data = NO_TYPES, isLoading, error } = useVehicleTypes({ audience: VehicleTypeAudience.FLEET_INTERNAL });
  const isChosen = settings?.serviceCatalogConfigured === true;
  const enabledIds = settings?.enabledVehicleTypeIds;
  const vehicleTypes = useMemo(
    () => (isChosen ? data.filter(({ id }) => enabledIds?.includes(id)) : data),
    [data, isChosen, enabledIds],
  );
  const cards = useMemo(() => toVehicleTypeCards(vehicleTypes, locale), [vehicleTypes, locale]);
  return { vehicleTypes, cards, isLoading, error };
}
