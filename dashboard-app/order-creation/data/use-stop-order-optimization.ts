/*
 * Works out on each render whether the present route needs an order, requests one in an effect and
 * keeps the outcome under the key of its route. An outcome counts only while that key equals the
 * present one, so an edited route drops it without any clearing. A new order is stored first and
 * handed to the caller second. On demand, a request also needs `optimize` to have noted the
 * present key.
 */
import { useEffect, useEffectEvent, useState } from "react";
import { flushSync } from "react-dom";
import { DashboardApiError, optimizeRouteOrder, ROUTE_OPTIMIZATION_SOLVER_UNAVAILABLE } from "#app/runtime";
import {
  hasMovableStops,
  isRouteLocated,
  type StopOrderOutcome,
  type StopReorder,
  type StopRoute,
  stopOrderOutcome,
  stopOrderRequest,
  stopRouteKey,
} from "../rules/stop-optimization";
import { resolveStopOrder } from "../rules/stop-order";

export type StopOptimizationStatus = "idle" | "optimizing" | "nothing_to_reorder" | StopOrderOutcome["outcome"];

type StopOptimizationOptions = StopRoute & {
  enabled: boolean;
  /** Asks only when told to; otherwise whenever the route changes. */
  onDemand?: boolean;
  onStopOrderChange: (stopIds: string[]) => void;
};

export type StopOptimization = {
  status: StopOptimizationStatus;
  ready: boolean;
  unreachableStopIds: string[];
  reorder?: StopReorder;
  optimize: () => void;
  undo: () => void;
};

type KeptOutcome = StopOrderOutcome & { key: string };

/** Puts the stops between pickup and drop-off into the order that is driven quickest. */
export function useStopOrderOptimization(options: StopOptimizationOptions): StopOptimization {
  const { enabled, onDemand = false, onStopOrderChange, ...route } = options;
  const [kept, setKept] = useState<KeptOutcome | null>(null);
  const [askedKey, setAskedKey] = useState<string | null>(null);
  const [wasEnabled, setWasEnabled] = useState(enabled);

  // State is set during the render itself, so React renders again at once with the new values.
  // `setWasEnabled` must be among them: without it the condition would stay true and the render
  // would repeat without end.
  if (enabled !== wasEnabled) {
    setWasEnabled(enabled);
    if (!enabled) {
      // Switching off and on asks again, unless the order is known to be the best.
      if (kept?.outcome !== "reordered" && kept?.outcome !== "unchanged") setKept(null);
      setAskedKey(null);
    }
  }

  const key = stopRouteKey(route);
  const isLocated = enabled && isRouteLocated(route);
  const ready = isLocated && hasMovableStops(route);
  // Failures are kept under their key as well, so a route that failed is not asked about again by
  // itself.
  const current = ready && kept?.key === key ? kept : null;
  const isDue = ready && !current && (!onDemand || askedKey === key);

  const ask = useEffectEvent(async (signal: AbortSignal) => {
    const outcome = await requestStopOrder(route, signal);
    // The route has changed since.
    if (signal.aborted) return;
    if (outcome.outcome !== "reordered") {
      setKept({ ...outcome, key });
      return;
    }
    const { stopIds } = outcome.reorder;
    const reordered = { ...route, stops: resolveStopOrder(route.stops, stopIds) ?? route.stops };
    // Kept for the new order before that is applied: otherwise it would be asked about, too.
    flushSync(() => {
      setKept({ ...outcome, key: stopRouteKey(reordered) });
      // Until the caller applies the order, `key` is still the old one. Without `onDemand`,
      // `isDue` then stays true, but the effect's dependencies have not changed, so no second
      // request starts.
      setAskedKey(null);
    });
    onStopOrderChange(stopIds);
  });

  // biome-ignore lint/correctness/useExhaustiveDependencies: another key is another route, for which the last request ends.
  useEffect(() => {
    if (!isDue) return;
    const controller = new AbortController();
    ask(controller.signal);
    return () => controller.abort();
  }, [isDue, key]);

  return {
    status: optimizationStatus({ isLocated, ready, isDue, outcome: current?.outcome }),
    ready,
    unreachableStopIds: current?.outcome === "unreachable" ? current.unreachableStopIds : [],
    ...(current?.outcome === "reordered" && { reorder: current.reorder }),
    optimize() {
      if (!onDemand || !ready) return;
      // A kept outcome, such as a failure, would hold `isDue` at false and block asking again
      // about the same route.
      setKept(null);
      setAskedKey(key);
    },
    undo() {
      // A restored order would at once be optimised again.
      if (!onDemand || current?.outcome !== "reordered") return;
      const { previousStopIds } = current.reorder;
      // Checked before anything is cleared: if the former ids no longer fit the present stops, the
      // outcome and the order stay as they are.
      if (!resolveStopOrder(route.stops, previousStopIds)) return;
      setKept(null);
      setAskedKey(null);
      onStopOrderChange(previousStopIds);
    },
  };
}

async function requestStopOrder(route: StopRoute, signal: AbortSignal): Promise<StopOrderOutcome> {
  const request = stopOrderRequest(route);
  if (!request) return { outcome: "failed" };
  try {
    return stopOrderOutcome(route, await optimizeRouteOrder(request, signal));
  } catch (error) {
    const isUnavailable = error instanceof DashboardApiError && error.code === ROUTE_OPTIMIZATION_SOLVER_UNAVAILABLE;
    return { outcome: isUnavailable ? "unavailable" : "failed" };
  }
}

function optimizationStatus({
  isLocated,
  ready,
  isDue,
  outcome,
}: {
  isLocated: boolean;
  ready: boolean;
  isDue: boolean;
  outcome: StopOrderOutcome["outcome"] | undefined;
}): StopOptimizationStatus {
  // Has to come first: without movable stops `ready` is false, so there is no outcome and nothing
  // due, and the result would be "idle".
  if (isLocated && !ready) return "nothing_to_reorder";
  return outcome ?? (isDue ? "optimizing" : "idle");
}
