/*
 * Turns a route into the question for its quickest stop order and turns the answer back into a
 * list of stop ids. The first stop stays fixed, and so does the last unless the end is open; the
 * stops between them are sent as waypoints. The answer refers to those waypoints by index, so it
 * must be read with the same route that the question was built from. The route key lets a caller
 * compare the route asked about with the present one before it uses an answer.
 */
import { parseSoftHardTimeWindow, type RouteOrderAnswer } from "#app/runtime";
import type { MapRouteOptimizationRequest } from "#sdk/forms";
import { TimeWindowType } from "#sdk/gen/orders/v1/order_pb";
import type { OrderStop } from "./order-stop";
import type { StopDependency } from "./stop-dependencies";

/** What is known of a stop when the quickest order is sought. */
export type OptimizableStop = Pick<OrderStop, "id" | "latitude" | "longitude" | "timeWindow">;

export type StopRoute = {
  stops: readonly OptimizableStop[];
  dependencies?: readonly StopDependency[];
  /** The route may end anywhere; otherwise it ends at the last stop. */
  openEnd?: boolean;
  plannedDepartureTime?: string;
};

/** A single stop between two fixed ends has only one place. */
const MIN_MOVABLE_STOPS = 2;

/**
 * Of the stops a, b, c, d this gives b and c, or b, c and d with an open end. Answers index into
 * this list, so the request and the reading of its answer have to share it.
 */
const movableStops = ({ stops, openEnd }: StopRoute) => stops.slice(1, openEnd ? undefined : -1);

/**
 * With a fixed end this takes at least four stops, with an open end three.
 */
export const hasMovableStops = (route: StopRoute): boolean => movableStops(route).length >= MIN_MOVABLE_STOPS;

/**
 * The length check matters because every() is true for an empty list.
 */
export const isRouteLocated = ({ stops }: StopRoute): boolean =>
  stops.length > 0 && stops.every(({ latitude, longitude }) => Number.isFinite(latitude) && Number.isFinite(longitude));

/**
 * The zeros only satisfy the optional types. Check isRouteLocated first, or a stop without
 * coordinates is sent as the point 0, 0.
 */
const toPoint = ({ latitude = 0, longitude = 0 }: OptimizableStop) => ({ lat: latitude, lng: longitude });

function toPlace(stop: OptimizableStop) {
  const window = stop.timeWindow && parseSoftHardTimeWindow(stop.timeWindow);
  // A window that cannot be parsed is dropped, and the stop is sent as a bare point.
  if (!window) return toPoint(stop);
  // Any window type other than SOFT is sent as hard.
  const type = stop.timeWindow?.windowType === TimeWindowType.SOFT ? ("soft" as const) : ("hard" as const);
  const timeWindow = {
    type,
    ...(window.start && { start: window.start.toISOString() }),
    ...(window.end && { end: window.end.toISOString() }),
  };
  return { ...toPoint(stop), timeWindow };
}

/** The question for the quickest order of a located route. */
export function stopOrderRequest(route: StopRoute): MapRouteOptimizationRequest | null {
  const { stops, dependencies = [], openEnd, plannedDepartureTime } = route;
  const [first] = stops;
  const last = stops.at(-1);
  if (!first || !last) return null;
  const movable = movableStops(route);
  const isMovable = (id: string) => movable.some((stop) => stop.id === id);
  // A dependency that names a fixed end is left out, since that end is not among the waypoints:
  // for p, L, U, d the pairs p<L, L<U, U<d shrink to L<U.
  const between = dependencies.filter(({ before, after }) => isMovable(before) && isMovable(after));
  return {
    pickup: toPoint(first),
    ...(openEnd ? { openEnd } : { dropoff: toPlace(last) }),
    mode: "driving",
    ...(plannedDepartureTime && { plannedDepartureTime }),
    waypoints: movable.map((stop) => ({ id: stop.id, ...toPlace(stop) })),
    ...(between.length > 0 && { dependencies: between }),
  };
}

/** Names a route as it stands: an answer counts only for the route that was asked about. */
export function stopRouteKey(route: StopRoute): string {
  const { dependencies = [], ...request } = stopOrderRequest(route) ?? {};
  // The same dependencies come in another order once the stops have moved.
  const pairs = dependencies.map(({ before, after }) => JSON.stringify([before, after])).sort();
  // The ids are listed separately because the pickup and drop-off in the request carry none.
  return JSON.stringify([route.stops.map(({ id }) => id), request, pairs]);
}

type RouteCost = { distanceMeters: number; durationSeconds: number };

export type StopReorder = { stopIds: string[]; previousStopIds: string[]; cost?: RouteCost; baseline?: RouteCost };

export type StopOrderOutcome =
  | { outcome: "reordered"; reorder: StopReorder }
  | { outcome: "unreachable"; unreachableStopIds: string[] }
  | { outcome: "unchanged" | "unavailable" | "failed" };

/**
 * A cost needs both numbers; zero counts as a number.
 */
const toCost = (distanceMeters: number | undefined, durationSeconds: number | undefined): RouteCost | undefined =>
  distanceMeters === undefined || durationSeconds === undefined ? undefined : { distanceMeters, durationSeconds };

/** What an answer means for the stops that were asked about. */
export function stopOrderOutcome(route: StopRoute, answer: RouteOrderAnswer): StopOrderOutcome {
  const previousStopIds = route.stops.map(({ id }) => id);
  if (answer.status === "INFEASIBLE") {
    // The drop-off is sent without an id, so the answer flags it and its id is taken from the end
    // of the route.
    const dropoff = answer.dropoff_unreachable ? previousStopIds.slice(-1) : [];
    return { outcome: "unreachable", unreachableStopIds: [...answer.unreachable_waypoint_ids, ...dropoff] };
  }
  const order = answer.waypoint_order;
  // An empty order also ends here, as every() holds for it.
  if (order.every((waypoint, index) => waypoint === index)) return { outcome: "unchanged" };
  const movable = movableStops(route);
  // For the stops p, a, b, d the order [1, 0] gives p, b, a, d. An index without a movable stop
  // adds nothing.
  const stopIds = [
    ...previousStopIds.slice(0, 1),
    ...order.flatMap((index) => movable[index]?.id ?? []),
    ...(route.openEnd ? [] : previousStopIds.slice(-1)),
  ];
  const cost = toCost(answer.route_distance_meters, answer.route_duration_seconds);
  const baseline = toCost(answer.baseline_distance_meters, answer.baseline_duration_seconds);
  return {
    outcome: "reordered",
    reorder: { stopIds, previousStopIds, ...(cost && { cost }), ...(baseline && { baseline }) },
  };
}
