/*
 * Reads a driver's own vehicles through Connect and changes them. `useDriverVehicles` is the
 * query; saving, deleting and choosing the default all go through `useDriverVehicleChange`, which
 * invalidates the service's cached queries on success, so that the list is fetched again instead
 * of being patched by hand. Each change also brings its own `ifUnanswered`, and the functions in
 * it read the list afresh to find out what has become of the change.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import type { VehicleFormOutput } from "#app/fleet/vehicle-form";
import { toFleetVehicle, VEHICLE_QUERY_TIMES } from "#app/fleet/vehicles";
import { vehiclesTransport as transport } from "#app/runtime";
import { type Change, untilGone, useChange } from "#app/runtime/changes";
import { DriverVehicleService, type ListDriverVehiclesResponse } from "#sdk/gen/vehicles/v1/vehicles_pb";

const driverVehicles = createClient(DriverVehicleService, transport);
/**
 * Names the service but no method, so as a key prefix it matches the cached queries of the whole
 * service, whatever their organization.
 */
const driverVehicleQueries = createConnectQueryKey({ schema: DriverVehicleService, cardinality: undefined });

/**
 * Serves as the query's `select`: the cache keeps the raw response, and components get this shape.
 * As a constant function it need not run again while the response stays the same.
 */
const read = ({ vehicles, defaultVehicleId, vehicleLimit, selfManagementEnabled }: ListDriverVehiclesResponse) => ({
  vehicles: vehicles.map(toFleetVehicle),
  defaultVehicleId,
  vehicleLimit,
  selfManagementEnabled,
});

const LOOK_EVERY_MS = 5_000;

/** The vehicles that the signed-in driver keeps, and whether he may change them. Asks again while something is awaited. */
export function useDriverVehicles(
  organizationId: string | null,
  isAwaited: (vehicles: readonly { id: string; photoUrl: string }[]) => boolean,
) {
  // Without an organization the query is disabled, and the empty string merely satisfies the
  // request's type.
  return useQuery(
    DriverVehicleService.method.listDriverVehicles,
    { organizationId: organizationId ?? "" },
    {
      transport,
      enabled: Boolean(organizationId),
      select: read,
      // `state.data` is the cached response before `select`, which is why the predicate asks for
      // no more than `id` and `photoUrl`. A false answer stops the polling; a true one yields
      // 5000, a read every five seconds.
      refetchInterval: ({ state }) => isAwaited(state.data?.vehicles ?? []) && LOOK_EVERY_MS,
      ...VEHICLE_QUERY_TIMES,
      meta: { silent: true },
    },
  );
}

function useDriverVehicleChange<Variables, Answer, Found = Answer>(change: Change<Variables, Answer, Found>) {
  const queryClient = useQueryClient();
  // Stands after the spread, so it would replace an `onSuccess` that came with `change`.
  return useChange({ ...change, onSuccess: () => queryClient.invalidateQueries({ queryKey: driverVehicleQueries }) });
}

type DriverVehicleSave = {
  organizationId: string;
  values: VehicleFormOutput;
  /** Those of the values that the driver has changed. */
  changes: Partial<VehicleFormOutput>;
};

/** Adds a vehicle to those that the page shows, or changes the one with the id. The answer is the vehicle as it is now. */
export const useSaveDriverVehicle = (shown: readonly { id: string }[] | undefined, id: string | undefined) =>
  useDriverVehicleChange({
    // With an id the vehicle is patched with the changed fields alone; without one it is created
    // from the full values.
    send: async ({ organizationId, values, changes }: DriverVehicleSave) => {
      const { vehicleTypeId, licensePlate, licensePlateCountry, equipmentIds, fieldPolicy } = values;
      const { brandId, modelId, color, year } = values;
      const common = { vehicleTypeId, licensePlate, licensePlateCountry };
      // A null year is left out of the message, both in a patch and on creation.
      const given = year === null ? {} : { year };
      // `equipmentIds` is wrapped in a message because protobuf cannot tell an empty list from an
      // unset one; wrapped, "no equipment" can be sent as a change.
      const patch = {
        ...common,
        ...given,
        equipmentIds: { ids: equipmentIds },
        ...(fieldPolicy.catalogIdentity && { brandId, modelId }),
        ...(fieldPolicy.color && { color }),
      };
      // If `changes` holds only `color`, then plate, type and equipment drop out here. The test is
      // for the key, not the value, so a field that was emptied still counts. What the field
      // policy kept out of `patch` is not sent, even if it is among the changes.
      const changed = Object.entries(patch).filter(([name]) => name in changes);
      const { vehicle } = id
        ? await driverVehicles.updateDriverVehicle({
            id,
            organizationId,
            patch: Object.fromEntries(changed) as Partial<typeof patch>,
          })
        : await driverVehicles.createDriverVehicle({
            organizationId,
            ...common,
            ...given,
            brandId,
            modelId,
            color,
            equipmentIds,
          });
      // A message field may be absent in a protobuf response, so a missing vehicle is turned into
      // a failure here.
      if (!vehicle) throw new Error("The platform returned no vehicle.");
      return toFleetVehicle(vehicle);
    },
    ifUnanswered: id
      ? "again"
      : {
          // Repeating a create could add a second vehicle, so it is not handled like an edit. The
          // list read afresh, the vehicles shown before and the match by type serve to recognise
          // the new one.
          newIn: async ({ organizationId }) =>
            read(await driverVehicles.listDriverVehicles({ organizationId })).vehicles,
          held: () => shown,
          isIt: ({ vehicleTypeId }, { values }) => vehicleTypeId === values.vehicleTypeId,
        },
  });

type DriverVehicleId = { id: string; organizationId: string };

export const useDeleteDriverVehicle = () =>
  useDriverVehicleChange({
    send: (vehicle: DriverVehicleId) => untilGone(driverVehicles.deleteDriverVehicle(vehicle)),
    async ifUnanswered({ id, organizationId }) {
      const { vehicles } = await driverVehicles.listDriverVehicles({ organizationId });
      // `every` holds for an empty list as well, so deleting the last vehicle counts as done. `||
      // undefined` makes the result either true or undefined, but never false.
      return vehicles.every((vehicle) => vehicle.id !== id) || undefined;
    },
  });

export const useSetDefaultDriverVehicle = () =>
  useDriverVehicleChange({
    send: (vehicle: DriverVehicleId) => driverVehicles.setDefaultDriverVehicle(vehicle),
    async ifUnanswered({ id, organizationId }) {
      const { defaultVehicleId } = await driverVehicles.listDriverVehicles({ organizationId });
      // True when the list already names this vehicle as the default, otherwise undefined, as with
      // deleting.
      return defaultVehicleId === id || undefined;
    },
  });
