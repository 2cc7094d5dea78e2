/*
 * Builds the handlers that read and write freight profiles and trailers in the backend's store.
 * Reading needs a caller in the organization, while writing goes through callerWith and the
 * fleetAdministration right. Writes then compare the version the caller last saw with the stored
 * one, and save a new message whose version is one higher. Trailers are never removed here:
 * archiving changes their status, and the list leaves them out unless asked.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { HandlerContext, ServiceImpl } from "@connectrpc/connect";
import {
  type FleetFreightService,
  FleetTrailerSchema,
  FleetVehicleFreightProfileSchema,
  FreightVehicleStatus,
} from "#sdk/gen/vehicles/v1/freight_pb";
import type { Backend } from "../backend";
import { callerIn, callerWith } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { assertCurrent, invalid, notFound } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";

/** What routes and tolls of vehicles are computed from, and the fleet's trailers. */
export function freightMethods(backend: Backend): Partial<ServiceImpl<typeof FleetFreightService>> {
  const { store, clock } = backend;

  // Hands the id back, so that the check can be wrapped around a lookup. An unknown vehicle and
  // one of another organization get the same answer.
  function checkVehicle(context: HandlerContext, organizationId: string, id: string): string {
    const caller = callerIn(context, organizationId);
    if (store.fleetVehicles.get(id)?.organizationId !== caller.organizationId) throw notFound("vehicle");
    return id;
  }
  const ownTrailer = (organizationId: string, id: string) => {
    const trailer = store.trailers.get(id);
    if (trailer?.organizationId !== organizationId) throw notFound("trailer");
    return trailer;
  };

  return {
    getFleetVehicleFreightProfile: ({ organizationId, fleetVehicleId }, context) => ({
      profile: store.freightProfiles.get(checkVehicle(context, organizationId, fleetVehicleId)),
    }),

    upsertFleetVehicleFreightProfile: ({ organizationId, expectedVersion, profile }, context) => {
      callerWith(context, "fleetAdministration", organizationId);
      if (!profile) throw invalid("the profile is missing");
      const id = checkVehicle(context, organizationId, profile.fleetVehicleId);
      const version = store.freightProfiles.get(id)?.version ?? 0n;
      // Minus one stands for "no version" on both sides. A first save without expectedVersion
      // compares -1 with -1 and passes; once version 1 is stored, leaving it out compares -1 with
      // 1 and is refused.
      assertCurrent(expectedVersion ?? -1n, version || -1n, "the freight profile");
      const saved = create(FleetVehicleFreightProfileSchema, { ...fieldsOf(profile), version: version + 1n });
      return { profile: store.freightProfiles.put(id, saved, id) };
    },

    listFleetTrailers: (request, context) => {
      const { organizationId } = callerIn(context, request.organizationId);
      const trailers = store.trailers
        .list(organizationId)
        .filter(({ status }) => request.includeArchived || status !== FreightVehicleStatus.ARCHIVED);
      const { page, nextPageToken } = tokenPage(trailers, request);
      return { trailers: page, nextPageToken };
    },

    upsertFleetTrailer: ({ organizationId: named, expectedVersion, trailer }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", named);
      if (!trailer?.label.trim()) throw invalid("the trailer needs a name");
      // An id that is sent must belong to a trailer of this organization. New trailers come
      // without one and get a random id below, so callers cannot choose ids.
      const held = trailer.id ? ownTrailer(organizationId, trailer.id) : undefined;
      // Stored trailers start at version 1, so a missing expectedVersion, read as 0, counts as
      // outdated.
      if (held) assertCurrent(expectedVersion ?? 0n, held.version, "the trailer");
      const now = timestampFromDate(clock.now());
      // The sent fields come first, so that id, organization, version and times from the server
      // win over whatever the caller put there.
      const saved = create(FleetTrailerSchema, {
        ...fieldsOf(trailer),
        id: held?.id ?? randomUUID(),
        organizationId,
        status: trailer.status || FreightVehicleStatus.ACTIVE,
        version: (held?.version ?? 0n) + 1n,
        createdAt: held?.createdAt ?? now,
        updatedAt: now,
      });
      return { trailer: store.trailers.put(saved.id, saved, organizationId) };
    },

    archiveFleetTrailer: ({ organizationId: named, id, expectedVersion }, context) => {
      const { organizationId } = callerWith(context, "fleetAdministration", named);
      const held = ownTrailer(organizationId, id);
      assertCurrent(expectedVersion, held.version, "the trailer");
      const archived = { ...fieldsOf(held), status: FreightVehicleStatus.ARCHIVED, version: held.version + 1n };
      return { trailer: store.trailers.put(id, create(FleetTrailerSchema, archived)) };
    },
  };
}
