import type { MapTown } from "./map-data";
import { distance, type Spot, toSpot } from "./plane";
import { createMesh, share } from "./street-mesh";

const BLOCK_KM = 0.62;
const FIELD_KM = 4 * BLOCK_KM;
/** Corners of fields are told from those of streets by their numbers. */
export const FIRST_FIELD_CORNER = 2 ** 28;

export type Ground = ReturnType<typeof layGround>;

/** The country as towns divide it: streets around their blocks, and the sides of the fields between the towns. */
export function layGround(towns: readonly MapTown[], doors: ReadonlyMap<number, Spot>) {
  const streets = createMesh(BLOCK_KM, 7, doors);
  const fields = createMesh(FIELD_KM, 23);
  const built = new Set([...doors.keys()].flatMap(streets.blocksAt));
  for (const { at, radiusKm } of towns) {
    const center = toSpot({ lng: at[0], lat: at[1] });
    const from = { x: center.x - radiusKm, y: center.y - radiusKm };
    for (const block of streets.blocksIn(from, { x: center.x + radiusKm, y: center.y + radiusKm })) {
      // Towns have no straight edge.
      const reach = radiusKm * (0.8 + 0.2 * share(block, 0, 3));
      if (distance(streets.middleOf(block), center) < reach) built.add(block);
    }
  }
  return {
    streets,
    fields,
    built,
    isBuilt: (spot: Spot) => built.has(streets.blockAt(spot)),
    isStreetCorner: (corner: number) => streets.blocksAt(corner).some((block) => built.has(block)),
    spotOf: (corner: number) =>
      corner < FIRST_FIELD_CORNER ? streets.spotOf(corner) : fields.spotOf(corner - FIRST_FIELD_CORNER),
  };
}
