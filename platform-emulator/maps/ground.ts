import type { Point } from "../geo/route-length";
import { type Ground, layGround } from "../map-frame/ground";
import type { LngLat, MapTown } from "../map-frame/map-data";
import { type Spot, toPosition, toSpot } from "../map-frame/plane";
import { SITES, TOWNS } from "./towns";
import { isInRiver } from "./water";

const round = (degrees: number) => Math.round(degrees * 1e5) / 1e5;

export const spotAt = ({ latitude, longitude }: Point): Spot => toSpot({ lat: latitude, lng: longitude });

export function pointAt(spot: Spot): Point {
  const { lat, lng } = toPosition(spot);
  return { latitude: round(lat), longitude: round(lng) };
}

export const toLngLat = ({ latitude, longitude }: Point): LngLat => [round(longitude), round(latitude)];

export const MAP_TOWNS: readonly MapTown[] = TOWNS.map((town) => ({
  name: town.name,
  at: toLngLat(town),
  radiusKm: town.radiusKm,
}));

/** The nearest corner of streets that is not in a river. */
export function cornerNear(spot: Spot): number {
  const { streets, spotOf } = theGround();
  const nearest = streets.nearestCorner(spot);
  const around = streets.neighboursOf(nearest).flatMap((corner) => [corner, ...streets.neighboursOf(corner)]);
  return [nearest, ...around].find((corner) => !isInRiver(spotOf(corner))) ?? nearest;
}

let ground: Ground | undefined;
let doors: Map<number, Spot> | undefined;

/** The corner at the door of each company and household of the seed: the nearest one, moved there. */
export function doorCorners(): ReadonlyMap<number, Spot> {
  const { streets } = layGround([], new Map());
  doors ??= new Map(SITES.map((site) => [streets.nearestCorner(spotAt(site)), spotAt(site)]));
  return doors;
}

/** Streets and fields as the map shows them. */
export function theGround(): Ground {
  ground ??= layGround(MAP_TOWNS, doorCorners());
  return ground;
}
