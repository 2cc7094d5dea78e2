export type Point = { latitude: number; longitude: number };

const EARTH_RADIUS_METERS = 6_371_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** Metres between two points as the crow flies. */
export function straightDistance(from: Point, to: Point): number {
  const latitude = radians(to.latitude - from.latitude);
  const longitude = radians(to.longitude - from.longitude);
  const half =
    Math.sin(latitude / 2) ** 2 +
    Math.cos(radians(from.latitude)) * Math.cos(radians(to.latitude)) * Math.sin(longitude / 2) ** 2;
  return 2 * EARTH_RADIUS_METERS * Math.asin(Math.sqrt(half));
}

/** How far and how long a van drives over these points: roads wind, and the first kilometres lead through a town. */
export function routeLength(points: readonly Point[]): { distanceMeters: number; durationSeconds: number } {
  let distanceMeters = 0;
  let durationSeconds = 0;
  for (const [index, point] of points.entries()) {
    const from = points[index - 1];
    if (!from) continue;
    const distance = straightDistance(from, point) * 1.28;
    const inTown = Math.min(distance, 8_000);
    distanceMeters += distance;
    durationSeconds += inTown / 8 + (distance - inTown) / 21;
  }
  return { distanceMeters: Math.round(distanceMeters), durationSeconds: Math.round(durationSeconds) };
}
