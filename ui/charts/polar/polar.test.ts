/*
 * Checks the polar geometry from the bottom up: dividing a stretch by weights, turning data into
 * slices, placing slices in a chart and drawing the outline of an arc. The expected numbers can be
 * worked out by hand from the inputs. The chart test runs the whole path through `layoutChart`, so
 * it also covers center, inset and radius ratio.
 */
import { describe, expect, it } from "vitest";
import { layoutChart } from "../layout/layout-chart";
import { estimateTextBox } from "../text/text-box";
import { arcMark } from "./arc-mark";
import { arcPath, drawArc, sampleArcPath } from "./arc-path";
import { pieLayout } from "./pie-layout";
import { polarMark } from "./polar-mark";
import { proportionalIntervals } from "./proportional-intervals";

describe("proportional intervals", () => {
  // A zero weight keeps its place but takes no gap: with weights 1, 0, 1 one gap of 1 leaves 9 of
  // 10, so the empty part sits at 5.5, where the last one starts. The two weights of 1e308
  // overflow when added and are divided by their shares of the largest instead.
  it.each([
    {
      weights: [1, 0, 1],
      options: { gap: 1 },
      parts: [
        [0, 4.5],
        [5.5, 5.5],
        [5.5, 10],
      ],
    },
    {
      weights: [1, 1],
      options: { gap: 1, gapAfterLast: true },
      parts: [
        [0, 4],
        [5, 9],
      ],
    },
    {
      weights: [0, 0],
      options: { gap: 1 },
      parts: [
        [0, 0],
        [0, 0],
      ],
    },
    {
      weights: [1, 3],
      options: { start: 10, end: 0 },
      parts: [
        [10, 7.5],
        [7.5, 0],
      ],
    },
    {
      weights: [1e308, 1e308],
      options: {},
      parts: [
        [0, 5],
        [5, 10],
      ],
    },
  ])("divides by $weights", ({ weights, options, parts }) => {
    const intervals = proportionalIntervals(weights, { end: 10, ...options });
    expect(intervals.map(({ start, end }) => [start, end])).toEqual(parts);
  });

  // These run on the default stretch from 0 to 1: a gap of 2 exceeds it, while a gap of 1 fits but
  // leaves nothing to draw.
  it.each([
    { weights: [1, -1], options: {}, message: "weight at index 1" },
    { weights: [1, 1], options: { gap: 2 }, message: "insufficient extent" },
    { weights: [1, 1], options: { gap: 1 }, message: "require drawable extent" },
  ])("refuses: $message", ({ weights, options, message }) => {
    expect(() => proportionalIntervals(weights, options)).toThrow(message);
  });
});

describe("pie", () => {
  const data = [{ value: 1 }, { value: Number.NaN }, { value: 3 }];

  it("leaves a gap between all slices, the last and the first too", () => {
    const [first, second, ...others] = pieLayout(data, { value: "value", gapAngle: 0.1, order: "descending" });
    expect(others).toEqual([]);
    // The value 3 is drawn first, yet comes second in the result, which keeps the order of the
    // data. Its source index 2 still counts the NaN entry, which gets no slice.
    expect(second).toMatchObject({ index: 0, startAngle: 0, sourceIndexes: [2] });
    expect(first?.startAngle).toBeCloseTo((second?.endAngle ?? 0) + 0.1);
    expect(first?.endAngle).toBeCloseTo(2 * Math.PI - 0.1);
  });

  it("refuses more than a circle, and less than nothing", () => {
    expect(() => pieLayout(data, { value: "value", endAngle: 7 })).toThrow("no greater than 2π");
    expect(() => pieLayout([{ value: -1 }], { value: "value" })).toThrow("value at index 0");
  });

  it("draws around the middle of the plot", () => {
    const slices = pieLayout(data, { value: "value" });
    const arcs = arcMark(slices, { key: "index", innerRadius: ({ radius }) => radius / 2 });
    const marks = [polarMark({ marks: [arcs], inset: 8, radiusRatio: 0.88 })];
    const size = { width: 360, height: 280 };
    const { points } = layoutChart({ marks, scales: { x: null, y: null } }, size, { measureText: estimateTextBox });
    const radius = (140 - 8) * 0.88;
    // The ring runs from half the radius to the full one, so its middle lies at 0.75.
    expect(points[0]).toMatchObject({ yValue: radius * 0.75, polar: { centerX: 180, centerY: 140 } });
    // The value 1 of 4 takes the first quarter turn, whose middle is π/4. Angle 0 points up, hence
    // the sine for x.
    expect(points[0]?.x).toBeCloseTo(180 + Math.sin(Math.PI / 4) * radius * 0.75);
    // The arcs name no radius scale, so the entry is refused before its factory is ever called.
    const guide = { marks: [polarMark({ marks: [arcs], scales: { radius: { scale: () => null as never } } })] };
    expect(() =>
      layoutChart({ ...guide, scales: { x: null, y: null } }, size, { measureText: estimateTextBox }),
    ).toThrow('Polar scale "radius" cannot be configured');
  });
});

describe("arcs", () => {
  const quarter = { startAngle: 0, endAngle: Math.PI / 2, innerRadius: 50, outerRadius: 100 };

  it.each([
    { name: "a quarter", shape: quarter, path: "M0,-100A100,100,0,0,1,100,0L50,0A50,50,0,0,0,0,-50Z" },
    { name: "a slice", shape: { ...quarter, innerRadius: 0 }, path: "M0,-100A100,100,0,0,1,100,0L0,0Z" },
    { name: "nothing", shape: { ...quarter, endAngle: 0 }, path: "" },
  ])("draws $name", ({ shape, path }) => {
    expect(arcPath((context) => drawArc(context, shape))).toBe(path);
  });

  it("keeps rounded and padded slices within their angles and radii", () => {
    // The corner radius of 80 is larger than the ring's thickness of 50, so it has to be cut down
    // to fit.
    const shape = { ...quarter, cornerRadius: 80, padAngle: 0.1 };
    const points = sampleArcPath((context) => drawArc(context, shape));
    const radii = points.map(([x, y]) => Math.hypot(x, y));
    // Without enough samples the checks below would prove little, and `every` holds even for an
    // empty list.
    expect(points.length).toBeGreaterThan(20);
    expect(Math.max(...radii)).toBeCloseTo(100);
    expect(Math.min(...radii)).toBeGreaterThan(49.99);
    expect(points.every(([x, y]) => x > 2 && y < -2)).toBe(true);
  });
});
