/*
 * Starts, cancels and follows route searches on the dispatch service, and applies their result
 * through the tour service. A started run is polled by id until its state is neither queued nor
 * solving. The pure helpers beside the hooks build the request and translate a failure into a
 * message key.
 */
import type { MessageInitShape } from "@bufbuild/protobuf";
import { useQuery } from "@connectrpc/connect-query";
import { dispatchTransport as transport } from "#app/runtime";
import { callOf, useChange } from "#app/runtime/changes";
import {
  DispatchService,
  type StartTourOptimizationRequestSchema,
  TourOptimizationFailure,
  type TourOptimizationRun,
  TourOptimizationState,
  TravelMode,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { useApplyOptimization } from "./use-tour-revision";

const meta = { silent: true };
const POLL_MS = 1_000;

/** Where a route begins; nothing while the first stop has no place. */
export function optimizationStart(stops: Tour["stops"]) {
  // Takes the stop at index 0, so the stops must already be in driving order.
  const place = stops[0]?.resolvedLocation;
  return place && { address: place.address, latitude: place.latitude, longitude: place.longitude };
}

const begin = callOf(DispatchService.method.startTourOptimization, transport);
const end = callOf(DispatchService.method.cancelTourOptimization, transport);

/** Asks the platform for the quickest order of a tour's stops. */
export function useTourRouteOptimizer() {
  const start = useChange({
    send: (request: MessageInitShape<typeof StartTourOptimizationRequestSchema>, attempt) =>
      begin({ ...request, requestId: `tour-optimize:${attempt}` }),
    ifUnanswered: "again",
  });
  const cancel = useChange({ send: end, ifUnanswered: "again" });
  const apply = useApplyOptimization();
  return { start, cancel, apply, isPending: start.isPending || cancel.isPending || apply.isPending };
}

/**
 * Only the start is fixed; the route may end at whichever stop suits the order best.
 */
export const optimizationRequest = (
  tourId: string,
  startLocation: NonNullable<ReturnType<typeof optimizationStart>>,
) => ({
  tourId,
  anchors: { startLocation, routeEnd: { case: "finishAnywhere" as const, value: true } },
  travelMode: TravelMode.DRIVING,
  useTraffic: true,
});

/**
 * Any state other than these two counts as ended, which stops the polling.
 */
const isUnderWay = ({ state }: TourOptimizationRun) =>
  state === TourOptimizationState.QUEUED || state === TourOptimizationState.SOLVING;

/** Follows a search until it has come to its end. */
export function useTourOptimizationRun(runId: string | undefined) {
  return useQuery(
    DispatchService.method.getTourOptimization,
    { runId: runId ?? "" },
    {
      transport,
      meta,
      enabled: runId !== undefined,
      // Callers get the run itself, while the cache keeps the whole response; that is why the
      // interval below reads `state.data.run`.
      select: ({ run }) => run,
      staleTime: 0,
      // Asks again every 1,000 ms while the run is queued or solving, and also while no run has
      // been received yet.
      refetchInterval: ({ state }) => (state.data?.run && !isUnderWay(state.data.run) ? false : POLL_MS),
    },
  );
}

const failureKeys = new Map([
  [TourOptimizationFailure.INFEASIBLE, "infeasible"],
  [TourOptimizationFailure.CAPACITY_EXCEEDED, "capacityExceeded"],
  [TourOptimizationFailure.CAPACITY_UNKNOWN, "capacityUnknown"],
  [TourOptimizationFailure.EQUIPMENT_MISMATCH, "equipmentMismatch"],
  [TourOptimizationFailure.DRIVER_HOURS, "driverHours"],
] as const);

/** Why no better order was found, as far as a dispatcher can do something about it. */
export function optimizationFailureKey({ state, failureCode }: Pick<TourOptimizationRun, "state" | "failureCode">) {
  // A known failure code wins over the state: a failed run with CAPACITY_EXCEEDED gives
  // "capacityExceeded". An infeasible run with an unlisted code still gives "infeasible", and
  // other runs give undefined, for which the caller needs a general text. The cast lets codes
  // outside the map be looked up.
  const key = failureKeys.get(failureCode as never);
  return key ?? (state === TourOptimizationState.INFEASIBLE ? ("infeasible" as const) : undefined);
}
