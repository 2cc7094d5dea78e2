/*
 * Checks the marks through a complete chart layout, comparing the resulting nodes with exact
 * pixels. Every case goes through one helper with a fixed size and fixed scales, so the expected
 * numbers can be worked out by hand: standing, one unit of value is 10 pixels, counted up from a
 * bottom edge at 100. Groups are flattened before comparing, which makes the order of the leaves
 * part of what is checked.
 */
import { describe, expect, it } from "vitest";
import { layoutChart } from "../layout/layout-chart";
import { bandScale } from "../scales/band-scale";
import { linearScale } from "../scales/linear-scale";
import type { ChartMark } from "../scene/mark";
import type { RectNode, SceneNode } from "../scene/scene";
import { estimateTextBox } from "../text/text-box";
import { areaY } from "./area";
import { barX, barY } from "./bar";
import { lineY } from "./line";

/** Draws a mark on 200 × 100 pixels, values from 0 to 10 upwards and months as bands. */
function draw(mark: ChartMark, turned = false) {
  const value = { scale: linearScale([0, 10], [0, 1]) };
  const scales = turned ? { x: value, y: { scale: bandScale } } : { x: { scale: bandScale }, y: value };
  // Guides are off so that the marks get the full 200 × 100 pixels; space taken by axes would
  // shift every expected number.
  const definition = { marks: [mark], scales, guides: false, focus: false } as const;
  return layoutChart(definition, { width: 200, height: 100 }, { measureText: estimateTextBox });
}
const leaves = (nodes: readonly SceneNode[]): SceneNode[] =>
  nodes.flatMap((node) => (node.kind === "group" ? leaves(node.children) : [node]));
const rects = (mark: ChartMark, turned?: boolean) => leaves(draw(mark, turned).nodes) as RectNode[];

/**
 * Both months occur twice, which makes bars stack or group, and the last value is not finite, so
 * its bar must vanish.
 */
const rows = [
  { month: "May", value: 4, team: "a" },
  { month: "May", value: 2, team: "b" },
  { month: "June", value: 8, team: "a" },
  { month: "June", value: Number.NaN, team: "b" },
];

describe("bars", () => {
  it("stand side by side, no wider than they may, around their middle", () => {
    const layout = { type: "group", padding: 0 } as const;
    const [first, second, third, ...others] = rects(
      barY(rows, { x: "month", y: "value", z: "team", layout, maxThickness: 30, radius: 4 }),
    );
    // May's band is 100 pixels wide and each team gets 50. The cap of 30 leaves 10 on both sides,
    // and the value 4 reaches from 100 up to 60.
    expect(first).toMatchObject({ x: 10, y: 60, width: 30, height: 40, inset: 10, radius: 4, baseline: 100 });
    expect(second).toMatchObject({ x: 60, y: 80 });
    expect(third).toMatchObject({ x: 110 });
    expect(others).toEqual([]);
    expect(first?.interaction?.point).toMatchObject({ x: 25, y: 60, groupLabel: "a", yValue: 4 });
  });

  it("stack, and only the outer ends are round", () => {
    const radius = { end: 4 };
    const [lower, upper] = rects(barY(rows, { x: "month", y: "value", z: "team", radius }));
    // The value 4 fills 100 to 60 and the value 2 continues from 60 to 40. Only the upper one has
    // an outer end, so the lower stays square.
    expect(lower).toMatchObject({ y: 60, height: 40, cornerRadii: [0, 0, 0, 0] });
    expect(upper).toMatchObject({ y: 40, height: 20, cornerRadii: [4, 4, 0, 0] });
  });

  it("lie from zero to their value", () => {
    // A single month takes the full height of 100, and 4 of 10 across 200 pixels is 80. The tip is
    // on the right, so the two right corners are round.
    const [first] = rects(barX(rows.slice(0, 1), { y: "month", x1: 0, x2: "value", radius: { end: 4 } }), true);
    expect(first).toMatchObject({ x: 0, y: 0, width: 80, height: 100, cornerRadii: [0, 4, 4, 0] });
  });

  it.each([
    { message: "requires an explicit z channel", options: { layout: { type: "group" } } },
    { message: "cannot also configure a stack layout", options: { y1: 0, layout: { type: "stack" } } },
    { message: "when the bars are stacked", options: { y1: 0, radius: { end: 2, stack: "outer" } } },
  ] as const)("refuse: $message", ({ message, options }) => {
    expect(() => draw(barY(rows.slice(0, 1), { x: "month", y: "value", ...options }))).toThrow(message);
  });
});

describe("lines and areas", () => {
  const days = [1, 2, null, 4].map((value, index) => ({ day: `${index}`, value }));

  it("break where a value is missing", () => {
    const parts = leaves(draw(lineY(days, { x: "day", y: "value", points: true })).nodes);
    expect(parts.map(({ kind }) => kind)).toEqual(["dot", "dot", "polyline", "dot", "polyline"]);
  });

  it("fill down to the series below, or to zero", () => {
    // The first area is skipped to look at team b. Stacked, it runs from 4 to 6, which is 60 to 40
    // in pixels; with explicit ends it runs from 0 to 2, which is 100 to 80.
    const [, stacked] = leaves(draw(areaY(rows.slice(0, 2), { x: "month", y: "value", z: "team" })).nodes);
    const [, single] = leaves(draw(areaY(rows.slice(0, 2), { x: "month", y1: 0, y2: "value", z: "team" })).nodes);
    expect(stacked).toMatchObject({
      points: [
        [100, 40],
        [100, 60],
      ],
      style: { fillOpacity: 0.2 },
    });
    expect(single).toMatchObject({
      points: [
        [100, 80],
        [100, 100],
      ],
    });
    // Without `z`, all rows form one series, in which May and June each occur twice.
    expect(() => draw(areaY(rows, { x: "month", y: "value" }))).toThrow("at most one value");
  });
});
