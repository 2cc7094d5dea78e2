import type { Point } from "../geo/route-length";
import { pointAt, spotAt } from "./ground";
import { quickestWay } from "./quickest-way";
import { theRoads } from "./road-net";

const POLYLINE_PRECISION = 1e5;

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
  const way = (corners ?? []).flatMap((corner) => pointAt(junctions.get(corner)?.spot ?? goal));
  ways.set(key, way);
  return way;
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
