/*
 * Works out the angles of pie slices in proportion to their values. Options are checked first,
 * then usable values are collected, ordered if asked, and given intervals between the start and
 * end angle. The result comes back in the order of the data, each slice with its datum's fields
 * and its place around the pie.
 */
import { type Channel, readChannel } from "../marks/channels";
import { proportionalIntervals } from "./proportional-intervals";

const CIRCLE = 2 * Math.PI;
const TOLERANCE = 1e-9;

type PieOptions<Datum> = {
  value: Channel<Datum>;
  startAngle?: number;
  endAngle?: number;
  /** Between two slices, in radians. */
  gapAngle?: number;
  /** What the slices are ordered by; without it and `order` they keep the order of the data. */
  orderBy?: Channel<Datum>;
  order?: "ascending" | "descending";
};

/**
 * These fields replace those of the same name in the datum. `index` is the place around the pie,
 * `sourceIndexes` the place in the data; `padAngle` is 0 since gaps are already in the angles.
 */
export type PieSlice<Datum> = Datum & {
  value: number;
  index: number;
  fraction: number;
  startAngle: number;
  endAngle: number;
  angle: number;
  padAngle: 0;
  source: readonly [Datum];
  sourceIndexes: readonly [number];
};

/** Turns values into the slices of a pie. */
export function pieLayout<Datum>(data: readonly Datum[], options: PieOptions<Datum>): PieSlice<Datum>[] {
  const { startAngle = 0, endAngle = CIRCLE, gapAngle = 0, orderBy, order } = options;
  if (!Number.isFinite(startAngle) || !Number.isFinite(endAngle)) throw new TypeError("pie: angles must be finite");
  if (!(gapAngle >= 0 && Number.isFinite(gapAngle)))
    throw new TypeError("pie: gap angle must be nonnegative and finite");
  const sweep = Math.abs(endAngle - startAngle);
  if (!(sweep <= CIRCLE + TOLERANCE)) throw new TypeError("pie: angular sweep must be no greater than 2π");

  // Read by data index, not slice index, since unusable values are skipped; without `orderBy` the
  // value itself ranks.
  const ranks = readChannel(data, orderBy ?? options.value);
  const slices = readChannel(data, options.value).flatMap((value, index) => {
    if (typeof value !== "number" || !Number.isFinite(value)) return [];
    if (value < 0) throw new TypeError(`pie: value at index ${index} must be nonnegative`);
    return [{ value, index }];
  });
  // A shallow copy, so `indexOf` below still finds the same objects.
  const ordered = [...slices];
  if (orderBy || order) {
    const direction = order === "descending" ? -1 : 1;
    ordered.sort((one, other) => direction * compare(ranks[one.index], ranks[other.index]));
  }
  const intervals = proportionalIntervals(
    ordered.map(({ value }) => value),
    {
      start: startAngle,
      end: endAngle,
      gap: gapAngle,
      // Around a whole circle the last slice has the first one as its neighbour.
      gapAfterLast: Math.abs(sweep - CIRCLE) < TOLERANCE,
    },
  );
  return slices.map((slice) => {
    // With values 1 and 3 in descending order, the first datum gets place 1 and the second place
    // 0.
    const place = ordered.indexOf(slice);
    const { fraction = 0, start = 0, end = 0 } = intervals[place] ?? {};
    const datum = data[slice.index] as Datum;
    return {
      ...datum,
      value: slice.value,
      index: place,
      fraction,
      startAngle: start,
      endAngle: end,
      angle: (start + end) / 2,
      padAngle: 0,
      source: [datum],
      sourceIndexes: [slice.index],
    };
  });
}

function compare(one: unknown, other: unknown): number {
  // Other kinds are compared as numbers, so dates work too.
  if (typeof one === "string" && typeof other === "string") return one.localeCompare(other);
  return Number(one) - Number(other);
}
