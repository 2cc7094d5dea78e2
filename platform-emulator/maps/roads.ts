import { type Point, straightDistance } from "../geo/route-length";
import { pointFrom, shareOf } from "./streets";
import { TOWNS, type Town } from "./towns";

/** Motorways as the towns that they join, in their order. */
const MOTORWAYS =
  `kiel hamburg bremen osnabruck munster dortmund wuppertal koln bonn koblenz mainz mannheim karlsruhe freiburg-im-breisgau
hamburg hannover kassel frankfurt-am-main mannheim stuttgart ulm augsburg munchen
hannover braunschweig magdeburg berlin dresden
rostock berlin leipzig nurnberg munchen
aachen koln leverkusen dusseldorf duisburg essen bochum dortmund bielefeld hannover
koln frankfurt-am-main wurzburg nurnberg regensburg
kassel erfurt leipzig dresden
dortmund kassel
monchengladbach dusseldorf wuppertal
essen gelsenkirchen munster
wiesbaden mainz frankfurt-am-main
saarbrucken mannheim
hamburg berlin`
    .split("\n")
    .map((line) => line.split(" "));

/** A line with the bends of a road that goes round hills and villages. */
function bend(from: Point, to: Point, key: string, depth = 4): Point[] {
  if (depth === 0) return [from, to];
  const middle = { latitude: (from.latitude + to.latitude) / 2, longitude: (from.longitude + to.longitude) / 2 };
  const direction = Math.atan2(to.longitude - from.longitude, to.latitude - from.latitude) + Math.PI / 2;
  const length = Math.hypot(to.latitude - from.latitude, to.longitude - from.longitude) * 111_320;
  const over = pointFrom(middle, (shareOf(`${key} ${depth}`) - 0.5) * 0.16 * length, direction);
  return [...bend(from, over, `${key} a`, depth - 1), ...bend(over, to, `${key} b`, depth - 1).slice(1)];
}

const findTown = (id: string) => {
  const town = TOWNS.find((entry) => entry.id === id);
  if (!town) throw new Error(`No town ${id} on the map`);
  return town;
};

/** The towns at which one can change from one road to another. */
const JUNCTIONS = [...new Set(MOTORWAYS.flat())].map(findTown);

type Motorway = { from: Town; to: Town; path: Point[]; length: number };

export const MOTORWAY_SECTIONS: readonly Motorway[] = MOTORWAYS.flatMap((ids) =>
  ids.slice(1).map((id, index): Motorway => {
    const [from, to] = [findTown(ids[index] ?? id), findTown(id)];
    return { from, to, path: bend(from, to, `${from.id} ${to.id}`), length: straightDistance(from, to) };
  }),
);

const RING_POINTS = 48;

function ringPoint(town: Town, direction: number): Point {
  const wobble = Math.sin(direction * 2 + shareOf(town.id) * 6) + Math.sin(direction * 3 + shareOf(town.id) * 9);
  return pointFrom(town, town.radiusKm * (760 + 45 * wobble), direction);
}

/** The motorways around larger towns. Nobody is led over them, they are only drawn. */
export const RING_PATHS: readonly Point[][] = TOWNS.filter(({ radiusKm }) => radiusKm >= 5).map((town) =>
  Array.from({ length: RING_POINTS + 1 }, (_, index) => ringPoint(town, (index / RING_POINTS) * 2 * Math.PI)),
);

/** Off the motorway every metre counts double. */
const COUNTRY_ROAD = 2;
const POLYLINE_PRECISION = 1e5;

/** The way that a van takes over these points: on the motorway where that is quicker, else on country roads. */
export function roadPath(points: readonly Point[]): Point[] {
  return points.flatMap((point, index) => {
    const before = points[index - 1];
    return before ? pathBetween(before, point).slice(1) : [point];
  });
}

function pathBetween(start: Point, end: Point): Point[] {
  // The quickest way to each town, spreading out from the start.
  const ways = new Map(
    JUNCTIONS.map((town) => [
      town,
      { cost: straightDistance(start, town) * COUNTRY_ROAD, via: undefined as Motorway | undefined },
    ]),
  );
  const open = new Set(JUNCTIONS);
  while (open.size > 0) {
    const costOf = (town: Town) => ways.get(town)?.cost ?? 0;
    const nearest = [...open].reduce((best, town) => (costOf(town) < costOf(best) ? town : best));
    open.delete(nearest);
    for (const section of MOTORWAY_SECTIONS) {
      if (section.from !== nearest && section.to !== nearest) continue;
      const next = ways.get(section.from === nearest ? section.to : section.from);
      const cost = costOf(nearest) + section.length;
      if (next && cost < next.cost) Object.assign(next, { cost, via: section });
    }
  }

  const total = (town: Town) => (ways.get(town)?.cost ?? 0) + straightDistance(town, end) * COUNTRY_ROAD;
  let exit = JUNCTIONS.reduce((best, town) => (total(town) < total(best) ? town : best));
  const key = (from: Point, to: Point) => `${from.latitude} ${to.longitude}`;
  if (total(exit) >= straightDistance(start, end) * COUNTRY_ROAD) return bend(start, end, key(start, end), 3);

  const path = bend(exit, end, key(exit, end), 3);
  for (let section = ways.get(exit)?.via; section; section = ways.get(exit)?.via) {
    const isForward = section.to === exit;
    path.unshift(...(isForward ? section.path : [...section.path].reverse()).slice(0, -1));
    exit = isForward ? section.from : section.to;
  }
  return [...bend(start, exit, key(start, exit), 3), ...path.slice(1)];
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
