import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { vehiclesTransport as transport } from "#app/runtime";
import {
  FleetFreightService,
  type FleetTrailer,
  type GetFleetVehicleFreightProfileResponse,
  type ListFleetTrailersResponse,
} from "#sdk/gen/vehicles/v1/freight_pb";
import { type FreightProfileForm, toFreightProfile } from "../rules/freight-profile";

const freight = createClient(FleetFreightService, transport);
const freightQueries = createConnectQueryKey({ schema: FleetFreightService, cardinality: undefined });

const silent = { silent: true };
const readProfile = ({ profile }: GetFleetVehicleFreightProfileResponse) => profile ?? null;
const readTrailers = ({ trailers }: ListFleetTrailersResponse) => trailers;

/** A vehicle's freight profile; null while it has none. The form begins with what is stored at that moment. */
export function useFreightProfile(organizationId: string | null, fleetVehicleId: string | undefined) {
  return useQuery(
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

/** The fleet's trailers that are still in use. */
export function useFleetTrailers(organizationId: string | null) {
  return useQuery(
    FleetFreightService.method.listFleetTrailers,
    { organizationId: organizationId ?? "", pageSize: 200 },
    { transport, enabled: Boolean(organizationId), select: readTrailers, meta: silent },
  );
}

/** Writes go with the version that was read, so that nobody's change is lost. */
function useFreightWrite<Variables, Result>(write: (variables: Variables) => Promise<Result>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: write,
    onSuccess: () => queryClient.invalidateQueries({ queryKey: freightQueries }),
    meta: silent,
  });
}

type ProfileSave = {
  organizationId: string;
  fleetVehicleId: string;
  form: FreightProfileForm;
  stored: ReturnType<typeof readProfile>;
};

export const useSaveFreightProfile = () =>
  useFreightWrite(({ organizationId, fleetVehicleId, form, stored }: ProfileSave) =>
    freight.upsertFleetVehicleFreightProfile({
      organizationId,
      expectedVersion: stored?.version,
      profile: toFreightProfile(fleetVehicleId, form, stored),
    }),
  );

type TrailerSave = { organizationId: string; trailer: Partial<FleetTrailer> };

export const useSaveTrailer = () =>
  useFreightWrite(({ organizationId, trailer: { $typeName: _, $unknown: __, ...trailer } }: TrailerSave) =>
    freight.upsertFleetTrailer({ organizationId, expectedVersion: trailer.version, trailer }),
  );

export const useArchiveTrailer = () =>
  useFreightWrite(({ id, organizationId, version }: FleetTrailer) =>
    freight.archiveFleetTrailer({ id, organizationId, expectedVersion: version }),
  );
