/*
 * Checks the SVG code on small scenes and single nodes: the exact markup, values halfway between
 * two looks, and the effect of focus. Scenes are laid out from two rows by sceneOf, and focusOn
 * builds a focus from their points; the table of markup cases passes bare nodes to serializeNodes
 * instead. Identity and keys are compared as well as looks, since redrawing depends on both.
 */
import { describe, expect, it } from "vitest";
import { layoutChart } from "../layout/layout-chart";
import { barY } from "../marks/bar";
import { bandScale } from "../scales/band-scale";
import { linearScale } from "../scales/linear-scale";
import type { ChartDefinition } from "../scene/definition";
import { createMark } from "../scene/mark";
import type { ChartFocus, ChartScene, GroupNode, RectNode, SceneNode } from "../scene/scene";
import { estimateTextBox } from "../text/text-box";
import { interpolator, splitNumbers } from "./interpolate";
import { restyleScene } from "./restyle";
import { retargetScene } from "./retarget";
import { defaultRenderSvg, serializeNodes } from "./serialize";
import { applyLook } from "./state-look";

const rows = [
  { month: "May", value: 4 },
  { month: "June", value: 8 },
];
/**
 * Fields given in more replace the defaults, marks included, so a test with its own marks no
 * longer has the bars made here.
 */
function sceneOf(more: Partial<ChartDefinition> = {}): ChartScene {
  const marks = [barY(rows, { id: "bars", x: "month", y: "value", key: "month" })];
  const scales = { x: { scale: bandScale }, y: { scale: linearScale } };
  const definition = { marks, scales, guides: false, ...more };
  return layoutChart(definition, { width: 200, height: 100 }, { measureText: estimateTextBox });
}
const focusOn = (scene: ChartScene, index: number): ChartFocus => {
  const primary = scene.points[index];
  if (!primary) throw new Error("no such point");
  return { primary, group: [primary], source: "pointer", pinned: false };
};

describe("markup", () => {
  // The key "k" and the gradient "sky" are shared by the cases. The cast lets a case name just the
  // fields that its markup depends on.
  const write = (node: Partial<SceneNode>, idPrefix = "one") =>
    serializeNodes([{ key: "k", ...node } as SceneNode], { gradients: [{ id: "sky", stops: [] }] }, { idPrefix });
  const box = { x: 0, y: 0, width: 10, height: 4 };

  // The strings are compared whole, so attribute order and rounding count too: 1.23456 is written
  // as 1.235. Corner radii of zero still give a path, not a rect.
  it.each<[name: string, node: Partial<SceneNode>, markup: string]>([
    [
      "a moved group",
      { kind: "group", translateY: 10, children: [] },
      '<g data-ts-key="k" transform="translate(0 10)"></g>',
    ],
    [
      "a rectangle",
      { kind: "rect", ...box, radius: 2 },
      '<rect data-ts-key="k" x="0" y="0" width="10" height="4" rx="2"/>',
    ],
    [
      "corners",
      { kind: "rect", ...box, cornerRadii: [0, 0, 0, 0] },
      '<path data-ts-key="k" d="M0,0H10A0,0,0,0,1,10,0V4A0,0,0,0,1,10,4H0A0,0,0,0,1,0,4V0A0,0,0,0,1,0,0Z"/>',
    ],
    [
      "rings",
      {
        kind: "area",
        points: [],
        polygons: [
          [
            [0, 0],
            [1.23456, 2],
          ],
        ],
      },
      '<path data-ts-key="k" d="M0,0L1.235,2Z" fill-rule="evenodd" vector-effect="non-scaling-stroke"/>',
    ],
    [
      "hostile text",
      { kind: "label", x: 1, y: 2, text: '</text><a b="&">' },
      '<text data-ts-key="k" x="1" y="2" font-family="inherit">&lt;/text&gt;&lt;a b=&quot;&amp;&quot;&gt;</text>',
    ],
    [
      "a gradient's name",
      { kind: "dot", x: 0, y: 0, radius: 1, style: { fill: "url(#sky)" } },
      '<circle data-ts-key="k" fill="url(#one-ts-chart-gradient-sky)" cx="0" cy="0" r="1"/>',
    ],
  ])("writes %s", (_, node, markup) => {
    expect(write(node)).toBe(markup);
  });

  it("cuts groups under ids of their own", () => {
    // The prefix "!?" leaves nothing behind in the id, which then starts with ts-chart.
    expect(write({ kind: "group", clip: box, children: [] }, "!?")).toContain('<clipPath id="ts-chart-clip-k">');
    expect(write({ kind: "group", clip: box, children: [] })).toContain('clip-path="url(#one-ts-chart-clip-k)"');
  });

  it("writes background, description and gradients that only go forward", () => {
    // The offsets run backwards, 0.6 then 0.3; the second is raised to 0.6, hence the two matches
    // below.
    const stops = [0.6, 0.3].map((offset) => ({ offset, color: "red" }));
    const gradients = [{ id: "glow", type: "radial" as const, cx: 0.2, stops }];
    const markup = defaultRenderSvg(sceneOf({ gradients, theme: { background: "white" } }), {
      ariaDescription: "a < b",
    });
    expect(markup).toContain("<desc>a &lt; b</desc>");
    // What the gradient does not give is filled in: cy and r with 0.5, fx and fy from the centre.
    expect(markup).toContain('cx="0.2" cy="0.5" r="0.5" fx="0.2" fy="0.5"');
    expect(markup.match(/offset="0.6"/g)).toHaveLength(2);
    expect(markup.indexOf('data-ts-key="background"')).toBeLessThan(markup.indexOf('data-ts-key="marks"'));
    expect(defaultRenderSvg(sceneOf(), {})).not.toMatch(/background|<defs/);
  });
});

describe("values between two looks", () => {
  // Halfway is the mean of the two numbers: 5 and 9 give the arc radius 7. Arc flags have no
  // middle, so where they differ the result is undefined, and fill is not treated as a number even
  // when it looks like one.
  it.each([
    ["x", "10", "20", "15"],
    ["transform", "translate(0 10)", "translate(10 -10)", "translate(5 0)"],
    ["d", "M0,0A5,5,0,0,1,10,0", "M0,0A9,9,0,0,1,20,0", "M0,0A7,7,0,0,1,15,0"],
    ["d", "M0,0A5,5,0,0,1,10,0", "M0,0A9,9,0,1,1,20,0", undefined],
    ["fill", "1", "2", undefined],
  ])("moves %s from %s to %s", (name, from, to, middle) => {
    expect(interpolator(name, from, to)?.(0.5)).toBe(middle);
  });

  it("reads flags that stand without a space", () => {
    // In "0110-2" the first two digits are the flags 0 and 1, then come the numbers 10 and -2.
    // Flags stay in the skeleton and are not counted as numbers.
    expect(splitNumbers("a5 5 0 0110-2", true)).toEqual({ skeleton: "a# # # !0!1##", numbers: [5, 5, 0, 10, -2] });
  });
});

describe("focus", () => {
  const findKey = (nodes: readonly SceneNode[], key: string): SceneNode | undefined =>
    nodes.flatMap((node) =>
      node.key === key ? [node] : node.kind === "group" ? (findKey(node.children, key) ?? []) : [],
    )[0];

  it("restyles only marks with states", () => {
    const plain = sceneOf();
    // toBe demands the very same object, which paintFocus relies on to see that nothing changed.
    expect(restyleScene(plain, focusOn(plain, 0), null, focusOn(plain, 0)).scene).toBe(plain);

    const states = [{ when: "unfocused", style: { opacity: 0.3 }, transition: { duration: 100 } }] as const;
    const scene = sceneOf({ marks: [barY(rows, { id: "bars", x: "month", y: "value", key: "month", states })] });
    const focus = focusOn(scene, 1);
    const { scene: shown, transition, markTransitions } = restyleScene(scene, focus, null, focus);
    const opacities = scene.points.map(({ key }) => findKey(shown.nodes, key)?.style?.opacity);
    // Index 1 has the focus, so the unfocused look reaches the other bar alone.
    expect(opacities).toEqual([0.3, undefined]);
    expect([transition, markTransitions.get("bars")]).toEqual([{ duration: 100 }, { duration: 100 }]);
  });

  it("never lets a bar grow thicker than it may", () => {
    const bar: RectNode = {
      kind: "rect",
      key: "k",
      x: 0,
      y: 0,
      width: 30,
      height: 9,
      inset: 0,
      insetAxis: "x",
      maxThickness: 20,
    };
    // The look asks for no inset, but 30 is over the limit of 20: the surplus of 10 is split into
    // 5 at either side.
    expect(applyLook(bar, { inset: 0 })).toMatchObject({ x: 5, width: 20, inset: 5, height: 9 });
  });

  it("fills retargeting layers with copies of what is focused", () => {
    // An ordinary bar mark whose initialised form is given a focus layer that retargets.
    const copy = createMark((context) => ({
      ...barY(rows, { id: "copy", x: "month", y: "value", key: "month" }).initialize(context),
      focus: { retarget: true },
    }));
    const bars = barY(rows, { id: "bars", x: "month", y: "value", key: "month" });
    const scene = sceneOf({ marks: [bars, copy] });
    expect(retargetScene(scene, null)).toEqual({ scene, retargeted: false });

    const layerFor = (index: number) => {
      const focus = focusOn(scene, index);
      // The layer belongs to its own mark's points, so the focus is told in these.
      const own = (findKey(scene.nodes, "focus:copy") as GroupNode).focus?.points[index];
      return findKey(
        retargetScene(scene, own ? { ...focus, primary: own } : focus).scene.nodes,
        "focus:copy",
      ) as GroupNode;
    };
    // The selected bar keeps the group around it, so the copies are one level further down.
    const [first, second] = [layerFor(0), layerFor(1)].map(({ children }) => (children[0] as GroupNode).children);
    expect(first).toMatchObject([{ kind: "rect", key: "focus:copy:selection:0" }]);
    expect(second).toMatchObject([{ kind: "rect", key: "focus:copy:selection:0" }]);
    // Equal keys with different content: the same element can move from one bar to the other
    // instead of being replaced.
    expect(second).not.toEqual(first);
  });
});
