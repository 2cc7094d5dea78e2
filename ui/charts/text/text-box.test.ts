/*
 * Checks the estimated text boxes, the turning of a label's box and the reading of font stretches,
 * with plain numbers and no canvas.
 */
import { describe, expect, it } from "vitest";
import type { LabelNode } from "../scene/scene";
import { estimateTextBox, labelBounds, normalizeFontStretch, type TextStyle } from "./text-box";

describe("estimated texts", () => {
  // The width comes from the code under test, about 20.8 here, so the cases pin how boxes relate
  // to it. Bold adds 300 / 12,500, hence 1.024; spacing adds three gaps of 2 at scale 2, hence 12.
  const { width } = estimateTextBox("Köln", { fontSize: 10 });
  it.each<{ name: string; style: TextStyle; box: object }>([
    { name: "from its start", style: {}, box: { x: 0, y: -8, width, height: 10 } },
    { name: "around its middle", style: { anchor: "middle", baseline: "middle" }, box: { x: -width / 2, y: -5 } },
    { name: "to its end", style: { anchor: "end", baseline: "hanging" }, box: { x: -width, y: 0 } },
    { name: "from right to left", style: { anchor: "end", direction: "rtl" }, box: { x: 0 } },
    { name: "bold", style: { fontWeight: 700 }, box: { width: width * 1.024 } },
    {
      name: "spaced and larger",
      style: { letterSpacing: 2, fontScale: 2 },
      box: { width: width * 2 + 12, height: 20 },
    },
  ])("lie $name", ({ style, box }) => {
    expect(estimateTextBox("Köln", { fontSize: 10, ...style })).toMatchObject(box);
  });

  it("turn around the point at which they are written", () => {
    // A quarter turn swaps the sides: the text's height from 42 to 52 becomes its extent in x, and
    // its width runs upwards from y = 50.
    const label: LabelNode = { kind: "label", key: "k", text: "Köln", x: 50, y: 50, fontSize: 10, rotate: -90 };
    const box = labelBounds(label);
    expect([box.x, box.y, box.width, box.height].map((value) => Math.round(value * 100) / 100)).toEqual(
      [42, 50 - width, 10, width].map((value) => Math.round(value * 100) / 100),
    );
  });

  // The limits differ: 50% still counts as the narrowest keyword, while 112.5% already leaves
  // "normal". Unknown words become "normal".
  it.each([
    ["110%", "normal"],
    ["112.5%", "semi-expanded"],
    ["50%", "ultra-condensed"],
    ["300%", "ultra-expanded"],
    ["expanded", "expanded"],
    ["wide", "normal"],
  ])("reads the stretch %s as %s", (stretch, keyword) => {
    expect(normalizeFontStretch(stretch)).toBe(keyword);
  });
});
