import type { Spot } from "./plane";

/**
 * Blocks as irregular as those of grown towns, without end in every direction. Nothing of it is kept: a block and a corner are numbers
 * that tell where they lie. Each corner joins three sides.
 */
export type StreetMesh = ReturnType<typeof createMesh>;

const ROW_HEIGHT = Math.sqrt(3) / 2;
/** How far the middles of blocks are pushed, and how far a corner may follow them, as shares of a block. */
const PUSH = 0.9;
const REACH = 0.2;
/** Blocks are numbered by row and column, from far outside the map on. */
const EDGE = 4096;

/** A number from 0 to 1 that is always the same for the same place. */
export function share(column: number, row: number, salt: number): number {
  let hash = Math.imul(column, 374_761_393) + Math.imul(row, 668_265_263) + Math.imul(salt, 1_013_904_223);
  hash = Math.imul(hash ^ (hash >>> 13), 1_274_126_177);
  hash = Math.imul(hash ^ (hash >>> 15), 2_246_822_519);
  return ((hash ^ (hash >>> 16)) >>> 0) / 2 ** 32;
}

/** Corners that are `moved` lie at the door of somebody known. */
export function createMesh(blockKm: number, salt: number, moved: ReadonlyMap<number, Spot> = new Map()) {
  const blockId = (column: number, row: number) => (column + EDGE) * 2 * EDGE + row + EDGE;
  const placeOf = (block: number) => [Math.floor(block / (2 * EDGE)) - EDGE, (block % (2 * EDGE)) - EDGE] as const;
  /** Between three blocks: this one, the next in its row and the one below both, or above them from the other side. */
  const cornerId = (column: number, row: number, isFar: 0 | 1) => blockId(column, row) * 2 + isFar;

  const middle = (column: number, row: number): Spot => ({
    x: (column + row / 2 + (share(column, row, salt) - 0.5) * PUSH) * blockKm,
    y: (row * ROW_HEIGHT + (share(column, row, salt + 1) - 0.5) * PUSH) * blockKm,
  });

  /** As far from its three blocks as can be. */
  function spotOf(corner: number): Spot {
    const known = moved.get(corner);
    if (known) return known;
    const [column, row] = placeOf(corner >>> 1);
    const a = corner & 1 ? middle(column + 1, row + 1) : middle(column, row);
    const [b, c] = [middle(column + 1, row), middle(column, row + 1)];
    const center = { x: (a.x + b.x + c.x) / 3, y: (a.y + b.y + c.y) / 3 };
    const [bx, by, cx, cy] = [b.x - a.x, b.y - a.y, c.x - a.x, c.y - a.y];
    const [bb, cc, area] = [bx * bx + by * by, cx * cx + cy * cy, 2 * (bx * cy - by * cx)];
    const [x, y] = [a.x + (cy * bb - by * cc) / area - center.x, a.y + (bx * cc - cx * bb) / area - center.y];
    const scale = Math.min(1, (REACH * blockKm) / Math.hypot(x, y));
    return { x: center.x + x * scale, y: center.y + y * scale };
  }

  function blockAt({ x, y }: Spot): number {
    const row = Math.round(y / blockKm / ROW_HEIGHT);
    return blockId(Math.round(x / blockKm - row / 2), row);
  }

  /** In their order around the block. */
  function cornersOf(block: number): number[] {
    const [column, row] = placeOf(block);
    return [
      cornerId(column, row, 0),
      cornerId(column - 1, row, 1),
      cornerId(column - 1, row, 0),
      cornerId(column - 1, row - 1, 1),
      cornerId(column, row - 1, 0),
      cornerId(column, row - 1, 1),
    ];
  }

  return {
    spotOf,
    blockAt,
    cornersOf,
    /** Every block whose middle may lie in a rectangle. */
    blocksIn(from: Spot, to: Spot): number[] {
      const blocks: number[] = [];
      const lastRow = Math.ceil(to.y / blockKm / ROW_HEIGHT) + 1;
      for (let row = Math.floor(from.y / blockKm / ROW_HEIGHT) - 1; row <= lastRow; row++) {
        const lastColumn = Math.ceil(to.x / blockKm - row / 2) + 1;
        for (let column = Math.floor(from.x / blockKm - row / 2) - 1; column <= lastColumn; column++) {
          blocks.push(blockId(column, row));
        }
      }
      return blocks;
    },
    middleOf: (block: number) => middle(...placeOf(block)),
    /** Where the sides that meet at a corner lead to. */
    neighboursOf(corner: number): number[] {
      const [column, row] = placeOf(corner >>> 1);
      return corner & 1
        ? [cornerId(column, row, 0), cornerId(column + 1, row, 0), cornerId(column, row + 1, 0)]
        : [cornerId(column, row, 1), cornerId(column - 1, row, 1), cornerId(column, row - 1, 1)];
    },
    /** The blocks that meet at a corner. */
    blocksAt(corner: number): number[] {
      const [column, row] = placeOf(corner >>> 1);
      return [
        corner & 1 ? blockId(column + 1, row + 1) : blockId(column, row),
        blockId(column + 1, row),
        blockId(column, row + 1),
      ];
    },
    nearestCorner(spot: Spot): number {
      const [column, row] = placeOf(blockAt(spot));
      let [nearest, least] = [0, Number.POSITIVE_INFINITY];
      for (let near = -1; near <= 1; near++) {
        for (let beside = -1; beside <= 1; beside++) {
          for (const corner of cornersOf(blockId(column + beside, row + near))) {
            const { x, y } = spotOf(corner);
            const away = Math.hypot(x - spot.x, y - spot.y);
            if (away < least) [nearest, least] = [corner, away];
          }
        }
      }
      return nearest;
    },
  };
}
