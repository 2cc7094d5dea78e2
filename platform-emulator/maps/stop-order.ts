/*
 * Searches for a cheap order of the waypoints by changing one order step by step. It starts from
 * the typed order, or from one sorted by dependencies if the typed one breaks them. Each candidate
 * from neighboursOf that respects the dependencies is driven through by driveAlong, whose cost in
 * seconds decides. The answer is either the best order found, next to the figures of the typed
 * one, or INFEASIBLE with the stops that miss a hard window.
 */
import type { MapRouteOptimizationRequest } from "#sdk/forms";
import { type Point, routeLength } from "../geo/route-length";

type Window = MapRouteOptimizationRequest["waypoints"][number]["timeWindow"];
/**
 * The drop-off is the one stop made without an id, and the INFEASIBLE answer recognises it by
 * that.
 */
type Stop = { id?: string; point: Point; window?: Window };

/** A missed hard window weighs more than any detour, a soft one as much as the delay. */
const HARD_LATENESS = 1000;

const toPoint = ({ lat, lng }: { lat: number; lng: number }): Point => ({ latitude: lat, longitude: lng });

/** Finds the quickest order in which the stops can be driven to, as the windows and dependencies allow. */
export function orderStops(request: MapRouteOptimizationRequest, now: Date) {
  const { pickup, dropoff, waypoints, dependencies = [], openEnd, plannedDepartureTime } = request;
  const departure = plannedDepartureTime ? new Date(plannedDepartureTime) : now;
  const stops = waypoints.map(
    (waypoint): Stop => ({ ...waypoint, point: toPoint(waypoint), window: waypoint.timeWindow }),
  );
  const end: Stop[] = dropoff && !openEnd ? [{ point: toPoint(dropoff), window: dropoff.timeWindow }] : [];
  // From here on stops are known by their position in the request. A dependency on an unknown id
  // becomes undefined and is ignored by isAllowed.
  const index = new Map(waypoints.map(({ id }, position) => [id, position]));
  const pairs = dependencies.map(({ before, after }) => [index.get(before), index.get(after)]);

  const isAllowed = (order: readonly number[]) =>
    pairs.every(
      ([before, after]) => before === undefined || after === undefined || order.indexOf(before) < order.indexOf(after),
    );
  // The drop-off is appended here and isn't part of the order, so the search can't move it away
  // from the end.
  const drive = (order: readonly number[]) =>
    driveAlong(toPoint(pickup), [...order.flatMap((position) => stops[position] ?? []), ...end], departure);

  const typed = stops.map((_, position) => position);
  let best = isAllowed(typed) ? typed : sortByDependencies(typed, pairs);
  // Even the sorted order fails when dependencies form a circle or a stop depends on itself. No
  // single stop is to blame then, so the list stays empty.
  if (!isAllowed(best)) return { status: "INFEASIBLE", dropoff_unreachable: false, unreachable_waypoint_ids: [] };
  let cost = drive(best).cost;
  // Moves one stop at a time to where it saves most, until nothing helps any more.
  for (let improved = true; improved; ) {
    improved = false;
    // The generator keeps the order it was given. After an improvement the rest of this pass still
    // varies the former order, but measures it against the new cost; the next pass starts from the
    // new best.
    for (const candidate of neighboursOf(best)) {
      if (!isAllowed(candidate)) continue;
      const candidateCost = drive(candidate).cost;
      // A change must save more than one second's worth. The cost thus falls by a real amount each
      // time and can't go below zero, which makes the loop end, and the typed order isn't shuffled
      // for nothing.
      if (candidateCost >= cost - 1) continue;
      [best, cost, improved] = [candidate, candidateCost, true];
    }
  }

  const { late, ...way } = drive(best);
  if (late.length > 0) {
    return {
      status: "INFEASIBLE",
      dropoff_unreachable: late.some(({ id }) => id === undefined),
      unreachable_waypoint_ids: late.flatMap(({ id }) => id ?? []),
    };
  }
  // The typed order is measured as it stands, even if it breaks a dependency or comes late.
  const baseline = drive(typed);
  return {
    status: "OK",
    waypoint_order: best,
    departure_time: departure.toISOString(),
    route_distance_meters: way.distanceMeters,
    route_duration_seconds: way.durationSeconds,
    baseline_distance_meters: baseline.distanceMeters,
    baseline_duration_seconds: baseline.durationSeconds,
  };
}

/**
 * Lateness counts from arrival. One minute after the end of a soft window costs 60, like a minute
 * of driving; with a hard window it costs 60,000, like more than 16 hours. Waiting adds neither
 * cost nor duration, but it moves the clock for the stops that follow.
 */
function driveAlong(from: Point, stops: readonly Stop[], departure: Date) {
  let [point, time, cost, distanceMeters, durationSeconds] = [from, departure.getTime(), 0, 0, 0];
  const late: Stop[] = [];
  for (const stop of stops) {
    const leg = routeLength([point, stop.point]);
    distanceMeters += leg.distanceMeters;
    durationSeconds += leg.durationSeconds;
    time += leg.durationSeconds * 1000;
    const { type, start, end } = stop.window ?? {};
    const lateness = end ? Math.max(0, time - Date.parse(end)) / 1000 : 0;
    if (lateness > 0 && type === "hard") late.push(stop);
    cost += leg.durationSeconds + lateness * (type === "hard" ? HARD_LATENESS : 1);
    // Whoever comes too early waits.
    if (start) time = Math.max(time, Date.parse(start));
    point = stop.point;
  }
  return { cost, distanceMeters, durationSeconds, late };
}

/** Every order that differs by one stop moved, or one stretch turned round. */
function* neighboursOf(order: readonly number[]): Generator<number[]> {
  for (let from = 0; from < order.length; from++) {
    for (let to = 0; to < order.length; to++) {
      if (from === to) continue;
      const moved = [...order];
      // The inner splice runs first, so "to" is a place in the order without the moved stop. From
      // [0, 1, 2], moving 0 to 2 gives [1, 2, 0]; turning the same stretch round gives [2, 1, 0].
      moved.splice(to, 0, ...moved.splice(from, 1));
      yield moved;
      if (from < to) yield [...order.slice(0, from), ...order.slice(from, to + 1).reverse(), ...order.slice(to + 1)];
    }
  }
}

/**
 * Takes, again and again, the first remaining stop that waits for none of the others, which keeps
 * close to the typed order. With [0, 1, 2] and 2 before 0, it takes 1, then 2, then 0.
 */
function sortByDependencies(order: readonly number[], pairs: readonly (number | undefined)[][]): number[] {
  const rest = [...order];
  const sorted: number[] = [];
  while (rest.length > 0) {
    const free = rest.findIndex(
      (stop) => !pairs.some(([before = -1, after]) => after === stop && rest.includes(before)),
    );
    // Stops that wait for each other stay as they are; nobody can drive them.
    sorted.push(...rest.splice(Math.max(free, 0), 1));
  }
  return sorted;
}
