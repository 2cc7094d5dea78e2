/*
 * Reads a fleet's settings through one cached query and offers three ways to change them. Each
 * change first reads the settings afresh, combines the edit with what it finds, sends the result
 * and puts the normalized answer into the query's cache, so that screens on this query show it
 * without loading again. For a send that gets no answer, each change also supplies a check that
 * reads once more and looks for what was sent.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { queryOptions, useQuery, useQueryClient } from "@tanstack/react-query";
import {
  hasFailedToLoad,
  persistently,
  QUERY_GC_TIMES,
  QUERY_STALE_TIMES,
  vehiclesTransport as transport,
} from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { laidOver } from "#app/runtime/records";
import { FleetVehicleService, type UpdateFleetSettingsRequestSchema } from "#sdk/gen/vehicles/v1/vehicles_pb";
import {
  type FleetSettingsEdit,
  normalizeFleetSettings,
  policyToSave,
  toSettingsRequest,
  type VehicleTypeAdditionPolicy,
} from "../rules/fleet-settings";

const vehicles = createClient(FleetVehicleService, transport);

function requireFleetOrganizationId(organizationId: string | null | undefined): string {
  if (!organizationId) throw new Error("A fleet organization is required to manage settings.");
  return organizationId;
}

const fleetSettingsQueryOptions = (organizationId: string | null | undefined) =>
  queryOptions({
    queryKey: ["fleet-settings", organizationId || "none"],
    // The organization is checked here too, although the query is disabled without one: `refetch`
    // runs this function whatever `enabled` says.
    queryFn: async ({ signal }) => {
      const request = { organizationId: requireFleetOrganizationId(organizationId) };
      const { settings } = await vehicles.getFleetSettings(request, { signal });
      if (!settings) throw new Error("Fleet settings response missing settings.");
      return normalizeFleetSettings(settings);
    },
    enabled: Boolean(organizationId),
    staleTime: QUERY_STALE_TIMES.DYNAMIC,
    gcTime: QUERY_GC_TIMES.DYNAMIC,
    meta: { silent: true },
  });

type AdditionPolicy = Omit<VehicleTypeAdditionPolicy, "configured">;
/** Who may add vehicles, as a form found it and as it was chosen there. */
export type VehicleTypeAdditionChange = { found: AdditionPolicy; chosen: AdditionPolicy };

/** The fleet's settings: the one way to read and to change them. */
export function useFleetSettings(organizationId: string | null | undefined) {
  const queryClient = useQueryClient();
  const options = fleetSettingsQueryOptions(organizationId);
  const query = useQuery(options);
  const { data: settings, isLoading, isFetching, refetch } = query;

  // The organization is set after the spread, so nothing in `changes` can redirect the save. An
  // answer without settings throws before the cache is touched, which leaves the last good
  // settings in place.
  const save = async (changes: MessageInitShape<typeof UpdateFleetSettingsRequestSchema>) => {
    const request = { ...changes, organizationId: requireFleetOrganizationId(organizationId) };
    const saved = await vehicles.updateFleetSettings(request);
    if (!saved.settings) throw new Error("Fleet settings update missing settings.");
    const next = normalizeFleetSettings(saved.settings);
    queryClient.setQueryData(options.queryKey, next);
    return next;
  };
  /** The settings as they are now: parts of them are saved as a whole, and a page may be open for hours. */
  const readAnew = () => persistently(() => queryClient.fetchQuery({ ...options, staleTime: 0 }));
  /** The settings once they show what was sent. */
  const storedWith = async (sent: object) => {
    const stored = await readAnew();
    return shows(stored, sent) ? stored : undefined;
  };
  // Refuses a change while the screen has no settings yet. The loaded copy serves just as that
  // proof; the save builds on a fresh read, because these changes send many fields back together.
  const loaded = (what: string) => {
    if (!settings) throw new Error(`Fleet settings must be loaded before updating ${what}.`);
    return readAnew();
  };

  const update = useChange({
    send: async ({ proofOfDeliveryPolicy, ...changes }: FleetSettingsEdit) => {
      // The edit may hold a few fields of the policy, but the policy is saved whole. An edit of `{
      // dropoffMinPhotoCount: 2 }` is therefore laid over the stored policy, and the other
      // requirements keep their stored values.
      const policy = { ...(await readAnew()).proofOfDeliveryPolicy, ...proofOfDeliveryPolicy };
      return save(toSettingsRequest({ ...changes, proofOfDeliveryPolicy: policyToSave(policy) }));
    },
    // A request names this switch `driverJoinRequestsEnabledChange`, whereas the comparison looks
    // for `driverJoinRequestsEnabled`, hence the new name.
    ifUnanswered: ({ driverJoinRequestsEnabledChange: driverJoinRequestsEnabled, ...changes }) =>
      storedWith({ ...changes, driverJoinRequestsEnabled }),
  });
  const updateServiceCatalog = useChange({
    send: async (vehicleTypeIds: readonly string[]) => {
      const current = await loaded("services");
      // `toSettingsRequest` passes on the operational fields alone, and
      // `allowDriverVehicleSelfManagement` isn't among them, so it is added by hand.
      return save({
        ...toSettingsRequest(current),
        allowDriverVehicleSelfManagement: current.allowDriverVehicleSelfManagement,
        enabledVehicleTypes: { vehicleTypeIds: [...vehicleTypeIds] },
      });
    },
    ifUnanswered: (enabledVehicleTypeIds) => storedWith({ enabledVehicleTypeIds }),
  });
  const updateAdditionPolicy = useChange({
    send: async ({ found, chosen }: VehicleTypeAdditionChange) => {
      const current = await loaded("vehicle categories");
      const { configured, ...stored } = current.vehicleTypeAdditionPolicy;
      // Until a policy is configured, the form's choice goes out whole. After that it is combined
      // with what the form found and what is stored now, since the stored lists may have changed
      // while the form was open. `configured` itself is left out of what is sent.
      const policy = configured ? laidOver(found, chosen, stored) : chosen;
      return save({
        ...toSettingsRequest(current),
        allowDriverVehicleSelfManagement: current.allowDriverVehicleSelfManagement,
        vehicleTypeAdditionPolicy: policy,
      });
    },
    ifUnanswered: ({ chosen }) => storedWith({ vehicleTypeAdditionPolicy: chosen }),
  });

  return {
    data: settings,
    isLoading,
    isFetching,
    hasFailed: hasFailedToLoad(query),
    refetch,
    update: update.mutateAsync,
    isUpdating: update.isPending,
    updateServiceCatalog: updateServiceCatalog.mutateAsync,
    isUpdatingServiceCatalog: updateServiceCatalog.isPending,
    updateVehicleTypeAdditionPolicy: updateAdditionPolicy.mutateAsync,
    isUpdatingVehicleTypeAdditionPolicy: updateAdditionPolicy.isPending,
  };
}
