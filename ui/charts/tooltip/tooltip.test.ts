/*
 * Checks what a chart tooltip says and where it stands. One small scene is laid out once when the
 * module loads, and its points serve both suites. The content cases turn a focused point and its
 * group into content and compare that content as one line of text. The anchor cases compare the
 * computed place with coordinates read from the same scene, so they do not depend on how the
 * layout spreads the points.
 */
import { describe, expect, it } from "vitest";
import { layoutChart } from "../layout/layout-chart";
import { barY } from "../marks/bar";
import { lineY } from "../marks/line";
import { bandScale } from "../scales/band-scale";
import { linearScale } from "../scales/linear-scale";
import type { FocusPoint } from "../scene/scene";
import { estimateTextBox } from "../text/text-box";
import { tooltipAnchor } from "./tooltip-anchor";
import { contentText, tooltipContent } from "./tooltip-content";
import type { TooltipAnchor, TooltipOptions } from "./tooltip-types";

/**
 * City lengths give the May orders, 6 for Berlin and 7 for Cologne, while June is 9 for both. So
 * one group can share its month alone and another its value too.
 */
const rows = ["Berlin", "Cologne"].flatMap((city) => [
  { city, month: "May", orders: city.length, note: null },
  { city, month: "June", orders: 9, note: "fair" },
]);
/**
 * The bar repeats Berlin's May row without z, which gives a point that belongs to no series.
 */
const marks = [
  lineY(rows, { x: "month", y: "orders", z: "city" }),
  barY(rows.slice(0, 1), { x: "month", y: "orders" }),
];
const scales = { x: { scale: bandScale, axis: { label: "Month" } }, y: { scale: linearScale } };
const scene = layoutChart({ marks, scales }, { width: 300, height: 200 }, { measureText: estimateTextBox });
/**
 * Follows the order of the marks and, within the line, of the rows. A new row or mark shifts these
 * names, and the cast hides that from the compiler.
 */
const [berlinMay, berlinJune, cologneMay, cologneJune, bar] = scene.points as [
  FocusPoint,
  FocusPoint,
  FocusPoint,
  FocusPoint,
  FocusPoint,
];

describe("tooltip content", () => {
  // What the points share is told once in front: May for both cities, then 6 and 7. May and June
  // share nothing, so each city names its own month. A null note drops out of the chosen items.
  it.each<{ name: string; points: [FocusPoint, ...FocusPoint[]]; options?: TooltipOptions; text: string }>([
    { name: "one point", points: [berlinMay], text: "Berlin, Month: May, Y: 6" },
    { name: "one of no series", points: [bar], text: "Month: May, Y: 6" },
    { name: "one month", points: [berlinMay, cologneMay], text: "Month: May, Berlin: 6, Cologne: 7" },
    {
      name: "one value",
      points: [berlinJune, cologneJune],
      options: { items: [{ channel: "x", label: "In" }] },
      text: "In: June, Berlin: 9, Cologne: 9",
    },
    { name: "nothing in common", points: [berlinMay, cologneJune], text: "Berlin: May · 6, Cologne: June · 9" },
    {
      name: "chosen items",
      points: [berlinMay],
      options: {
        items: ["group", { field: "note" }, { field: "orders", label: "Orders" }, { id: "rank", text: () => "1st" }],
      },
      text: "Group: Berlin, Orders: 6, rank: 1st",
    },
    {
      name: "a range",
      points: [{ ...bar, y1Value: 2, y2Value: 6, yInterval: "range" }],
      options: { items: ["y"] },
      text: "Y: 2–6",
    },
    {
      name: "texts of the chart",
      points: [berlinMay, cologneMay],
      options: { format: () => "one", formatGroup: () => "many" },
      text: "many",
    },
  ])("tells $name", ({ points, options = {}, text }) => {
    expect(contentText(tooltipContent(points[0], points, scene, options))).toBe(text);
  });
});

describe("tooltip anchor", () => {
  // Both points lie in May and share their x, so the center of the group differs from the primary
  // point only in y.
  const focus = { primary: berlinMay, group: [berlinMay, cologneMay], source: "pointer", pinned: false };
  const { x, y } = berlinMay;
  it.each<{ anchor: TooltipAnchor | undefined; place: { x: number; y: number } }>([
    { anchor: undefined, place: { x, y } },
    { anchor: "pointer", place: { x: 7, y: 8 } },
    { anchor: "group-center", place: { x, y: (y + cologneMay.y) / 2 } },
    {
      anchor: { x: "plot-left", y: "plot-bottom" },
      place: { x: scene.chart.x, y: scene.chart.y + scene.chart.height },
    },
    { anchor: { x: "value", y: "plot-right" as never }, place: { x, y } },
    { anchor: () => ({ x: Number.NaN, y: 1 }), place: { x, y } },
  ])("is at $anchor", ({ anchor, place }) => {
    const at = tooltipAnchor(focus.group, { point: berlinMay, scene, pointer: { x: 7, y: 8 }, focus }, anchor);
    expect(at).toEqual(place);
  });
});
