/*
 * Answers whether vehicles can be sent out, at three depths. For a list, eligibility is asked in
 * batches and merged into one map by vehicle id; for a single vehicle, several calls are gathered
 * into one record; for a route, the platform judges whether the energy suffices. The dispatch hook
 * joins the first of these with the fleet's full vehicle list. All the queries share the same
 * cache times and stay disabled until the ids they need are there.
 */
import { createQueryOptions, useQuery as useRpcQuery } from "@connectrpc/connect-query";
import { type UseQueryResult, useQueries, useQuery } from "@tanstack/react-query";
import { useCallback, useMemo } from "react";
import { vehiclesTransport as transport, useOnboardingStatus } from "#app/runtime";
import { fleetModuleEnabled } from "#app/session";
import {
  type BatchGetFleetVehicleDispatchEligibilityResponse,
  type EvaluateFleetVehicleRouteReadinessResponse,
  FleetVehicleService,
} from "#sdk/gen/vehicles/v1/vehicles_pb";
import { toEligibility, toRouteReadiness } from "../rules/vehicle-care";
import { deriveFleetVehicleReadiness, type FleetVehicleReadiness, readinessBatches } from "../rules/vehicle-readiness";
import { fleetVehicleOperationsKeys, useAllFleetVehicles, VEHICLE_QUERY_TIMES } from "./use-fleet-vehicles";
import {
  getDispatchEligibility,
  getVehicleCompliance,
  listDamageCases,
  listInspections,
  listVehicleDocuments,
} from "./vehicle-care-client";

/**
 * The two flags describe the batch that a vehicle was asked in, not the vehicle alone.
 */
export type ListedVehicleReadiness = FleetVehicleReadiness & { isLoading: boolean; isError: boolean };

/** How ready the vehicles of a list are, by vehicle id. */
export function useFleetVehicleReadinessMap(
  organizationId: string | null | undefined,
  vehicleIds: readonly string[],
): ReadonlyMap<string, ListedVehicleReadiness> {
  // Callers may pass a new array on each render, as useDispatchVehicles does. Compared as text,
  // equal ids give an equal string, so batches keeps its identity and so does combine, which
  // depends on it.
  const identity = JSON.stringify(readinessBatches(vehicleIds));
  const batches: string[][] = useMemo(() => JSON.parse(identity), [identity]);
  // Answers come in the order of the queries, which are made from batches, so the index ties an
  // answer to its ids. With batches [a, b] and [c], a failure of the second marks c alone.
  const combine = useCallback(
    (answers: UseQueryResult<BatchGetFleetVehicleDispatchEligibilityResponse>[]) =>
      new Map(
        batches.flatMap((ids, index) => {
          const { data, isLoading = false, error } = answers[index] ?? {};
          // Empty until data arrives. An id that the answer leaves out is later looked up as null.
          const known = new Map(data?.eligibilities.map((entry) => [entry.fleetVehicleId, toEligibility(entry)]));
          // What was read before may have changed since.
          const isError = Boolean(error);
          // Goes through the ids asked for, not those answered, so a loading, failed or unanswered
          // vehicle still has an entry in the map.
          return ids.map((id) => {
            const readiness = deriveFleetVehicleReadiness({ eligibility: known.get(id) ?? null, failed: isError });
            return [id, { ...readiness, isLoading, isError }] as const;
          });
        }),
      ),
    [batches],
  );
  return useQueries({
    queries: batches.map((ids) => ({
      ...createQueryOptions(
        FleetVehicleService.method.batchGetFleetVehicleDispatchEligibility,
        { organizationId: organizationId ?? "", ids },
        { transport },
      ),
      enabled: Boolean(organizationId),
      ...VEHICLE_QUERY_TIMES,
      meta: { silent: true },
    })),
    combine,
  });
}

/** A fleet's vehicles and how ready they are, for screens that send one of them out. */
export function useDispatchVehicles(organizationId: string | null | undefined) {
  const query = useAllFleetVehicles(organizationId);
  // The vehicles arrive page by page, so the ids grow and further batches are asked for as they
  // come in.
  const readiness = useFleetVehicleReadinessMap(
    organizationId,
    query.vehicles.map(({ id }) => id),
  );
  return { ...query, readiness };
}

type OperationsOptions = { fleetOperations: boolean; enabled?: boolean };

/** What has to be known about one vehicle: whether it may drive, its damages, papers and inspections. */
export function useFleetVehicleOperationsDetail(
  organizationId: string | null | undefined,
  vehicleId: string | null | undefined,
  { fleetOperations, enabled = true }: OperationsOptions,
) {
  // The key includes fleetOperations, since the same vehicle gives a different record with and
  // without it.
  return useQuery({
    queryKey: fleetVehicleOperationsKeys.detail(organizationId, vehicleId, fleetOperations),
    queryFn: async ({ signal }) => {
      if (!organizationId || !vehicleId) throw new Error("Missing vehicle context");
      const vehicle = { organizationId, fleetVehicleId: vehicleId };
      // The calls run side by side, and one failure fails the whole record. Without
      // fleetOperations two of them are skipped: compliance is then null and damageCases empty,
      // which here means not asked rather than nothing found.
      const [eligibility, compliance, damages, documents, inspections] = await Promise.all([
        getDispatchEligibility(vehicle, { signal }),
        fleetOperations ? getVehicleCompliance(vehicle, { signal }) : null,
        fleetOperations ? listDamageCases(vehicle, { signal }) : null,
        listVehicleDocuments(vehicle, { signal }),
        listInspections(vehicle, { signal }),
      ]);
      return {
        eligibility,
        compliance,
        damageCases: damages?.damageCases ?? [],
        documents: documents.documents,
        inspections: inspections.inspections,
      };
    },
    enabled: enabled && Boolean(organizationId && vehicleId),
    ...VEHICLE_QUERY_TIMES,
    meta: { silent: true },
  });
}

/**
 * Derived from the hook, so it follows when a field is added to the record.
 */
export type FleetVehicleOperationsDetail = NonNullable<ReturnType<typeof useFleetVehicleOperationsDetail>["data"]>;

/**
 * Kilometres sent along with each route as a reserve: a route of 300 goes out as 300 plus a
 * separate 20, not as 320.
 */
const RESERVE_KM = 20;

/**
 * Kept outside the hook so that select is the same function on each render and need not run again
 * for unchanged data.
 */
const readReadiness = ({ readiness }: EvaluateFleetVehicleRouteReadinessResponse) =>
  readiness ? toRouteReadiness(readiness) : null;

/** Whether the energy of a vehicle suffices for a route; null while nobody can tell. */
export function useFleetVehicleRouteReadiness(
  organizationId: string | null | undefined,
  vehicleId: string | null | undefined,
  routeDistanceKm: number | null | undefined,
) {
  const entitlements = useOnboardingStatus().data?.organizationEntitlements;
  // A missing, zero or negative distance counts as no route, so nothing is asked and the result is
  // null unless an answer is already cached.
  const hasRoute = Boolean(organizationId && vehicleId) && (routeDistanceKm ?? 0) > 0;
  const { data } = useRpcQuery(
    FleetVehicleService.method.evaluateFleetVehicleRouteReadiness,
    {
      id: vehicleId ?? "",
      organizationId: organizationId ?? "",
      routeDistanceKm: routeDistanceKm ?? 0,
      reserveDistanceKm: RESERVE_KM,
    },
    {
      transport,
      enabled: hasRoute && fleetModuleEnabled(entitlements, "fleet_operations"),
      select: readReadiness,
      ...VEHICLE_QUERY_TIMES,
      meta: { silent: true },
    },
  );
  return data ?? null;
}
