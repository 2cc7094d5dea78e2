/*
 * Reads the settings of a fleet that govern the stops of its own orders, and reduces the answer to
 * the slot length and two switches.
 */
import { useQuery } from "@connectrpc/connect-query";
import { normalizeTimeWindowStep, QUERY_STALE_TIMES, vehiclesTransport } from "#app/runtime";
import { FleetVehicleService, type GetFleetSettingsResponse } from "#sdk/gen/vehicles/v1/vehicles_pb";

/**
 * An answer without settings leaves both switches off and hands 0 to the normalizing of the step,
 * so readers of the data need no fallback of their own.
 */
const readSettings = ({ settings }: GetFleetSettingsResponse) => ({
  slotMinutes: normalizeTimeWindowStep(settings?.timeSlotMinutes ?? 0),
  timeWindows: settings?.internalOrderTimeWindowsEnabled ?? false,
  activities: settings?.internalOrderStopActivitiesEnabled ?? false,
});

/** How a fleet works with the stops of its own orders. */
export function useStopSettings(organizationId: string, enabled = true) {
  return useQuery(
    FleetVehicleService.method.getFleetSettings,
    { organizationId },
    {
      transport: vehiclesTransport,
      select: readSettings,
      enabled: enabled && organizationId !== "",
      staleTime: QUERY_STALE_TIMES.DYNAMIC,
      meta: { silent: true },
    },
  );
}
