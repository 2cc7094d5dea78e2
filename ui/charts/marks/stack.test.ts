/*
 * Lays out small tables of series and compares the intervals with fixed numbers. Tables are
 * flattened to entries first, and results are read back in entry order, whatever order the series
 * were stacked in. Two further tests cover refused input and the bars at the outer ends.
 */
import { describe, expect, it } from "vitest";
import { type StackOptions, stackCornerSides, stackLayout } from "./stack";

/** Series by name, each with its values at the positions 0, 1, 2. */
function entries(table: Record<string, readonly number[]>) {
  // Goes through one series after another and numbers the entries last, so each index is unique
  // across the whole table.
  return Object.entries(table)
    .flatMap(([series, values]) => values.map((value, position) => ({ series, position, value })))
    .map((entry, index) => ({ ...entry, index }));
}

/**
 * Negative zero becomes plain zero, since `toEqual` tells the two apart.
 */
const rounded = (value: number) => Math.round(value * 1000) / 1000 || 0;

describe("stacks", () => {
  // `stacked` lists the positions of the first series, then those of the next. In the wiggle case
  // the second position has weighted slope 3 over total 4, so its baseline is -0.75; lifting the
  // stream to zero puts the feet of `a` at 0.75 and 0.
  const cases: { name: string; table: Record<string, number[]>; options?: StackOptions; stacked: number[][] }[] = [
    {
      name: "up and down from zero",
      table: { a: [3], b: [-2], c: [1] },
      stacked: [
        [0, 3],
        [-2, 0],
        [3, 4],
      ],
    },
    {
      name: "to a whole",
      table: { a: [1, 0], b: [3, 0] },
      options: { offset: "normalize" },
      stacked: [
        [0, 0.25],
        [0, 0],
        [0.25, 1],
        [0, 0],
      ],
    },
    {
      name: "around the middle",
      table: { a: [2], b: [2] },
      options: { offset: "center" },
      stacked: [
        [-2, 0],
        [0, 2],
      ],
    },
    {
      name: "streams that hardly bend",
      table: { a: [1, 1], b: [1, 3] },
      options: { offset: "wiggle" },
      stacked: [
        [0.75, 1.75],
        [0, 1],
        [1.75, 2.75],
        [1, 4],
      ],
    },
    {
      name: "around an anchor",
      table: { a: [2], b: [3] },
      options: { anchor: { series: "b", value: 10 } },
      stacked: [
        [8, 10],
        [10, 13],
      ],
    },
    {
      name: "largest first",
      table: { a: [1], b: [3] },
      options: { order: "descending" },
      stacked: [
        [3, 4],
        [0, 3],
      ],
    },
    {
      name: "listed first, then turned",
      table: { a: [1], b: [2], c: [4] },
      options: { order: ["c"], reverse: true },
      stacked: [
        [2, 3],
        [0, 2],
        [3, 7],
      ],
    },
    {
      name: "early ones inside",
      table: { a: [5, 1], b: [1, 5], c: [2, 3] },
      options: { order: "inside-out" },
      stacked: [
        [2, 7],
        [3, 4],
        [7, 8],
        [4, 9],
        [0, 2],
        [0, 3],
      ],
    },
  ];
  it.each(cases)("$name", ({ table, options, stacked }) => {
    const layout = stackLayout(entries(table), options);
    expect([...layout.values()].map(({ start, end }) => [rounded(start), rounded(end)])).toEqual(stacked);
  });

  it("refuses two values at one place, and anchors below zero", () => {
    // Different indexes at the same position and series, which is what the duplicate check
    // refuses.
    const twice = [0, 1].map((index) => ({ index, position: "May", series: "a", value: 1 }));
    expect(() => stackLayout(twice)).toThrow("duplicate May / a");
    expect(() => stackLayout(entries({ a: [-1] }), { anchor: { series: "a", value: 0 } })).toThrow("nonnegative");
  });

  it("finds the bars at the outer ends", () => {
    // `a` and `b` pile up to 5 and `d` hangs down to -1, so `b` has the upper end and `d` the
    // lower; `c` has no height.
    const data = { positions: [0, 0, 0, 0], values: [2, 3, 0, -1], series: ["a", "b", "c", "d"] };
    expect([...stackCornerSides(data, {})]).toEqual([
      [1, { start: false, end: true }],
      [3, { start: true, end: false }],
    ]);
    // Centered, the stack runs one way from -3 to 3, so just its last bar `d` is marked.
    expect([...stackCornerSides({ ...data, values: [2, 3, 0, 1] }, { offset: "center" }).keys()]).toEqual([3]);
  });
});
