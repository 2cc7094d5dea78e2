import type { LngLat, MapData } from "./map-data";

/** The small streets of a town and its parks: the blocks between them, as irregular as grown towns are. */
export type StreetMesh = { blocks: LngLat[][]; parks: ReadonlySet<LngLat[]> };

const BLOCK_KM = 0.62;
const KM_PER_DEGREE = 111.32;
const ROW_HEIGHT = Math.sqrt(3) / 2;
const PARK_SHARE = 0.05;

/** A number from 0 to 1 that is always the same for the same place. */
function share(column: number, row: number, salt: number): number {
  const value = Math.sin(column * 127.1 + row * 311.7 + salt * 74.7) * 43_758.5453;
  return value - Math.floor(value);
}

/** Corners lie like those of a honeycomb, each pushed its own way. */
export function buildStreetMesh({ at: [lng, lat], radiusKm }: MapData["towns"][number]): StreetMesh {
  const salt = lng * 10 + lat;
  const scale = Math.cos((lat * Math.PI) / 180);
  const steps = Math.ceil(radiusKm / BLOCK_KM / ROW_HEIGHT) + 1;
  const blocks: LngLat[][] = [];
  const parks = new Set<LngLat[]>();

  /** The corner nearest to a point of the grid, in kilometres around the town's centre. */
  const corner = (x: number, y: number): LngLat => {
    const [column, row] = [Math.round(x * 12), Math.round(y * 12)];
    const push = (index: number) => (share(column, row, salt + index) - 0.5) * 0.5;
    return [x + push(1), y + push(2)];
  };
  const toDegrees = ([x, y]: LngLat): LngLat => [
    lng + (x * BLOCK_KM) / KM_PER_DEGREE / scale,
    lat + (y * BLOCK_KM) / KM_PER_DEGREE,
  ];

  for (let row = -steps; row <= steps; row++) {
    for (let column = -steps; column <= steps; column++) {
      const [x, y] = [column + (row % 2 === 0 ? 0 : 0.5), row * ROW_HEIGHT];
      if (Math.hypot(x, y) * BLOCK_KM > radiusKm * (0.82 + 0.18 * share(column, row, salt))) continue;
      const corners = Array.from({ length: 6 }, (_, index) => {
        const angle = ((index + 0.5) * Math.PI) / 3;
        return toDegrees(corner(x + Math.cos(angle) / Math.sqrt(3), y + Math.sin(angle) / Math.sqrt(3)));
      });
      blocks.push(corners);
      if (share(column, row, salt + 3) < PARK_SHARE) parks.add(corners);
    }
  }
  return { blocks, parks };
}
