/*
 * Reads and changes a fleet's link to its telematics providers: the integration, the vehicle
 * mappings and the syncs. Two query hooks read; four change hooks send through plain async
 * functions, which check the organization, call the service and turn its answer into a record.
 * Each change that succeeds invalidates both queries, so the screens follow by themselves. Where a
 * change names only part of a record, the function reads the stored one first and sends the whole.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useQueryClient, useQuery as useWholeQuery } from "@tanstack/react-query";
import { recordReader } from "#app/fleet/vehicles";
import { findListed, pagesByToken, vehiclesTransport as transport, wholeList } from "#app/runtime";
import { type Change, shows, useChange } from "#app/runtime/changes";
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
const MAPPINGS_PAGE = 100;

const toIntegration = recordReader(FleetTelemetryIntegrationSchema, {
  emptyIsNull: ["externalAccountId", "apiTokenLast4", "syncCursor", "lastSyncStatus", "lastSyncError"],
  absentIsNull: ["lastSyncAt", "createdAt", "updatedAt"],
});
/** The fleet's account at one provider. */
export type TelemetryIntegration = ReturnType<typeof toIntegration>;

/**
 * Nulls from these records do not go back to the service: saveMapping turns a null VIN or name
 * into the empty string, as connectionValues does for the account id.
 */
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

/**
 * Null means that the service answered without an integration. The settings page tells this from
 * undefined, which means that no answer is there yet.
 */
const readIntegration = ({ integration }: GetFleetTelemetryIntegrationResponse) =>
  integration ? toIntegration(integration) : null;
const readMappings = ({ mappings }: ListFleetVehicleTelemetryMappingsResponse) => mappings.map(toMapping);

/**
 * Without an organization the query is disabled, and the empty string just fills the input.
 */
export function useTelemetryIntegration({ organizationId, provider }: Target) {
  return useQuery(
    FleetTelemetryService.method.getFleetTelemetryIntegration,
    { organizationId: organizationId ?? "", provider },
    { transport, enabled: Boolean(organizationId), select: readIntegration, meta: { silent: true } },
  );
}

/**
 * Inactive mappings are included because storedMapping searches these pages too: it has to find a
 * mapping that is switched off before that can be switched on again.
 */
const mappingPages = (organizationId: string, provider: TelematicsSource, signal?: AbortSignal) =>
  pagesByToken((pageToken) =>
    telemetry.listFleetVehicleTelemetryMappings(
      { organizationId, provider, includeInactive: true, pageSize: MAPPINGS_PAGE, pageToken },
      { signal },
    ),
  );

/** All vehicles that the provider knows, the first of them at once. */
export const useTelemetryMappings = ({ organizationId, provider }: Target) =>
  useWholeQuery({
    queryKey: createConnectQueryKey({
      schema: FleetTelemetryService.method.listFleetVehicleTelemetryMappings,
      transport,
      input: { organizationId: organizationId ?? "", provider },
      cardinality: "finite",
    }),
    // The signal goes on to each page request, so cancelling the query also aborts the request
    // under way.
    queryFn: (query) => wholeList("mappings", mappingPages(organizationId ?? "", provider, query.signal), query),
    enabled: Boolean(organizationId),
    select: readMappings,
    meta: { silent: true },
  });

/**
 * The queries are disabled without an organization, but the changes have no such gate, so their
 * functions pass through here. Null and the empty string both throw before anything is sent.
 */
function requireFleet(organizationId: string | null): string {
  if (!organizationId) throw new Error("A fleet organization is required for telemetry.");
  return organizationId;
}

/**
 * Only undefined counts as missing; null, zero or an empty string would pass.
 */
function found<Value>(value: Value | undefined, problem: string): Value {
  if (value === undefined) throw new Error(problem);
  return value;
}

export type ConnectionValues = {
  externalAccountId: string;
  status: TelemetryIntegrationStatus.ACTIVE | TelemetryIntegrationStatus.PAUSED;
};

/**
 * Without an integration this gives an empty account and ACTIVE. Since the type allows two states
 * only, any stored status other than PAUSED also reads as ACTIVE.
 */
export const connectionValues = (integration: TelemetryIntegration | null): ConnectionValues => ({
  externalAccountId: integration?.externalAccountId ?? "",
  status:
    integration?.status === TelemetryIntegrationStatus.PAUSED
      ? TelemetryIntegrationStatus.PAUSED
      : TelemetryIntegrationStatus.ACTIVE,
});

type IntegrationSave = Target & { apiToken: string; changes: Partial<ConnectionValues> };

async function storedIntegration({ organizationId, provider }: Target) {
  const request = { organizationId: requireFleet(organizationId), provider };
  return readIntegration(await telemetry.getFleetTelemetryIntegration(request));
}

async function saveIntegration({ provider, apiToken, changes, ...target }: IntegrationSave) {
  const organizationId = requireFleet(target.organizationId);
  const stored = await storedIntegration({ organizationId, provider });
  // The later spread wins. With account "A1" and PAUSED stored, changes of { status: ACTIVE } send
  // "A1" and ACTIVE.
  const { externalAccountId, status } = { ...connectionValues(stored), ...changes };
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
  /**
   * Left out, it means true in saveMapping, so a plain save also switches the mapping on.
   */
  active?: boolean;
};

async function saveMapping({ provider, fleetVehicleId, vin, displayName, active = true, ...mapping }: MappingSave) {
  const organizationId = requireFleet(mapping.organizationId);
  // Trimmed once and used twice, so the request and the mapping inside it carry the same id.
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

type MappingSwitch = Target & { providerVehicleId: string; active: boolean };

async function storedMapping({ providerVehicleId, provider, ...target }: Target & { providerVehicleId: string }) {
  const organizationId = requireFleet(target.organizationId);
  const id = providerVehicleId.trim();
  const pages = mappingPages(organizationId, provider);
  // Both sides are trimmed, so "G12 " finds "G12".
  const mapping = await findListed("mappings", pages, (listed) => listed.providerVehicleId.trim() === id);
  // A mapping that is not found stays undefined: switchMapping turns that into an error, while the
  // checks for unanswered changes take it as no match.
  return mapping && toMapping(mapping);
}

async function switchMapping({ active, ...target }: MappingSwitch) {
  const stored = found(await storedMapping(target), "The mapping is no longer there.");
  // The stored vehicle, VIN and name go back unchanged. The switch must be passed on explicitly,
  // as saveMapping would otherwise fill in true.
  return saveMapping({ ...stored, organizationId: target.organizationId, active });
}

type Sync = Target & { dryRun?: boolean; maxPages?: number };

/**
 * Unless told otherwise, this is a real run over a single page.
 */
async function sync({ provider, dryRun = false, maxPages = 1, ...target }: Sync) {
  const organizationId = requireFleet(target.organizationId);
  const { summary } = await telemetry.syncFleetTelemetryIntegration({ organizationId, provider, dryRun, maxPages });
  return toSummary(found(summary, "Telemetry sync returned no summary."));
}

/** The fleet's connections and mappings follow each change, whatever their provider. */
function useTelemetryChange<Variables extends Target, Result>(change: Change<Variables, Result, Result>) {
  const queryClient = useQueryClient();
  return useChange({
    ...change,
    // The keys name the organization but no provider. Invalidation matches keys by their parts, so
    // such a key covers the queries of every provider of that organization. Transport and
    // cardinality have to equal those of the queries above, or nothing would match. The promise
    // settles when the refetches for both keys have.
    onSuccess: (_, { organizationId }) => {
      const { getFleetTelemetryIntegration, listFleetVehicleTelemetryMappings } = FleetTelemetryService.method;
      const of = { transport, input: { organizationId: organizationId ?? "" }, cardinality: "finite" as const };
      const keys = [
        createConnectQueryKey({ schema: getFleetTelemetryIntegration, ...of }),
        createConnectQueryKey({ schema: listFleetVehicleTelemetryMappings, ...of }),
      ];
      return Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
    },
  });
}

/** Saves a token or other changes. What is not named stays as it is stored by now. */
export const useSaveTelemetryIntegration = () =>
  useTelemetryChange({
    send: saveIntegration,
    ifUnanswered: {
      async newIn(target) {
        // There is at most one candidate for an organization and provider. Its version is the time
        // of its last update in milliseconds; without an integration the list is empty.
        const stored = await storedIntegration(target);
        return stored ? [{ ...stored, version: stored.updatedAt?.getTime() }] : [];
      },
      // The stored token is compared by its last four characters only: a sent token ending in
      // "7f3c" fits a stored "7f3c". Without a token, the other changes alone decide.
      isIt: (stored, { apiToken, changes }) =>
        (!apiToken || apiToken.trim().slice(-4) === stored.apiTokenLast4) && shows(connectionValues(stored), changes),
    },
  });

/** The vehicle's id at the provider names the mapping: saving it again changes it. */
export const useSaveTelemetryMapping = () =>
  useTelemetryChange({
    send: saveMapping,
    async ifUnanswered(sent) {
      // Looked up by the trimmed provider id. The stored mapping counts as the answer only if it
      // shows what was sent; otherwise the result is undefined.
      const stored = await storedMapping(sent);
      const { fleetVehicleId, vin, displayName } = sent;
      return shows(stored, { fleetVehicleId, vin, displayName, active: true }) ? stored : undefined;
    },
  });

/** Switches a mapping. It leads to the vehicle that it leads to by now. */
export const useSwitchTelemetryMapping = () =>
  useTelemetryChange({
    send: switchMapping,
    async ifUnanswered(sent) {
      const stored = await storedMapping(sent);
      // A mapping that has gone has no state to compare, so it gives undefined as well.
      return stored?.active === sent.active ? stored : undefined;
    },
  });

export const useSyncTelemetry = () => useTelemetryChange({ send: sync, ifUnanswered: "again" });
