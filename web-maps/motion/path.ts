export type Coordinates = { latitude: number; longitude: number };

/** A place on the map with the direction of travel, clockwise from north. */
export type Position = Coordinates & { bearingDegrees: number; distanceAlongMeters?: number };

/** A planned route, measured once so that places on it are found quickly. */
export type TrackedPath = {
  points: readonly Coordinates[];
  /** For each point the length of the route up to it. */
  cumulativeMeters: readonly number[];
  totalMeters: number;
};

export type PathProjection = Position & { distanceAlongMeters: number; crossTrackMeters: number };

const EARTH_RADIUS_METERS = 6_371_000;
const radians = (degrees: number) => (degrees * Math.PI) / 180;

/** The distance between two places as the crow flies. */
export function greatCircleMeters(from: Coordinates, to: Coordinates): number {
  const byLatitude = Math.sin(radians(to.latitude - from.latitude) / 2) ** 2;
  const byLongitude = Math.sin(radians(to.longitude - from.longitude) / 2) ** 2;
  const chord = byLatitude + Math.cos(radians(from.latitude)) * Math.cos(radians(to.latitude)) * byLongitude;
  return 2 * EARTH_RADIUS_METERS * Math.asin(Math.min(1, Math.sqrt(chord)));
}

/** The way from one place to another on a flat map around them, in metres to the east and to the north. */
function flatWay(from: Coordinates, to: Coordinates, middleLatitude: number): { east: number; north: number } {
  return {
    east: radians(to.longitude - from.longitude) * Math.cos(radians(middleLatitude)) * EARTH_RADIUS_METERS,
    north: radians(to.latitude - from.latitude) * EARTH_RADIUS_METERS,
  };
}

type Segment = { start: Coordinates; end: Coordinates; startMeters: number; lengthMeters: number };

function segmentAt({ points, cumulativeMeters }: TrackedPath, endIndex: number): Segment | undefined {
  const [start, end] = [points[endIndex - 1], points[endIndex]];
  if (!start || !end) return undefined;
  const startMeters = cumulativeMeters[endIndex - 1] ?? 0;
  return { start, end, startMeters, lengthMeters: (cumulativeMeters[endIndex] ?? startMeters) - startMeters };
}

const middleOf = ({ start, end }: Segment) => (start.latitude + end.latitude) / 2;

function bearingOf(segment: Segment): number {
  const { east, north } = flatWay(segment.start, segment.end, middleOf(segment));
  return ((Math.atan2(east, north) * 180) / Math.PI + 360) % 360;
}

const between = ({ start, end }: Segment, fraction: number): Coordinates => ({
  latitude: start.latitude + (end.latitude - start.latitude) * fraction,
  longitude: start.longitude + (end.longitude - start.longitude) * fraction,
});

export function measurePath(points: readonly Coordinates[]): TrackedPath {
  let totalMeters = 0;
  const cumulativeMeters = points.map((point, index) => {
    const previous = points[index - 1];
    if (previous) totalMeters += greatCircleMeters(previous, point);
    return totalMeters;
  });
  return { points, cumulativeMeters, totalMeters };
}

/** The place of a route that is nearest to a position; the position itself when the route has no length. */
export function projectOntoPath(path: TrackedPath, { latitude, longitude }: Coordinates): PathProjection {
  const position = { latitude, longitude };
  let best = { ...position, distanceAlongMeters: 0, crossTrackMeters: Number.POSITIVE_INFINITY, bearingDegrees: 0 };
  for (let index = 1; index < path.points.length; index += 1) {
    const segment = segmentAt(path, index);
    if (!segment) continue;
    const along = flatWay(segment.start, segment.end, middleOf(segment));
    const aside = flatWay(segment.start, position, middleOf(segment));
    const squaredLength = along.east ** 2 + along.north ** 2;
    const projected = squaredLength === 0 ? 0 : (aside.east * along.east + aside.north * along.north) / squaredLength;
    const fraction = Math.min(Math.max(projected, 0), 1);
    const crossTrackMeters = Math.hypot(aside.east - fraction * along.east, aside.north - fraction * along.north);
    if (crossTrackMeters >= best.crossTrackMeters) continue;
    best = {
      ...between(segment, fraction),
      distanceAlongMeters: segment.startMeters + fraction * segment.lengthMeters,
      crossTrackMeters,
      bearingDegrees: bearingOf(segment),
    };
  }
  return best;
}

/** The place at a distance along a route; its ends for distances beyond them. */
export function pointAlongPath(path: TrackedPath, meters: number): Position {
  const distance = Math.min(Math.max(meters, 0), path.totalMeters);
  const found = path.cumulativeMeters.findIndex((end, index) => index > 0 && end >= distance);
  const segment = segmentAt(path, found === -1 ? path.points.length - 1 : found);
  if (!segment) throw new Error("A route needs two points");
  const fraction = segment.lengthMeters === 0 ? 0 : (distance - segment.startMeters) / segment.lengthMeters;
  return { ...between(segment, Math.min(fraction, 1)), bearingDegrees: bearingOf(segment) };
}
