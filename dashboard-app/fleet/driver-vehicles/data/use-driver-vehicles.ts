import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import type { VehicleFormOutput } from "#app/fleet/vehicle-form";
import { toFleetVehicle, VEHICLE_QUERY_TIMES } from "#app/fleet/vehicles";
import { vehiclesTransport as transport } from "#app/runtime";
import { DriverVehicleService, type ListDriverVehiclesResponse } from "#sdk/gen/vehicles/v1/vehicles_pb";

const driverVehicles = createClient(DriverVehicleService, transport);
const driverVehicleQueries = createConnectQueryKey({ schema: DriverVehicleService, cardinality: undefined });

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
  return useQuery(
    DriverVehicleService.method.listDriverVehicles,
    { organizationId: organizationId ?? "" },
    {
      transport,
      enabled: Boolean(organizationId),
      select: read,
      refetchInterval: ({ state }) => isAwaited(state.data?.vehicles ?? []) && LOOK_EVERY_MS,
      ...VEHICLE_QUERY_TIMES,
      meta: { silent: true },
    },
  );
}

function useDriverVehicleWrite<Variables, Result>(write: (variables: Variables) => Promise<Result>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: write,
    onSuccess: () => queryClient.invalidateQueries({ queryKey: driverVehicleQueries }),
    meta: { silent: true },
  });
}

type DriverVehicleSave = { organizationId: string; id: string | undefined; values: VehicleFormOutput };

/** Adds a vehicle, or changes the one with the id. The answer is the vehicle as it is now. */
export const useSaveDriverVehicle = () =>
  useDriverVehicleWrite(async ({ organizationId, id, values }: DriverVehicleSave) => {
    const { vehicleTypeId, licensePlate, licensePlateCountry, equipmentIds, fieldPolicy } = values;
    const { brandId, modelId, color, year } = values;
    const common = { vehicleTypeId, licensePlate, licensePlateCountry };
    const given = year === null ? {} : { year };
    const { vehicle } = id
      ? await driverVehicles.updateDriverVehicle({
          id,
          organizationId,
          patch: {
            ...common,
            ...given,
            equipmentIds: { ids: equipmentIds },
            ...(fieldPolicy.catalogIdentity && { brandId, modelId }),
            ...(fieldPolicy.color && { color }),
          },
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
    if (!vehicle) throw new Error("The platform returned no vehicle.");
    return toFleetVehicle(vehicle);
  });

type DriverVehicleId = { id: string; organizationId: string };

export const useDeleteDriverVehicle = () =>
  useDriverVehicleWrite((vehicle: DriverVehicleId) => driverVehicles.deleteDriverVehicle(vehicle));

export const useSetDefaultDriverVehicle = () =>
  useDriverVehicleWrite((vehicle: DriverVehicleId) => driverVehicles.setDefaultDriverVehicle(vehicle));
