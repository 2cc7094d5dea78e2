import type { DesktopMapPosition } from "#sdk/map-frame";

/** A spot on the flat map: kilometres to the east and to the south of the middle of the country. */
export type Spot = { x: number; y: number };

const MIDDLE = { lat: 51, lng: 10 };
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** All around the earth. Flat maps stretch the north, so kilometres are right in the middle of the country only. */
export const EQUATOR_KM = 40_075 * Math.cos(radians(MIDDLE.lat));

/** How far north a latitude lies on a flat map, as a share of the equator. */
function northOf(latitude: number): number {
  const sine = Math.min(Math.max(Math.sin(radians(latitude)), -0.9999), 0.9999);
  return Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI);
}

const MIDDLE_NORTH = northOf(MIDDLE.lat);

export const toSpot = ({ lat, lng }: DesktopMapPosition): Spot => ({
  x: ((lng - MIDDLE.lng) / 360) * EQUATOR_KM,
  y: (MIDDLE_NORTH - northOf(lat)) * EQUATOR_KM,
});

export const toPosition = ({ x, y }: Spot): DesktopMapPosition => ({
  lat: (Math.atan(Math.sinh(2 * Math.PI * (MIDDLE_NORTH - y / EQUATOR_KM))) * 180) / Math.PI,
  lng: MIDDLE.lng + (x / EQUATOR_KM) * 360,
});

export const distance = (one: Spot, other: Spot): number => Math.hypot(one.x - other.x, one.y - other.y);

export const between = (one: Spot, other: Spot, share: number): Spot => ({
  x: one.x + (other.x - one.x) * share,
  y: one.y + (other.y - one.y) * share,
});

/** How far along a line its spot lies that is nearest to another one. */
export function shareAlong(from: Spot, to: Spot, { x, y }: Spot): number {
  const [east, south] = [to.x - from.x, to.y - from.y];
  const length = east ** 2 + south ** 2;
  return length === 0 ? 0 : Math.min(1, Math.max(0, ((x - from.x) * east + (y - from.y) * south) / length));
}

export const CURVE_STEPS = 6;

/** A soft line through all of these spots, in as many steps from each to the next. */
export function curveThrough(spots: readonly Spot[]): Spot[] {
  const [first, last] = [spots[0], spots.at(-1)];
  // A line that comes back to its beginning has no corner there.
  const isRing = first && last && distance(first, last) < 0.01;
  return spots.flatMap((to, index) => {
    const from = spots[index - 1];
    if (!from) return [to];
    const before = spots[index - 2] ?? (isRing ? spots.at(-2) : undefined) ?? from;
    const after = spots[index + 1] ?? (isRing ? spots[1] : undefined) ?? to;
    const third = distance(from, to) / 3;
    const leaving = between(
      from,
      { x: from.x + to.x - before.x, y: from.y + to.y - before.y },
      third / distance(before, to),
    );
    const arriving = between(
      to,
      { x: to.x + from.x - after.x, y: to.y + from.y - after.y },
      third / distance(from, after),
    );
    return Array.from({ length: CURVE_STEPS }, (_, step) => {
      const share = (step + 1) / CURVE_STEPS;
      const middle = between(leaving, arriving, share);
      const [one, other] = [between(from, leaving, share), between(arriving, to, share)];
      return between(between(one, middle, share), between(middle, other, share), share);
    });
  });
}
