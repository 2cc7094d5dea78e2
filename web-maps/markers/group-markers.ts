import type { DesktopMapPosition } from "#sdk/map-frame";

const TILE_SIZE = 256;

type GroupOptions = {
  zoom: number;
  /** Markers as close as this on the screen, in pixels, become one. */
  radius: number;
  /** From here on every marker stands alone. */
  maxZoom: number;
};

type Group<Item> = { center: DesktopMapPosition; items: Item[] };

function toPixel({ lat, lng }: DesktopMapPosition, zoom: number): { x: number; y: number } {
  const scale = TILE_SIZE * 2 ** zoom;
  const sine = Math.sin((lat * Math.PI) / 180);
  return { x: (lng / 360) * scale, y: (-Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * scale };
}

/** Gathers what would overlap on the map. The first of each group gives its place. */
export function groupMarkers<Item extends { position: DesktopMapPosition }>(
  items: readonly Item[],
  { zoom, radius, maxZoom }: GroupOptions,
): Group<Item>[] {
  if (zoom > maxZoom) return items.map((item) => ({ center: item.position, items: [item] }));
  const groups: (Group<Item> & { x: number; y: number })[] = [];
  for (const item of items) {
    const { x, y } = toPixel(item.position, zoom);
    const near = groups.find((group) => Math.hypot(group.x - x, group.y - y) <= radius);
    if (near) near.items.push(item);
    else groups.push({ center: item.position, items: [item], x, y });
  }
  return groups.map(({ center, items: members }) => ({ center, items: members }));
}
