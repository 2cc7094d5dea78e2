import type { LngLat } from "../map-frame/map-data";
import { between, curveThrough, distance, type Spot, toSpot } from "../map-frame/plane";
import { COUNTRY, LAKES, RIVERS } from "./landscape";

/** Nobody builds a road at the very edge. */
const BANK_KM = 0.04;
const STEP_KM = 0.2;

export const spotsOf = (path: readonly LngLat[]): Spot[] => path.map(([lng, lat]) => toSpot({ lng, lat }));

type Wet = { spot: Spot; reach: number };

const squareOf = (x: number, y: number) => (Math.floor(x) + 2048) * 4096 + Math.floor(y) + 2048;

let rivers: Map<number, Wet[]> | undefined;

/** Every river as spots close to each other, in each square kilometre that they reach. */
function buildRivers(): Map<number, Wet[]> {
  const squares = new Map<number, Wet[]>();
  for (const { path, widthKm } of RIVERS) {
    const reach = widthKm / 2 + BANK_KM;
    const curve = curveThrough(spotsOf(path));
    for (const [index, to] of curve.entries()) {
      const from = curve[index - 1] ?? to;
      const steps = Math.ceil(distance(from, to) / STEP_KM) || 1;
      for (let step = 1; step <= steps; step++) {
        const spot = between(from, to, step / steps);
        const { x, y } = spot;
        const corners = [squareOf(x - reach, y - reach), squareOf(x + reach, y - reach)];
        for (const square of new Set([...corners, squareOf(x - reach, y + reach), squareOf(x + reach, y + reach)])) {
          const wet = squares.get(square);
          if (wet) wet.push({ spot, reach });
          else squares.set(square, [{ spot, reach }]);
        }
      }
    }
  }
  return squares;
}

/** Whether a spot lies in a river. */
export function isInRiver(spot: Spot): boolean {
  rivers ??= buildRivers();
  return rivers.get(squareOf(spot.x, spot.y))?.some((wet) => distance(wet.spot, spot) < wet.reach) ?? false;
}

/** Whether a road from one spot to another would need a bridge. */
export const isWet = (from: Spot, to: Spot): boolean =>
  [0, 0.25, 0.5, 0.75, 1].some((share) => isInRiver(between(from, to, share)));

const shores = COUNTRY.map(spotsOf);
const lakes = LAKES.map(spotsOf);

/** Whether a spot lies in the country, and not in a lake. */
export const isOnLand = (spot: Spot): boolean =>
  shores.some((shore) => surrounds(shore, spot)) && !lakes.some((lake) => surrounds(lake, spot));

function surrounds(outline: readonly Spot[], { x, y }: Spot): boolean {
  let isInside = false;
  let last = outline.at(-1);
  for (const corner of outline) {
    if (last && corner.y > y !== last.y > y) {
      const crossing = last.x + ((y - last.y) / (corner.y - last.y)) * (corner.x - last.x);
      if (crossing > x) isInside = !isInside;
    }
    last = corner;
  }
  return isInside;
}
