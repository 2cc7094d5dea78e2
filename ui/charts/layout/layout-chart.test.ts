/*
 * Checks layoutChart from the outside: each case lays out a small bar chart, on a 400 by 200
 * surface unless it gives its own size, and reads the scene that comes back. The cases cover
 * stacking order, margins, neighbouring axes, thinned labels, windows and the legend's room, and
 * end with a table of definitions that must be refused. Cases vary the shared bars and scales by
 * spreading changes over them, so neither may be mutated.
 */
import { describe, expect, it } from "vitest";
import { barY } from "../marks/bar";
import { lineY } from "../marks/line";
import { bandScale } from "../scales/band-scale";
import { linearScale } from "../scales/linear-scale";
import type { ChartDefinition } from "../scene/definition";
import { createMark } from "../scene/mark";
import type { GroupNode, LabelNode, RectNode, SceneNode } from "../scene/scene";
import { estimateTextBox, labelBounds } from "../text/text-box";
import { layoutChart } from "./layout-chart";

const data = [
  { month: "January", value: 3 },
  { month: "February", value: 5 },
];
const bars = barY(data, { id: "bars", x: "month", y: "value", key: "month" });
const scales = { x: { scale: bandScale }, y: { scale: linearScale, grid: true } };
const layOut = (definition: ChartDefinition, width = 400, height = 200) =>
  layoutChart(definition, { width, height }, { measureText: estimateTextBox });

/**
 * Flattens the tree with a group before its children. It follows only children, so nodes held
 * elsewhere, such as the candidates of a focus layer, are not found.
 */
const allNodes = (nodes: readonly SceneNode[]): SceneNode[] =>
  nodes.flatMap((node) => [node, ...(node.kind === "group" ? allNodes(node.children) : [])]);
const labels = (nodes: readonly SceneNode[]) =>
  allNodes(nodes).filter((node): node is LabelNode => node.kind === "label");

describe("layout", () => {
  it("stacks grid, marks, axes and focus ring, and keeps every label on the surface", () => {
    const scene = layOut({ marks: [bars], scales: { ...scales, y: { ...scales.y, axis: { label: "Orders" } } } });
    expect(scene.nodes.map(({ key }) => key)).toEqual(["grid", "marks", "axes", "default-focus:bars"]);
    // The number before each month matches the length of its text: 7 for January, 8 for February.
    expect(scene.points.map(({ key }) => key)).toEqual([
      "bars:object:null:string:7:January",
      "bars:object:null:string:8:February",
    ]);
    const boxes = labels(scene.nodes).map((label) => labelBounds(label));
    // Guards the loop below, which would pass without checking anything if no labels were found.
    expect(boxes.length).toBeGreaterThan(5);
    for (const { x, y, width, height } of boxes) {
      expect([x, y, 400 - x - width, 200 - y - height].every((room) => room > -0.01)).toBe(true);
    }
  });

  // With the bottom fixed at 0, the height of 192 is the surface's 200 less the 8 that the top
  // keeps. On the 10 by 5 surface the margins would leave nothing, yet the plot still measures 1
  // by 1.
  it.each([
    { name: "no axes", definition: { guides: false }, chart: { x: 0, y: 0, width: 400, height: 200 } },
    { name: "fixed sides", definition: { margin: { left: 50, bottom: 0 } }, chart: { x: 50, height: 192 } },
    { name: "a tiny surface", definition: {}, size: [10, 5], chart: { width: 1, height: 1 } },
  ])("gives the plot its room: $name", ({ definition, size = [400, 200], chart }) => {
    expect(layOut({ marks: [bars], scales, ...definition }, ...(size as [number, number])).chart).toMatchObject(chart);
  });

  it("places several axes of one side next to each other", () => {
    const more = { scale: linearScale, channel: "y", axis: {} } as const;
    const scene = layOut({
      marks: [bars, lineY(data, { x: "month", y: "value", yScale: "rate" })],
      scales: { ...scales, rate: more },
    });
    // A missing rule counts as 0, so the last expectation of this case also fails when the second
    // axis was not drawn.
    const lineAt = (key: string) => {
      const line = allNodes(scene.nodes).find((node) => node.key === key);
      return line?.kind === "rule" ? line.x1 : 0;
    };
    expect(lineAt("y-axis") - lineAt("rate-axis")).toBeGreaterThan(15);
    expect(lineAt("rate-axis")).toBeGreaterThan(10);
  });

  // Eight labels fit. Without kept ones the 31 days are cut into 7 steps of 30/7, rounded to
  // indexes 0, 4, 9, 13, 17, 21, 26 and 30. With "Day 2" kept, the other 30 days are spread the
  // same way, and "Day 1" then gives way because it collides with the kept label.
  it.each([
    { name: "at even distances", keep: [], shown: [1, 5, 10, 14, 18, 22, 27, 31] },
    { name: "but never the kept ones", keep: ["Day 2"], shown: [2, 6, 10, 14, 19, 23, 27, 31] },
  ])("leaves out labels that collide, $name", ({ keep, shown }) => {
    const days = Array.from({ length: 31 }, (_, index) => ({ month: `Day ${index + 1}`, value: index }));
    const axis = { tickLabels: { thin: { keep } } };
    const marks = [barY(days, { x: "month", y: "value" })];
    const scene = layOut({ marks, scales: { ...scales, x: { scale: bandScale, axis } } });
    const texts = labels(scene.nodes).flatMap(({ key, text }) => (key.startsWith("x-tick") ? [text] : []));
    expect(texts).toEqual(shown.map((day) => `Day ${day}`));
  });

  it("pushes what lies on a window, and cuts it", () => {
    const y = { scale: linearScale, viewport: { domain: [0, 4], translate: 12 } } as const;
    const scene = layOut({ marks: [bars], scales: { ...scales, y } });
    // The outer group carries the cut and stays at the plot, while its only child carries the push
    // of 12.
    const clip = allNodes(scene.nodes).find(({ key }) => key === "viewport-clip:bars") as GroupNode;
    expect(clip.clip).toEqual(scene.chart);
    expect(clip.children).toMatchObject([{ translateX: 0, translateY: 12 }]);
    // January has the value 3, and the scale's own map leaves the push out, so the focus point
    // must lie 12 below the mapped position.
    expect(scene.points[0]?.y).toBeCloseTo((scene.scales.y?.map(3) ?? 0) + 12);
  });

  it("gives the legend its room below the axis, unless that side is fixed", () => {
    const marks = [barY(data, { x: "month", y: "value", z: "month" })];
    const render = ({ bounds }: { bounds: object }): SceneNode =>
      ({ kind: "rect", key: "legend", ...bounds }) as RectNode;
    // The height depends on the size handed to it: two months give 2 * 10 = 20, which the bottom
    // margin gains and which puts the legend at 200 - 20 = 180.
    const color = { legend: { placement: "bottom", height: (size: number) => size * 10, render } } as const;
    const [plain, withLegend] = [layOut({ marks, scales }), layOut({ marks, scales, color })];
    expect(withLegend.margin.bottom).toBeCloseTo(plain.margin.bottom + 20);
    expect(withLegend.nodes.find(({ key }) => key === "legend")).toMatchObject({ y: 180, height: 20 });
    // A side fixed by the definition wins over the room the legend asks for.
    expect(layOut({ marks, scales, color, margin: { bottom: 0 } }).margin.bottom).toBe(0);
  });

  const control = { id: "zoom", resolve: () => ({}) };
  // Has neither a scale to resolve nor a render step of its own, so it gets as far as rendering
  // before it is refused.
  const unready = createMark(() => ({ id: "late", channels: {} }));
  // A text given to toThrow matches any part of the message, so these may be shorter than the full
  // one. Each definition replaces whole top-level fields, which is why the rows that change one
  // scale spread the shared ones first.
  it.each<[message: string, definition: Partial<ChartDefinition>]>([
    ["Chart scales must define reserved `x` and `y` entries", { scales: { x: null } }],
    ['Chart scale "x" cannot be null when a mark materializes its channel', { scales: { ...scales, x: null } }],
    ['Chart scale "x" requires a configured scale', { scales: { ...scales, x: {} } }],
    [
      'Chart scale "other" is used by a mark but is not configured',
      { marks: [barY(data, { y: "value", yScale: "other" })] },
    ],
    ['Named chart scale "z" requires channel', { scales: { ...scales, z: { scale: linearScale } } }],
    ['Chart scale "x" is configured for x but is used as y', { scales: { ...scales, x: { channel: "y" } } }],
    ['Chart scale "y" uses y and cannot render an axis on the top side', { scales: { ...scales, y: { side: "top" } } }],
    ["Chart control ids must be nonempty", { controls: [{ ...control, id: "  " }] }],
    ['Duplicate chart control id "zoom"', { controls: [control, control] }],
    ['Mark "late" must resolve its layout before rendering', { marks: [unready] }],
  ])("refuses: %s", (message, definition) => {
    expect(() => layOut({ marks: [bars], scales, ...definition })).toThrow(message);
  });
});
