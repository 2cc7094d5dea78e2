/*
 * Checks the scales from their pixel arithmetic up to whole axes and color maps. Tables of cases
 * share one assertion, so a new case is one more row, and for refusals the expected message
 * doubles as the test's name. Where a scale must misbehave or pass for another kind, Object.assign
 * replaces or adds a member on a linear one.
 */
import { describe, expect, it } from "vitest";
import { DEFAULT_THEME } from "../layout/layout-chart";
import { bandScale, pointScale } from "./band-scale";
import { resolveColorScale } from "./color-scale";
import { inferScaleDomain, materializeScale } from "./domain";
import { linearScale } from "./linear-scale";
import { resolvePositionScale } from "./position-scale";
import type { Scale } from "./scale";

const round = (value: number | undefined) => value && Math.round(value * 1000) / 1000;

describe("band and point scales", () => {
  // A padding of 0.18 on 118 pixels makes a step of 100: 18 of space, a band of 82, then 18 again.
  // Three rounded bands on 100 pixels are 33 wide, and the spare pixel goes before the first. The
  // two points split 140 into 20 + 100 + 20.
  it.each([
    { name: "three bands", scale: bandScale(["a", "b", "c"], [0, 300]), starts: [0, 100, 200], width: 100 },
    { name: "reversed bands", scale: bandScale(["a", "b", "c"], [300, 0]), starts: [200, 100, 0], width: 100 },
    { name: "repeated values", scale: bandScale(["a", "b", "a"], [0, 100]), starts: [0, 50], width: 50 },
    { name: "one padded band", scale: bandScale(["a"], [0, 118]).padding(0.18), starts: [18], width: 82 },
    { name: "rounded bands", scale: bandScale(["a", "b", "c"], [0, 100]).round(true), starts: [1, 34, 67], width: 33 },
    { name: "two padded points", scale: pointScale(["a", "b"], [0, 140]).padding(0.2), starts: [20, 120], width: 0 },
  ])("$name", ({ scale, starts, width }) => {
    expect(["a", "b", "c"].slice(0, starts.length).map((value) => round(scale(value)))).toEqual(starts);
    expect(round(scale.bandwidth())).toBe(width);
    expect(scale.copy()("a")).toBe(scale("a"));
    expect(scale("elsewhere")).toBeUndefined();
  });
});

describe("linear scale", () => {
  it("maps numbers and what reads as one, and nothing else", () => {
    const scale = linearScale([0, 10], [100, 0]);
    // Null must not be read as 0, which would give 100. The 20 lies outside the domain and is
    // carried on along the line to -100.
    expect([5, "5", null, "five", 20].map(scale)).toEqual([50, 50, undefined, undefined, -100]);
    expect(scale.copy().clamp(true)(20)).toBe(0);
    expect(scale.invert(25)).toBe(7.5);
  });

  it.each([
    { domain: [0, 97], count: 5, nice: [0, 100], ticks: [0, 20, 40, 60, 80, 100], label: "20" },
    { domain: [0.02, 0.18], count: 4, nice: [0, 0.2], ticks: [0, 0.05, 0.1, 0.15, 0.2], label: "0.05" },
    { domain: [9, -9], count: 4, nice: [10, -10], ticks: [10, 5, 0, -5, -10], label: "5" },
  ])("makes $domain round", ({ domain, count, nice, ticks, label }) => {
    const scale = linearScale().domain(domain).nice(count);
    expect(scale.domain()).toEqual(nice);
    // The comparison is exact, so 0.15 has to come from 3 / 20; 3 * 0.05 would be
    // 0.15000000000000002.
    expect(scale.ticks(count)).toEqual(ticks);
    expect(scale.tickFormat(count)(ticks[1])).toBe(label);
  });
});

/**
 * Its domain reads as a date whatever it is set to, which is enough for it to count as temporal in
 * the cases below.
 */
const temporal = Object.assign(linearScale(), { domain: () => [new Date(0)] }) as Scale;
const logarithmic = Object.assign(linearScale(), { base: () => 10 }) as Scale;

describe("inferred domains", () => {
  const noon = Date.UTC(2026, 4, 2, 12);
  // A single value has no width, so the domain is spread around it: 5 by 0.25 each way, a lone
  // date by 432e5 milliseconds, which is twelve hours. Zero alone becomes [0, 1]. NaN and null are
  // left out. With a zero baseline [2, 3] starts at 0, while [-2, 3] already holds it.
  it.each([
    { name: "one value", scale: linearScale(), values: [5], domain: [4.75, 5.25] },
    { name: "zero alone", scale: linearScale(), values: [0], domain: [0, 1] },
    { name: "above zero", scale: linearScale(), values: [2, 3, Number.NaN], zero: true, domain: [0, 3] },
    { name: "around zero", scale: linearScale(), values: [-2, 3], zero: true, domain: [-2, 3] },
    {
      name: "one day",
      scale: temporal,
      values: [new Date(noon)],
      domain: [new Date(noon - 432e5), new Date(noon + 432e5)],
    },
    { name: "nothing", scale: linearScale(), values: [null], domain: undefined },
    { name: "categories", scale: bandScale(), values: ["b", "a", "b"], domain: ["b", "a"] },
  ])("$name", ({ scale, values, zero, domain }) => {
    expect(inferScaleDomain(scale, values, zero)).toEqual(domain);
  });

  it.each([
    { scale: temporal, values: [new Date(), "today"], message: "requires Date channel values" },
    { scale: linearScale(), values: ["high"], message: "requires numeric values" },
    { scale: logarithmic, values: [1, 10], zero: true, message: "implicit zero baseline" },
    { scale: logarithmic, values: [-1, 10], message: "include or cross zero" },
  ])("refuses: $message", ({ scale, values, zero, message }) => {
    expect(() => inferScaleDomain(scale, values, zero)).toThrow(message);
  });

  it("leaves a scale as it was given", () => {
    const given = linearScale([0, 10], [0, 1]);
    // A ready scale keeps its own domain: neither the value 50 nor nice widens [0, 10].
    expect(materializeScale(given, { values: [50], nice: true }).domain()).toEqual([0, 10]);
    expect(() => materializeScale(bandScale(), { values: [], nice: true })).toThrow("does not support nicening");
  });
});

describe("position scales", () => {
  const request = {
    id: "y",
    channel: "y",
    values: ["a", "b"],
    range: [300, 20],
    tickCount: 5,
    includeZero: false,
  } as const;

  it("begins upright categories at the top", () => {
    // The range [20, 300] holds two bands of 140, so the middle of the first is 90; reversed, it
    // covers 160 to 300 and its middle is 230.
    const at = (reverse: boolean) => resolvePositionScale(bandScale, { ...request, options: { reverse } }).map("a");
    expect([at(false), at(true)]).toEqual([90, 230]);
  });

  it("shows a window of the content", () => {
    const options = { viewport: { domain: [0, 50], translate: -10 } } as const;
    const scale = resolvePositionScale(linearScale, { ...request, range: [0, 100], values: [0, 100], options });
    expect(scale.viewport).toMatchObject({ contentDomain: [0, 100], domain: [0, 50], translate: -10 });
    // The window makes 50 units fill 100 pixels, so 25 lands on 50; the viewport's own map adds
    // the translate of -10.
    expect([scale.map(25), scale.viewport?.map(25)]).toEqual([50, 40]);
  });

  // Already shows the window [0, 1] and ignores every new domain, so it takes the reversal in
  // resolveViewport to find it out. Its copy is itself, which keeps the fixed domain.
  const unmoved = Object.assign(linearScale(), { domain: () => [0, 1], copy: () => unmoved }) as Scale;
  it.each([
    { scale: bandScale, domain: [0, 1], message: "requires a continuous" },
    { scale: unmoved, domain: [0, 1], message: "requires independent configurable domain" },
    { scale: () => linearScale().clamp(true), domain: [0, 1], message: "does not support a clamped scale" },
    { scale: linearScale, domain: [1, 1], message: "two different finite values" },
    { scale: linearScale, domain: [new Date(0), new Date(1)], message: "does not fit the kind" },
  ] as const)("refuses a window: $message", ({ scale, domain, message }) => {
    const options = { viewport: { domain } };
    expect(() => resolvePositionScale(scale, { ...request, values: [1, 2], options })).toThrow(message);
  });
});

describe("colors", () => {
  const theme = { ...DEFAULT_THEME, palette: ["red", "green", "blue"] };

  it("begins again after the last color and remembers late values", () => {
    const { map, domain } = resolveColorScale(["a", "b", "c", "d"], undefined, theme);
    // With three colors, d is the fourth value and gets red again. The unknown late and later take
    // the next places, green and blue, and late keeps green when asked again. None of them enters
    // the domain, which stays at four.
    expect(["a", "d", "late", "later", "late", null].map(map)).toEqual(["red", "red", "green", "blue", "green", "red"]);
    expect(domain).toHaveLength(4);
  });

  it("refuses colors that are no texts", () => {
    expect(() => resolveColorScale([1, 2], { scale: linearScale }, theme)).toThrow("requires a string range");
  });
});
