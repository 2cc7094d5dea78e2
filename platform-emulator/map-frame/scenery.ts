/*
 * Turns the map's data into paths and spots in kilometres, which can be drawn at any scale. Land,
 * lakes, rivers and motorways are converted at once, while the detail of fields, forests, blocks
 * and roads is made square by square when it is first asked for, and then kept. Roads are sorted
 * into squares beforehand, so that a square finds its own by key. Where forests and parks lie is
 * computed from the place alone, so the same spot gives the same answer each time.
 */
import { type Ground, layGround } from "./ground";
import type { LngLat, MapData } from "./map-data";
import { curveThrough, type Spot, toSpot } from "./plane";
import { createMesh, type StreetMesh, share } from "./street-mesh";

/** Everything on the map as lines and areas that can be drawn at any scale. They are measured in kilometres. */
export type Scenery = ReturnType<typeof buildScenery>;

/** What lies in one square of the map. Drawn together, so that nothing out of sight costs time. */
type Square = { forests: Path2D; fields: Path2D; blocks: Path2D; parks: Path2D; roads: Path2D };

export const SQUARE_KM = 20;
/** From far away, forests are as coarse as this. */
const FAR_FOREST_KM = 9;
/**
 * The salt gives forests and parks patterns of their own. The share sets the threshold: forest is
 * where the computed height exceeds 0.73.
 */
const FOREST = { widthKm: 16, share: 0.27, salt: 5 };
const PARK = { widthKm: 1.7, share: 0.13, salt: 9 };

const spotsOf = (path: readonly LngLat[]) => path.map(([lng, lat]) => toSpot({ lng, lat }));

function addLine(path: Path2D, spots: readonly Spot[], isClosed = false): void {
  for (const [index, { x, y }] of spots.entries()) {
    if (index === 0) path.moveTo(x, y);
    else path.lineTo(x, y);
  }
  if (isClosed) path.closePath();
}

function draw(lines: readonly Spot[][], isClosed = false): Path2D {
  const path = new Path2D();
  for (const line of lines) addLine(path, line, isClosed);
  return path;
}

/** Whether a spot lies in one of the patches that cover a share of the land. */
function isInPatch({ x, y }: Spot, patch: typeof FOREST): boolean {
  const [column, row] = [x / patch.widthKm, y / patch.widthKm];
  // Rounding down keeps the remainders between 0 and 1 west and north of the middle too, where
  // columns and rows are negative.
  const [left, top] = [Math.floor(column), Math.floor(row)];
  // Flat at both ends, so patches run on without a crease from one cell to the next: 0.25 becomes
  // about 0.16, and 0.5 stays 0.5.
  const soft = (value: number) => value * value * (3 - 2 * value);
  const [right, low] = [soft(column - left), soft(row - top)];
  const at = (besides: number, below: number) => share(left + besides, top + below, patch.salt);
  // Blends the numbers at the cell's four corners, first from left to right, then from top to
  // bottom. Neighbouring cells share corners, so their heights agree along the common side.
  const height =
    (at(0, 0) * (1 - right) + at(1, 0) * right) * (1 - low) + (at(0, 1) * (1 - right) + at(1, 1) * right) * low;
  return height > 1 - patch.share;
}

const squareKey = (column: number, row: number) => `${column} ${row}`;

export function buildScenery(data: MapData) {
  const doors = new Map(data.doors.map(([corner, lng, lat]) => [corner, toSpot({ lng, lat })]));
  const ground = layGround(data.towns, doors);
  const roads = new Map<string, Spot[][]>();
  for (const corners of data.roads) {
    for (const [index, corner] of corners.entries()) {
      const from = corners[index - 1];
      // Compared with undefined, since a corner's number could be 0. The first corner has nothing
      // before it and only starts the line.
      if (from === undefined) continue;
      const [start, end] = [ground.spotOf(from), ground.spotOf(corner)];
      // A piece belongs to the square in which it starts and is drawn there whole, even where it
      // crosses the edge. One from x 19 to x 21 is found in column 0 only.
      const key = squareKey(Math.floor(start.x / SQUARE_KM), Math.floor(start.y / SQUARE_KM));
      const near = roads.get(key);
      if (near) near.push([start, end]);
      else roads.set(key, [[start, end]]);
    }
  }
  const squares = new Map<string, Square>();
  const farForests = createMesh(FAR_FOREST_KM, 31);
  let forests: Path2D | undefined;

  return {
    land: draw(data.land.map(spotsOf), true),
    country: draw(data.country.map(spotsOf), true),
    lakes: draw(
      data.lakes.map((path) => curveThrough(spotsOf(path))),
      true,
    ),
    rivers: data.rivers.map(({ name, widthKm, path }) => {
      const spots = curveThrough(spotsOf(path));
      return { name, widthKm, spots, path: draw([spots]) };
    }),
    motorways: data.motorways.map(({ name, path }) => {
      const spots = curveThrough(spotsOf(path));
      return { name, spots, path: draw([spots]) };
    }),
    towns: data.towns
      .map((town) => ({ ...town, spot: toSpot({ lng: town.at[0], lat: town.at[1] }) }))
      .sort((one, other) => other.radiusKm - one.radiusKm),
    streets: data.streets.map(({ name, corners }) => ({ name, spots: corners.map(ground.spotOf) })),
    /** All forests of the country, for maps that show much of it. */
    get forests(): Path2D {
      // Made on first use, as it goes through blocks in an area of 800 by 900 km.
      forests ??= drawForests(farForests, { x: -400, y: -480 }, { x: 400, y: 420 });
      return forests;
    },
    squareAt(column: number, row: number): Square {
      const key = squareKey(column, row);
      // The roads are turned into a path only when the square is not known yet. A square without
      // roads gets an empty path.
      const square = squares.get(key) ?? drawSquare(ground, column, row, draw(roads.get(key) ?? []));
      squares.set(key, square);
      return square;
    },
  };
}

function drawForests(mesh: StreetMesh, from: Spot, to: Spot): Path2D {
  // A block is forest as a whole or not at all, decided by its middle.
  const blocks = mesh.blocksIn(from, to).filter((block) => isInPatch(mesh.middleOf(block), FOREST));
  return draw(
    blocks.map((block) => mesh.cornersOf(block).map(mesh.spotOf)),
    true,
  );
}

function drawSquare({ streets, fields, built }: Ground, column: number, row: number, roads: Path2D): Square {
  const from = { x: column * SQUARE_KM, y: row * SQUARE_KM };
  const to = { x: from.x + SQUARE_KM, y: from.y + SQUARE_KM };
  const blocksOf = (mesh: StreetMesh) =>
    mesh.blocksIn(from, to).filter((block) => {
      const { x, y } = mesh.middleOf(block);
      // The mesh also returns blocks from around the square. Taking the lower edges in and leaving
      // the upper ones out gives each block to one square: a middle at x 20 belongs to column 1,
      // not to column 0. Outlines may still reach over the edge.
      return x >= from.x && x < to.x && y >= from.y && y < to.y;
    });
  const outline = (mesh: StreetMesh, blocks: number[]) =>
    draw(
      blocks.map((block) => mesh.cornersOf(block).map(mesh.spotOf)),
      true,
    );
  const land = blocksOf(fields);
  // The street mesh has no end, so only blocks that count as built are kept.
  const town = blocksOf(streets).filter((block) => built.has(block));
  // Forests are also among the fields, and parks among the blocks, so they show only if painted
  // after them.
  return {
    fields: outline(fields, land),
    forests: outline(
      fields,
      land.filter((block) => isInPatch(fields.middleOf(block), FOREST)),
    ),
    blocks: outline(streets, town),
    parks: outline(
      streets,
      town.filter((block) => isInPatch(streets.middleOf(block), PARK)),
    ),
    roads,
  };
}
