/*
 * Reads a fleet's settings and hands on just two price flags. The query waits until it is enabled
 * and has an organization id, and its select step reduces each answer.
 */
import { useQuery } from "@connectrpc/connect-query";
import { QUERY_STALE_TIMES, vehiclesTransport as transport } from "#app/runtime";
import { FleetVehicleService, type GetFleetSettingsResponse } from "#sdk/gen/vehicles/v1/vehicles_pb";

/**
 * Without settings both flags are undefined, which callers can tell from an explicit false.
 */
const readRules = ({ settings }: GetFleetSettingsResponse) => ({
  driverCustomerFareVisible: settings?.driverCustomerFareVisible,
  buyPriceVisible: settings?.internalOrderCreateBuyPriceVisible,
});

/** Which prices a fleet shows to its drivers, and whether it works with prices for them. */
export function useFleetPriceRules(organizationId: string, enabled: boolean) {
  return useQuery(
    FleetVehicleService.method.getFleetSettings,
    { organizationId },
    {
      transport,
      select: readRules,
      enabled: enabled && organizationId !== "",
      staleTime: QUERY_STALE_TIMES.DYNAMIC,
      meta: { silent: true },
    },
  );
}
