/*
 * Keeps an organization's connections to telematics providers and the mappings from provider
 * vehicles to fleet vehicles. Both hang on one key made of organization and provider: it is the id
 * of the connection and the owner under which mappings are listed. Changes and syncs need the
 * fleetAdministration right, reading only a caller in the organization. A sync contacts no
 * provider; it works out its summary from the mappings and the size of the fleet.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  FleetTelemetryIntegrationSchema,
  type FleetTelemetryService,
  FleetVehicleTelemetryMappingSchema,
  type TelematicsSource,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { Backend } from "../backend";
import { callerIn, callerWith } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { invalid, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";

/** Accounts at telematics providers. Each provider knows the fleet's first vehicles. */
export function telemetryMethods(backend: Backend): Partial<ServiceImpl<typeof FleetTelemetryService>> {
  const { store, clock } = backend;
  const now = () => timestampFromDate(clock.now());
  // One organization has at most one connection per provider, since a second upsert lands on the
  // same key.
  const key = (organizationId: string, provider: TelematicsSource) => `${organizationId}/${provider}`;

  return {
    getFleetTelemetryIntegration: ({ organizationId, provider }, context) => ({
      integration: store.telemetryIntegrations.get(key(callerIn(context, organizationId).organizationId, provider)),
    }),

    upsertFleetTelemetryIntegration: ({ organizationId: named, provider, integration: sent }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", named);
      const id = key(organizationId, provider);
      const held = store.telemetryIntegrations.get(id);
      // Without a token only an existing connection can be changed, because there is none to keep
      // for a new one.
      if (!sent?.apiToken && !held) throw invalid("the first connection needs a token");
      // Held fields are spread first, so that those not named below, such as the result of the
      // last sync, survive an update. Of the token only the last four characters go into the
      // record.
      const integration = create(FleetTelemetryIntegrationSchema, {
        ...(held && fieldsOf(held)),
        id,
        organizationId,
        provider,
        status: sent?.status,
        externalAccountId: sent?.externalAccountId,
        // An empty token leaves the stored one as it is.
        apiTokenLast4: sent?.apiToken.slice(-4) || held?.apiTokenLast4,
        createdAt: held?.createdAt ?? now(),
        updatedAt: now(),
      });
      return { integration: store.telemetryIntegrations.put(id, integration, organizationId) };
    },

    listFleetVehicleTelemetryMappings: (request, context) => {
      const { organizationId } = callerIn(context, request.organizationId);
      const mappings = store.telemetryMappings
        .list(key(organizationId, request.provider))
        .filter(({ active }) => active || request.includeInactive);
      const { page, nextPageToken } = tokenPage(mappings, request);
      return { mappings: page, nextPageToken };
    },

    upsertFleetVehicleTelemetryMapping: ({ organizationId: named, provider, providerVehicleId, mapping }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", named);
      const owner = key(organizationId, provider);
      if (!mapping || !providerVehicleId) throw invalid("the mapping is incomplete");
      // The mapped vehicle must be in the caller's own fleet; otherwise a mapping could point into
      // another organization.
      if (store.fleetVehicles.get(mapping.fleetVehicleId)?.organizationId !== organizationId) throw notFound("vehicle");
      // Looks for an entry with the same provider vehicle, so that a repeated upsert replaces it
      // under its old id and createdAt instead of adding a second one.
      const held = store.telemetryMappings.list(owner).find((entry) => entry.providerVehicleId === providerVehicleId);
      const saved = create(FleetVehicleTelemetryMappingSchema, {
        ...fieldsOf(mapping),
        id: held?.id ?? randomUUID(),
        organizationId,
        integrationId: owner,
        provider,
        createdAt: held?.createdAt ?? now(),
        updatedAt: now(),
      });
      return { mapping: store.telemetryMappings.put(saved.id, saved, owner) };
    },

    syncFleetTelemetryIntegration: ({ organizationId: named, provider, dryRun }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", named);
      const id = key(organizationId, provider);
      const integration = store.telemetryIntegrations.get(id);
      if (!integration) throw notFound("connection");
      // Inactive mappings count neither as seen nor as snapshots.
      const mapped = store.telemetryMappings.list(id).filter(({ active }) => active).length;
      // At most five vehicles are seen, unless more are mapped. With 8 vehicles and 2 mappings it
      // is max(2, 5) = 5, which leaves 3 unmapped; with 7 mappings it is 7 and leaves 0. The outer
      // maximum keeps the unmapped count from going below zero.
      const vehiclesSeen = Math.max(mapped, Math.min(5, store.fleetVehicles.list(organizationId).length));
      // A dry run leaves the time and status of the last sync alone, and reports 0 snapshots
      // below.
      if (!dryRun) Object.assign(integration, { lastSyncAt: now(), lastSyncStatus: "ok" });
      return {
        summary: {
          organizationId,
          provider,
          dryRun,
          pagesFetched: 1,
          vehiclesSeen,
          snapshotsCreated: dryRun ? 0 : mapped,
          unmappedVehicleCount: vehiclesSeen - mapped,
          status: "ok",
          syncedAt: now(),
        },
      };
    },
  };
}
