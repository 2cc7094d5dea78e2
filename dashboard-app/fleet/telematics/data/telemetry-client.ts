import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { recordReader } from "#app/fleet/vehicles";
import { vehiclesTransport as transport } from "#app/runtime";
import {
  FleetTelemetryIntegrationSchema,
  FleetTelemetryService,
  FleetTelemetrySyncSummarySchema,
  FleetVehicleTelemetryMappingSchema,
  type GetFleetTelemetryIntegrationResponse,
  type ListFleetVehicleTelemetryMappingsResponse,
  type TelematicsSource,
  TelemetryIntegrationStatus,
} from "#sdk/gen/vehicles/v1/vehicles_pb";

const telemetry = createClient(FleetTelemetryService, transport);
const MAPPINGS_PAGE = 50;

const toIntegration = recordReader(FleetTelemetryIntegrationSchema, {
  emptyIsNull: ["externalAccountId", "apiTokenLast4", "syncCursor", "lastSyncStatus", "lastSyncError"],
  absentIsNull: ["lastSyncAt", "createdAt", "updatedAt"],
});
/** The fleet's account at one provider. */
export type TelemetryIntegration = ReturnType<typeof toIntegration>;

const toMapping = recordReader(FleetVehicleTelemetryMappingSchema, {
  emptyIsNull: ["vin", "displayName"],
  absentIsNull: ["lastMatchedAt", "createdAt", "updatedAt"],
});
/** Ties a vehicle of the provider to one of the fleet. */
export type TelemetryMapping = ReturnType<typeof toMapping>;

const toSummary = recordReader(FleetTelemetrySyncSummarySchema, {
  emptyIsNull: ["nextCursor", "status"],
  absentIsNull: ["syncedAt"],
});

type Target = { organizationId: string | null; provider: TelematicsSource };

const readIntegration = ({ integration }: GetFleetTelemetryIntegrationResponse) =>
  integration ? toIntegration(integration) : null;
const readMappings = ({ mappings }: ListFleetVehicleTelemetryMappingsResponse) => mappings.map(toMapping);

export function useTelemetryIntegration({ organizationId, provider }: Target) {
  return useQuery(
    FleetTelemetryService.method.getFleetTelemetryIntegration,
    { organizationId: organizationId ?? "", provider },
    { transport, enabled: Boolean(organizationId), select: readIntegration, meta: { silent: true } },
  );
}

export function useTelemetryMappings({ organizationId, provider }: Target) {
  return useQuery(
    FleetTelemetryService.method.listFleetVehicleTelemetryMappings,
    { organizationId: organizationId ?? "", provider, includeInactive: true, pageSize: MAPPINGS_PAGE },
    { transport, enabled: Boolean(organizationId), select: readMappings, meta: { silent: true } },
  );
}

function requireFleet(organizationId: string | null): string {
  if (!organizationId) throw new Error("A fleet organization is required for telemetry.");
  return organizationId;
}

function found<Value>(value: Value | undefined, problem: string): Value {
  if (value === undefined) throw new Error(problem);
  return value;
}

type IntegrationSave = Target & {
  apiToken?: string;
  externalAccountId?: string;
  status?: TelemetryIntegrationStatus;
};

export async function saveTelemetryIntegration({
  provider,
  apiToken = "",
  externalAccountId = "",
  status = TelemetryIntegrationStatus.ACTIVE,
  ...target
}: IntegrationSave) {
  const organizationId = requireFleet(target.organizationId);
  const { integration } = await telemetry.upsertFleetTelemetryIntegration({
    organizationId,
    provider,
    integration: {
      organizationId,
      provider,
      apiToken: apiToken.trim(),
      externalAccountId: externalAccountId.trim(),
      status,
    },
  });
  return toIntegration(found(integration, "Telemetry integration upsert returned no record."));
}

type MappingSave = Target & {
  fleetVehicleId: string;
  providerVehicleId: string;
  vin?: string | null;
  displayName?: string | null;
  active?: boolean;
};

/** The vehicle's id at the provider names the mapping: saving it again changes it. */
export async function saveTelemetryMapping({
  provider,
  fleetVehicleId,
  vin,
  displayName,
  active = true,
  ...mapping
}: MappingSave) {
  const organizationId = requireFleet(mapping.organizationId);
  const providerVehicleId = mapping.providerVehicleId.trim();
  const answer = await telemetry.upsertFleetVehicleTelemetryMapping({
    organizationId,
    provider,
    providerVehicleId,
    mapping: {
      organizationId,
      provider,
      fleetVehicleId,
      providerVehicleId,
      vin: vin?.trim() ?? "",
      displayName: displayName?.trim() ?? "",
      active,
    },
  });
  return toMapping(found(answer.mapping, "Telemetry mapping upsert returned no record."));
}

type Sync = Target & { dryRun?: boolean; maxPages?: number };

export async function syncTelemetry({ provider, dryRun = false, maxPages = 1, ...target }: Sync) {
  const organizationId = requireFleet(target.organizationId);
  const { summary } = await telemetry.syncFleetTelemetryIntegration({ organizationId, provider, dryRun, maxPages });
  return toSummary(found(summary, "Telemetry sync returned no summary."));
}

/** Writes something and reads the fleet's connections and mappings anew, whatever their provider. */
export function useTelemetryWrite<Variables extends Target, Result>(write: (variables: Variables) => Promise<Result>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: write,
    onSuccess: (_, { organizationId }) => {
      const { getFleetTelemetryIntegration, listFleetVehicleTelemetryMappings } = FleetTelemetryService.method;
      const of = { transport, input: { organizationId: organizationId ?? "" }, cardinality: "finite" as const };
      const keys = [
        createConnectQueryKey({ schema: getFleetTelemetryIntegration, ...of }),
        createConnectQueryKey({ schema: listFleetVehicleTelemetryMappings, ...of }),
      ];
      return Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    },
    meta: { silent: true },
  });
}
