import type { Point } from "../geo/route-length";
import { between, distance, type Spot, shareAlong } from "../map-frame/plane";
import { pointAt, spotAt } from "./ground";
import { quickestWay } from "./quickest-way";
import { theRoads } from "./road-net";

const POLYLINE_PRECISION = 1e5;
const ON_ROAD_KM = 0.02;

/** The same ways are asked for again and again. */
const ways = new Map<string, Point[]>();

/** The way that a van takes over these points, on the roads that the map shows. */
export function roadPath(points: readonly Point[]): Point[] {
  return points.flatMap((point, index) => {
    const before = points[index - 1];
    return before ? [...wayBetween(before, point), point] : [point];
  });
}

function wayBetween(start: Point, end: Point): Point[] {
  const key = [start.latitude, start.longitude, end.latitude, end.longitude].join(" ");
  const known = ways.get(key);
  if (known) return known;
  const { junctions, nearest, leastMinutes } = theRoads();
  const goal = spotAt(end);
  const corners = quickestWay(nearest(spotAt(start)), nearest(goal), {
    stepsFrom: (corner) => junctions.get(corner)?.steps ?? [],
    restFrom: (corner) => leastMinutes(junctions.get(corner)?.spot ?? goal, goal),
  });
  const spots = (corners ?? []).map((corner) => junctions.get(corner)?.spot ?? goal);
  const way = withoutTurn(withoutTurn(spots, spotAt(start)).reverse(), goal)
    .reverse()
    .map(pointAt);
  ways.set(key, way);
  return way;
}

/** Whoever begins between the first two corners doesn't drive back to the first. */
function withoutTurn(spots: readonly Spot[], start: Spot): Spot[] {
  const [first, second] = spots;
  const isBetween =
    first && second && distance(between(first, second, shareAlong(first, second, start)), start) < ON_ROAD_KM;
  return spots.slice(isBetween ? 1 : 0);
}

/** Where somebody is after some more kilometres on his way, and the next corner ahead of him. */
export function driveOn(way: readonly Point[], from: Point, km: number): { at: Point; ahead: Point } {
  const spots = way.map(spotAt);
  const start = spotAt(from);
  const places = spots.slice(1).map((to, index): { at: Spot; next: number } => {
    const last = spots[index] ?? to;
    return { at: between(last, to, shareAlong(last, to, start)), next: index + 1 };
  });
  const nearest = places.reduce((best, place) => (distance(place.at, start) < distance(best.at, start) ? place : best));
  let { at, next } = nearest;
  for (let rest = km; next < spots.length; next++) {
    const to = spots[next] ?? at;
    const length = distance(at, to);
    if (length > rest) return { at: pointAt(between(at, to, rest / length)), ahead: pointAt(to) };
    rest -= length;
    at = to;
  }
  return { at: pointAt(at), ahead: pointAt(at) };
}

/** A line as one short text, in the form that maps and the dashboard read. */
export function encodePolyline(points: readonly Point[]): string {
  let text = "";
  let last = [0, 0];
  for (const { latitude, longitude } of points) {
    const next = [latitude, longitude].map((degrees) => Math.round(degrees * POLYLINE_PRECISION));
    for (const [index, value] of next.entries()) {
      const step = value - (last[index] ?? 0);
      let rest = step < 0 ? ~(step << 1) : step << 1;
      for (; rest >= 0x20; rest >>= 5) text += String.fromCharCode((0x20 | (rest & 0x1f)) + 63);
      text += String.fromCharCode(rest + 63);
    }
    last = next;
  }
  return text;
}
