import type { DesktopMapMarker, DesktopMapPosition } from "#sdk/map-frame";
import type { LngLat } from "./map-data";

const keyOf = ({ lat, lng }: DesktopMapPosition) => `${lat},${lng}`;

/** Leads a route's line from stop to stop over the roads. Whoever knows the way already has sent it, and it stays. */
export function createWays(onFound: () => void) {
  const known = new Map<string, DesktopMapPosition[]>();
  const find = async (key: string, from: string, to: string) => {
    const answer = await fetch(`/v1/way.json?from=${from}&to=${to}`).catch(() => undefined);
    if (!answer?.ok) return;
    const path: LngLat[] = await answer.json();
    known.set(
      key,
      path.map(([lng, lat]) => ({ lat, lng })),
    );
    onFound();
  };
  return (line: readonly DesktopMapPosition[], markers: readonly DesktopMapMarker[]): DesktopMapPosition[] => {
    const stops = new Set(markers.map(({ position }) => keyOf(position)));
    return line.flatMap((to, index) => {
      const from = line[index - 1];
      if (!from || !stops.has(keyOf(from)) || !stops.has(keyOf(to))) return [to];
      const key = `${keyOf(from)} ${keyOf(to)}`;
      const way = known.get(key);
      if (way) return way;
      // Straight until the way is known.
      known.set(key, [from, to]);
      find(key, keyOf(from), keyOf(to));
      return [to];
    });
  };
}
