/*
 * Reads and changes freight profiles and trailers through the FleetFreightService. The two query
 * hooks wait until they have the ids they need and unwrap the responses for the components. Each
 * change sends the version that was read as `expectedVersion`. The trailer hooks share
 * useTrailerChange, which marks the service's queries as outdated after each change, while
 * saveFreightProfile is a plain function that leaves mutation and cache to its caller.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery as useRpcQuery } from "@connectrpc/connect-query";
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { pagesByToken, vehiclesTransport as transport, wholeList } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  FleetFreightService,
  type FleetTrailer,
  FreightVehicleStatus,
  type GetFleetVehicleFreightProfileResponse,
  type ListFleetTrailersResponse,
} from "#sdk/gen/vehicles/v1/freight_pb";
import { type FreightProfileForm, toFreightProfile } from "../rules/freight-profile";

const freight = createClient(FleetFreightService, transport);
/**
 * Names the service without a method or cardinality, so it matches the trailer list and the
 * profiles alike when queries are invalidated.
 */
const freightQueries = createConnectQueryKey({ schema: FleetFreightService, cardinality: undefined });

const silent = { silent: true };
/**
 * Turns a missing profile into null, which leaves undefined to mean that nothing has been read
 * yet; the drawer depends on that difference.
 */
const readProfile = ({ profile }: GetFleetVehicleFreightProfileResponse) => profile ?? null;
const readTrailers = ({ trailers }: ListFleetTrailersResponse) => trailers;

/** A vehicle's freight profile; null while it has none. The form begins with what is stored at that moment. */
export function useFreightProfile(organizationId: string | null, fleetVehicleId: string | undefined) {
  return useRpcQuery(
    FleetFreightService.method.getFleetVehicleFreightProfile,
    { organizationId: organizationId ?? "", fleetVehicleId: fleetVehicleId ?? "" },
    {
      transport,
      enabled: Boolean(organizationId && fleetVehicleId),
      select: readProfile,
      staleTime: 0,
      gcTime: 0,
      meta: silent,
    },
  );
}

type TrailersRequest = { organizationId: string; includeArchived?: boolean };

/**
 * Asks for 200 trailers at a time and follows the page tokens.
 */
const trailerPages = (request: TrailersRequest, signal?: AbortSignal) =>
  pagesByToken((pageToken) => freight.listFleetTrailers({ ...request, pageSize: 200, pageToken }, { signal }));

/** The fleet's trailers that are still in use. */
export function useFleetTrailers(organizationId: string | null) {
  const input = { organizationId: organizationId ?? "" };
  // All pages are joined into one response and cached under the key of a single, finite call.
  // `select` then takes the trailers out of it.
  return useQuery({
    queryKey: createConnectQueryKey({
      schema: FleetFreightService.method.listFleetTrailers,
      transport,
      input,
      cardinality: "finite",
    }),
    queryFn: (query) => wholeList("trailers", trailerPages(input, query.signal), query),
    enabled: Boolean(organizationId),
    select: readTrailers,
    meta: silent,
  });
}

type ProfileSave = {
  organizationId: string;
  fleetVehicleId: string;
  form: FreightProfileForm;
  stored: ReturnType<typeof readProfile>;
};

export async function saveFreightProfile({ organizationId, fleetVehicleId, form, stored }: ProfileSave) {
  const { profile } = await freight.upsertFleetVehicleFreightProfile({
    organizationId,
    expectedVersion: stored?.version,
    profile: toFreightProfile(fleetVehicleId, form, stored),
  });
  return profile ?? null;
}

/**
 * Partial, because a new trailer has neither id nor version.
 */
type TrailerChange = { organizationId: string; trailer: Partial<FleetTrailer> };

/** Trailers are saved under the version that was read, so that nobody's change is lost. */
function useTrailerChange(
  send: (change: TrailerChange) => Promise<{ trailer?: FleetTrailer | undefined }>,
  isIt: (trailer: FleetTrailer, change: TrailerChange) => boolean,
) {
  const queryClient = useQueryClient();
  // `newIn` reads the list with archived trailers included, as an archived one would otherwise be
  // missing from it, and `isIt` recognises the change in that list.
  return useChange({
    send,
    ifUnanswered: {
      newIn: async ({ organizationId }: TrailerChange) =>
        (await wholeList("trailers", trailerPages({ organizationId, includeArchived: true }))).trailers,
      isIt,
    },
    // Also after a refusal: the next press counts under the version that is there now.
    onSettled: () => queryClient.invalidateQueries({ queryKey: freightQueries }),
  });
}

/**
 * The message's own fields `$typeName` and `$unknown` are taken off, so a plain object is sent. A
 * new trailer has no id to look for, which is why label and plate identify it.
 */
export const useSaveTrailer = () =>
  useTrailerChange(
    ({ organizationId, trailer: { $typeName: _, $unknown: __, ...trailer } }) =>
      freight.upsertFleetTrailer({ organizationId, expectedVersion: trailer.version, trailer }),
    ({ label, licensePlate }, { trailer }) => label === trailer.label && licensePlate === trailer.licensePlate,
  );

/**
 * The id alone isn't enough to recognise this change: the trailer must also have the archived
 * status.
 */
export const useArchiveTrailer = () =>
  useTrailerChange(
    ({ organizationId, trailer: { id, version } }) =>
      freight.archiveFleetTrailer({ id, organizationId, expectedVersion: version }),
    ({ id, status }, { trailer }) => id === trailer.id && status === FreightVehicleStatus.ARCHIVED,
  );
