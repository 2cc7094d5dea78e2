export type Interval = { start: number; end: number };
/** For each series, a value or an interval at each position. */
export type StackRows<Cell> = readonly (readonly Cell[])[];

export type StackOffset = "normalize" | "center" | "wiggle" | "diverging";

/** Puts each series on the one before, from a baseline for each position. */
export function stackUp(rows: StackRows<number>, baseline: (position: number) => number = () => 0): Interval[][] {
  const tops = (rows[0] ?? []).map((_, position) => baseline(position));
  return rows.map((row) =>
    row.map((value, position) => {
      const start = tops[position] ?? 0;
      tops[position] = start + value;
      return { start, end: start + value };
    }),
  );
}

/** Fills the stack to one at every position. */
export function stackNormalized(rows: StackRows<number>): Interval[][] {
  const totals = positionTotals(rows);
  return stackUp(rows.map((row) => row.map((value, position) => (totals[position] ? value / totals[position] : 0))));
}

/** Centers every position around zero. */
export function stackCentered(rows: StackRows<number>): Interval[][] {
  const totals = positionTotals(rows);
  return stackUp(rows, (position) => -(totals[position] ?? 0) / 2);
}

/** Positive values go up from zero, negative ones down. */
export function stackDiverging(rows: StackRows<number>): Interval[][] {
  const above = (rows[0] ?? []).map(() => 0);
  const below = [...above];
  return rows.map((row) =>
    row.map((value, position) => {
      if (value === 0) return { start: 0, end: 0 };
      const side = value > 0 ? above : below;
      const from = side[position] ?? 0;
      const to = from + value;
      side[position] = to;
      return { start: Math.min(from, to), end: Math.max(from, to) };
    }),
  );
}

/** Streams that bend as little as they can: the baseline answers the weighted slopes of the layers. */
export function stackWiggling(rows: StackRows<number>): Interval[][] {
  const baselines = [0];
  for (let position = 1; position < (rows[0]?.length ?? 0); position++) {
    let below = 0;
    let weighted = 0;
    let total = 0;
    for (const row of rows) {
      const value = row[position] ?? 0;
      const change = value - (row[position - 1] ?? 0);
      weighted += (below + change / 2) * value;
      below += change;
      total += value;
    }
    baselines.push((baselines[position - 1] ?? 0) - (total ? weighted / total : 0));
  }
  const stacked = stackUp(rows, (position) => baselines[position] ?? 0);
  // The whole stream moves up or down until it rests on zero.
  const lowest = Math.min(...stacked.flat().flatMap(({ start, end }) => [start, end]));
  return moved(stacked, () => -lowest);
}

export function moved(rows: StackRows<Interval>, by: (position: number) => number): Interval[][] {
  return rows.map((row) =>
    row.map(({ start, end }, position) => ({ start: start + by(position), end: end + by(position) })),
  );
}

function positionTotals(rows: StackRows<number>): number[] {
  return (rows[0] ?? []).map((_, position) => rows.reduce((sum, row) => sum + (row[position] ?? 0), 0));
}
