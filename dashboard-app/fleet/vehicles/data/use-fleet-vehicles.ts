import { createConnectQueryKey, useInfiniteQuery, useQuery } from "@connectrpc/connect-query";
import { type QueryClient, useQueryClient } from "@tanstack/react-query";
import { useMemo } from "react";
import { vehiclesTransport as transport } from "#app/runtime";
import { type Change, useChange } from "#app/runtime/changes";
import { fleetGettingStartedQueryKey, useFurtherPages } from "#app/runtime/queries";
import {
  FleetVehicleService,
  FleetVehicleStatus,
  type GetFleetVehicleResponse,
  type ListFleetVehiclesResponse,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { type FleetVehicle, toFleetVehicle } from "../rules/fleet-vehicle";
import { changeFleetVehicleStatus, findFleetVehicles, readFleetVehicle } from "./fleet-vehicle-client";

/** Vehicles change while people look at them. */
export const VEHICLE_QUERY_TIMES = { staleTime: 30_000, gcTime: 300_000 };

export type FleetVehicleFilter = { search?: string; status?: FleetVehicleStatus; pageSize?: number };

export type FleetVehiclePage = { vehicles: FleetVehicle[]; nextPageToken: string; totalCount: number };

const NO_PAGES: FleetVehiclePage[] = [];

const readPage = ({ vehicles, nextPageToken, totalCount }: ListFleetVehiclesResponse): FleetVehiclePage => ({
  vehicles: vehicles.map(toFleetVehicle),
  nextPageToken,
  totalCount: Number(totalCount) || vehicles.length,
});

/** The vehicles of a fleet, page by page. */
export function useFleetVehicles(
  organizationId: string | null | undefined,
  { search = "", status = FleetVehicleStatus.UNSPECIFIED, pageSize = 20 }: FleetVehicleFilter = {},
  { enabled = true }: { enabled?: boolean } = {},
) {
  const request = useMemo(
    () => ({
      organizationId: organizationId ?? "",
      pageSize,
      pageToken: "",
      search: search.trim(),
      statusFilter: status,
    }),
    [organizationId, pageSize, search, status],
  );
  const query = useInfiniteQuery(FleetVehicleService.method.listFleetVehicles, request, {
    transport,
    pageParamKey: "pageToken",
    getNextPageParam: ({ nextPageToken }) => nextPageToken || undefined,
    enabled: enabled && Boolean(organizationId),
    ...VEHICLE_QUERY_TIMES,
    meta: { silent: true },
  });
  const pages = useMemo(() => query.data?.pages.map(readPage) ?? NO_PAGES, [query.data]);
  return { ...query, pages };
}

/** All vehicles of a fleet, for screens that choose among them. The pages arrive one after the other. */
export function useAllFleetVehicles(organizationId: string | null | undefined, enabled = true) {
  // biome-ignore lint/plugin: the next line reads on
  const query = useFleetVehicles(organizationId, { pageSize: 100 }, { enabled });
  useFurtherPages(query);
  const { pages } = query;
  const vehicles = useMemo(() => pages.flatMap((page) => page.vehicles), [pages]);
  return { ...query, vehicles };
}

/** Reads every vehicle that a text finds, for whoever looks behind the first page. */
export const fleetVehicleSearch = (organizationId: string, search: string) => ({
  queryKey: [
    ...createConnectQueryKey({
      schema: FleetVehicleService.method.listFleetVehicles,
      transport,
      input: { organizationId, search },
      cardinality: "finite",
    }),
    "every-page",
  ],
  queryFn: ({ signal }: { signal: AbortSignal }) => findFleetVehicles(organizationId, search, signal),
});

const readVehicle = ({ vehicle }: GetFleetVehicleResponse) => (vehicle ? toFleetVehicle(vehicle) : null);

export type FleetVehicleQueryOptions = {
  enabled?: boolean;
  /** Asks again after so long, and whenever the window is looked at again. */
  refetchIntervalMs?: number | false;
};

export function useFleetVehicle(
  { id, organizationId }: { id: string | null | undefined; organizationId: string | null | undefined },
  { enabled = true, refetchIntervalMs = false }: FleetVehicleQueryOptions = {},
) {
  return useQuery(
    FleetVehicleService.method.getFleetVehicle,
    { id: id ?? "", organizationId: organizationId ?? "" },
    {
      transport,
      enabled: enabled && Boolean(id && organizationId),
      select: readVehicle,
      refetchInterval: refetchIntervalMs,
      refetchOnWindowFocus: refetchIntervalMs === false ? false : "always",
      ...VEHICLE_QUERY_TIMES,
      meta: { silent: true },
    },
  );
}

/** Under which keys the readings about a fleet's vehicles lie that take several calls. */
export const fleetVehicleOperationsKeys = {
  all: (organizationId: string | null | undefined) =>
    ["fleet-vehicle-operations-detail", organizationId ?? null] as const,
  detail: (organizationId: string | null | undefined, vehicleId: string | null | undefined, fleetOperations: boolean) =>
    [...fleetVehicleOperationsKeys.all(organizationId), vehicleId ?? null, fleetOperations] as const,
};

/** Reads everything about a fleet's vehicles anew: after a write, or when a photo has arrived. */
export async function invalidateFleetVehicleQueries(
  queryClient: QueryClient,
  organizationId: string | null | undefined,
): Promise<void> {
  if (!organizationId) return;
  const { listFleetVehicles, getFleetVehicle, batchGetFleetVehicleDispatchEligibility } = FleetVehicleService.method;
  const of = { transport, input: { organizationId }, cardinality: undefined };
  const keys = [
    createConnectQueryKey({ schema: listFleetVehicles, ...of }),
    createConnectQueryKey({ schema: getFleetVehicle, ...of }),
    createConnectQueryKey({ schema: batchGetFleetVehicleDispatchEligibility, ...of }),
    fleetVehicleOperationsKeys.all(organizationId),
    fleetGettingStartedQueryKey(organizationId),
  ];
  await Promise.all(keys.map((queryKey) => queryClient.invalidateQueries({ queryKey })));
}

/** Changes something about a vehicle. Every list of the fleet's vehicles follows; the screen shows a failure itself. */
export function useVehicleChange<Variables extends { organizationId: string }, Answer, Found = Answer>(
  change: Change<Variables, Answer, Found>,
) {
  const queryClient = useQueryClient();
  return useChange({
    ...change,
    onSuccess: (_, { organizationId }) => invalidateFleetVehicleQueries(queryClient, organizationId),
  });
}

/** Says whether a vehicle can drive. */
export const useVehicleStatusChange = () =>
  useVehicleChange({
    send: changeFleetVehicleStatus,
    async ifUnanswered({ status, ...vehicle }) {
      const now = await readFleetVehicle(vehicle);
      return now.status === status ? now : undefined;
    },
  });
