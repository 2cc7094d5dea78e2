/*
 * Computes where each value starts and ends when series are stacked at shared positions. Entries
 * become a table with a row for each series, the rows are put in stacking order, and an offset or
 * an anchor turns them into intervals, handed back by entry index. Mark data first loses its
 * unusable values but keeps its original indexes. The search for outer bars works out the order
 * again, so it must use the same options as the layout.
 */
import { isPositionValue } from "../scales/scale";
import { distinctValues, sameValue, valueKey, valueText } from "../scene/value-text";
import {
  type Interval,
  moved,
  type StackOffset,
  type StackRows,
  stackCentered,
  stackDiverging,
  stackNormalized,
  stackUp,
  stackWiggling,
} from "./stack-offsets";

export type StackOptions = {
  /** Series from the baseline outwards: listed ones first, or by their size. */
  order?: readonly unknown[] | "ascending" | "descending" | "inside-out";
  reverse?: boolean;
  /**
   * Not read when there is an anchor; left out, it means the same as diverging.
   */
  offset?: StackOffset;
  /** Holds the foot of one series at a value; the others lie around it. */
  anchor?: { series: unknown; value: number };
};

/**
 * `index` is the key of the layout's result, so it must be unique, but numbers may be missing in
 * between.
 */
export type StackEntry = { index: number; position: unknown; value: number; series: unknown };

const sum = (values: readonly number[]) => values.reduce((total, value) => total + value, 0);

/** Where each entry begins and ends on the stack of its position. */
export function stackLayout(entries: readonly StackEntry[], options: StackOptions = {}): Map<number, Interval> {
  if (entries.length === 0) return new Map();
  const { series, rows, cellOf } = stackRows(entries);
  const { anchor, offset } = options;
  // With an anchor the series simply pile up, and a negative value would run back over the one
  // before.
  if (anchor && entries.some(({ value }) => value < 0)) {
    throw new TypeError("A stack anchor requires nonnegative values");
  }
  // Holds row numbers from the baseline outwards: for a, b, c with `c` listed first and the whole
  // then reversed, it is [1, 0, 2].
  const order = stackSeriesOrderWithInsideOut(series, rows, options);
  const ordered = order.map((place) => rows[place] ?? []);
  const stacked = anchor
    ? anchored(
        stackUp(ordered),
        order.map((place) => series[place]),
        anchor,
      )
    : stack(ordered, offset);
  return new Map(
    entries.map((entry) => {
      const [row, position] = cellOf(entry);
      // `stacked` follows the stacking order, so with [1, 0, 2] the interval of row 0 is at place
      // 1.
      return [entry.index, stacked[order.indexOf(row)]?.[position] ?? { start: 0, end: 0 }];
    }),
  );
}

function stack(rows: StackRows<number>, offset: StackOffset | undefined): Interval[][] {
  if (offset === "normalize") return stackNormalized(rows);
  if (offset === "center") return stackCentered(rows);
  return offset === "wiggle" ? stackWiggling(rows) : stackDiverging(rows);
}

/**
 * Moves each position by its own distance, so the held series starts at the same value everywhere.
 * With a = 2 and b = 3, `b` starts at 2; held at 10, both move by 8 to [8, 10] and [10, 13]. An
 * unknown series leaves the rows as they are.
 */
function anchored(rows: Interval[][], series: readonly unknown[], anchor: NonNullable<StackOptions["anchor"]>) {
  const held = rows[series.findIndex((value) => sameValue(value, anchor.series))];
  return held ? moved(rows, (position) => anchor.value - (held[position]?.start ?? 0)) : rows;
}

/** The values as a table of series and positions; what is missing is zero. */
function stackRows(entries: readonly StackEntry[]) {
  const positions = distinctValues(entries.map(({ position }) => position)).map(valueKey);
  const series = distinctValues(entries.map((entry) => entry.series));
  const positionPlaces = new Map(positions.map((key, index) => [key, index]));
  const seriesPlaces = new Map(series.map((value, index) => [valueKey(value), index]));
  const cellOf = (entry: StackEntry): [number, number] => [
    seriesPlaces.get(valueKey(entry.series)) ?? 0,
    positionPlaces.get(valueKey(entry.position)) ?? 0,
  ];
  const rows = series.map(() => positions.map(() => 0));
  // A zero in the table may be a real value or a missing one, so filled cells are remembered
  // apart.
  const filled = new Set<string>();
  for (const entry of entries) {
    const [row, position] = cellOf(entry);
    if (filled.has(`${row} ${position}`)) {
      const where = `${valueText(entry.position)} / ${valueText(entry.series)}`;
      throw new TypeError(`A stack requires at most one value for each position and series; duplicate ${where}`);
    }
    filled.add(`${row} ${position}`);
    const cells = rows[row];
    if (cells) cells[position] = entry.value;
  }
  return { series, rows, cellOf };
}

/** The places of the series from the baseline outwards. */
function stackSeriesOrder(series: readonly unknown[], rows: StackRows<number>, { order }: StackOptions): number[] {
  const places = series.map((_, place) => place);
  if (order === "ascending" || order === "descending") {
    // Absolute values, so a negative series counts by its height; equal sizes keep their order, as
    // the sort is stable.
    const sizes = rows.map((row) => sum(row.map(Math.abs)));
    const direction = order === "ascending" ? 1 : -1;
    return places.sort((one, other) => direction * ((sizes[one] ?? 0) - (sizes[other] ?? 0)));
  }
  if (!Array.isArray(order)) return places;
  const listed = distinctValues(order)
    .map((value) => series.findIndex((other) => sameValue(value, other)))
    .filter((place) => place >= 0);
  return [...listed, ...places.filter((place) => !listed.includes(place))];
}

/** The same, also for streams whose early series lie inside. */
function stackSeriesOrderWithInsideOut(
  series: readonly unknown[],
  rows: StackRows<number>,
  options: StackOptions,
): number[] {
  const order = options.order === "inside-out" ? insideOut(rows) : stackSeriesOrder(series, rows, options);
  return options.reverse ? order.reverse() : order;
}

/**
 * Sorts the series by where they first peak and gives each to the side with the smaller sum so
 * far, the lower one on a tie. With sums 6, 6, 5 for a, b, c in that order, `a` goes lower, `b`
 * upper and `c` lower.
 */
function insideOut(rows: StackRows<number>): number[] {
  const peaks = rows.map((row) => row.indexOf(Math.max(...row)));
  const byPeak = rows.map((_, place) => place).sort((one, other) => (peaks[one] ?? 0) - (peaks[other] ?? 0));
  const upper: number[] = [];
  const lower: number[] = [];
  let upperSum = 0;
  let lowerSum = 0;
  for (const place of byPeak) {
    const total = sum(rows[place] ?? []);
    if (upperSum < lowerSum) {
      upperSum += total;
      upper.push(place);
    } else {
      lowerSum += total;
      lower.push(place);
    }
  }
  // The lower side is read backwards so its earliest peaks lie next to the upper side: c, a, b.
  return [...lower.reverse(), ...upper];
}

type StackedData = {
  positions: readonly unknown[];
  values: readonly (number | undefined)[];
  series: readonly unknown[];
};

/**
 * Without a series of its own, a datum gets its index and stacks on the others, or the shared name
 * `value`, where two data at one position are refused as duplicates.
 */
function stackEntries({ positions, values, series }: StackedData, fallback: "value" | "index"): StackEntry[] {
  return values.flatMap((value, index) => {
    const position = positions[index];
    if (value === undefined || !isPositionValue(position)) return [];
    const own = series[index] ?? (fallback === "index" ? index : "value");
    return [{ index, position, value, series: own }];
  });
}

/** The intervals of a mark's data. Data without a series stack on each other (bars) or are one series (areas). */
export function stackIntervals(data: StackedData, options: StackOptions, fallback: "value" | "index") {
  const stacked = stackLayout(stackEntries(data, fallback), options);
  return {
    starts: data.values.map((_, index) => stacked.get(index)?.start),
    ends: data.values.map((_, index) => stacked.get(index)?.end),
  };
}

export type OuterEnds = { start: boolean; end: boolean };

/** Which bars stand at the outer ends of their stack, and with which of their own ends. */
export function stackCornerSides(data: StackedData, options: StackOptions): Map<number, OuterEnds> {
  const entries = stackEntries(data, "index");
  const stacked = stackLayout(entries, options);
  const { series, rows } = stackRows(entries);
  const order = stackSeriesOrderWithInsideOut(series, rows, options).map((place) => valueKey(series[place]));
  // Only then can a stack grow from zero in both directions and have two outer ends; otherwise it
  // has a foot and one far end.
  const bothWays = !options.anchor && (options.offset === undefined || options.offset === "diverging");
  const sides = new Map<number, OuterEnds>();

  const columns = new Map<string, StackEntry[]>();
  for (const entry of entries) {
    const key = valueKey(entry.position);
    columns.set(key, [...(columns.get(key) ?? []), entry]);
  }
  for (const column of columns.values()) {
    const bars = column
      .sort((one, other) => order.indexOf(valueKey(one.series)) - order.indexOf(valueKey(other.series)))
      .map(({ index }) => ({ index, ...(stacked.get(index) ?? { start: 0, end: 0 }) }));
    const highest = Math.max(...bars.flatMap(({ start, end }) => [start, end]));
    const lowest = Math.min(...bars.flatMap(({ start, end }) => [start, end]));
    const foot = bars[0]?.start ?? 0;
    // The way from the foot to the last end. When that is zero, as for 2 and -2 around the middle,
    // the side reaching further from the foot decides: 2 above against 0 below gives 2.
    const rise = (bars.at(-1)?.end ?? 0) - foot || highest - foot - (foot - lowest);
    const mark = (extreme: number) => {
      // Of several bars that reach the end, the one that can be seen.
      const reaching = bars.filter(({ start, end }) => start === extreme || end === extreme);
      const bar = reaching.find(({ start, end }) => start !== end) ?? reaching.at(-1);
      if (!bar) return;
      const known = sides.get(bar.index) ?? { start: false, end: false };
      // A bar down from zero runs from -1 to 0, so its outer end is its start.
      sides.set(bar.index, bar.end === extreme ? { ...known, end: true } : { ...known, start: true });
    };
    if (bothWays ? highest > 0 : rise >= 0) mark(highest);
    if (bothWays ? lowest < 0 : rise < 0) mark(lowest);
  }
  return sides;
}
