/*
 * Checks on small scenes, placed by hand, how a pointer or a key finds its points, how a point is
 * found again, how rows are sorted and where a tooltip goes. `point` builds the focus points for
 * the first groups of cases, and the results are compared by key or by identity.
 */
import { describe, expect, it } from "vitest";
import type { FocusPoint, Interaction, SceneNode } from "../scene/scene";
import { roundedRectDistance } from "./distances";
import { findMatchingPoint, nextFocusPoint } from "./focus-steps";
import { axisFocusStrategy } from "./focus-strategy";
import { createSpatialIndex, nearestFocusPoint } from "./nearest-point";
import { placeTooltip, sortFocusRows } from "./tooltip-placement";

/**
 * `more` is spread last, so a case overrides only what it is about.
 */
const point = (key: string, x: number, y: number, more: Partial<FocusPoint> = {}): FocusPoint => ({
  key,
  markId: "mark",
  group: null,
  groupLabel: key,
  datum: key,
  datumIndex: 0,
  xValue: x,
  yValue: y,
  x,
  y,
  color: "navy",
  ...more,
});

describe("what the pointer means", () => {
  const [low, high, slice, loose] = [
    point("low", 20, 80),
    point("high", 60, 10),
    point("slice", 150, 50),
    point("loose", 95, 5),
  ];
  // A bar 20 wide that reaches from the point down to y = 100. `x` differs from the owner's where
  // a group around the bar is shifted.
  const bar = (owner: FocusPoint, affinity: Interaction["affinity"], x = owner.x): SceneNode => {
    const box = { x: x - 10, y: owner.y, width: 20, height: 100 - owner.y };
    return { kind: "rect", key: owner.key, ...box, interaction: { point: owner, affinity } };
  };
  // The slice's bar is drawn at 50 in a group moved by 100, so it covers 140 to 160 and is found
  // only if the index adds the shift.
  const nodes: SceneNode[] = [
    { kind: "group", key: "shifted", translateX: 100, children: [bar(slice, "geometry", 50)] },
    bar(low, "x"),
    bar(high, "x"),
    {
      kind: "group",
      key: "focus",
      focus: { match: "all", anchors: [], points: [], placement: "over" },
      children: [bar(loose, "x")],
    },
  ];
  const points = [low, high, slice, loose];
  const index = createSpatialIndex({ nodes }, points);

  // Between the bars, 47 is 3 from the high bar (50 to 70) and 17 from the low one (10 to 30).
  // Beside the slice, 165 is only 5 off its edge but finds nothing, though the limit is 40:
  // `geometry` wants a hit, while `x` also takes places above a bar.
  it.each([
    { name: "inside a bar", x: 29, y: 95, found: "low" },
    { name: "above a bar", x: 20, y: 0, found: "low" },
    { name: "between bars, nearer to one", x: 47, y: 90, found: "high" },
    { name: "beside a point without a shape", x: 90, y: 5, found: "loose" },
    { name: "on a slice", x: 150, y: 60, found: "slice" },
    { name: "beside a slice", x: 165, y: 60, found: undefined },
    { name: "far from all", x: 190, y: 90, found: undefined },
    { name: "at what may not be focused", x: 20, y: 90, candidates: [high], found: "high" },
  ])("$name", ({ x, y, candidates, found }) => {
    expect(nearestFocusPoint(index, x, y, 40, candidates)?.key).toBe(found);
  });

  it("measures to rounded corners", () => {
    const box = { x: 0, y: 0, width: 100, height: 100 };
    expect(roundedRectDistance(50, 50, box, [20, 0, 0, 0])).toBe(0);
    // The corner's center is (20, 20), about 28.28 away. Less the radius of 20 that leaves 8.28,
    // squared about 68.6.
    expect(roundedRectDistance(0, 0, box, [20, 0, 0, 0])).toBeCloseTo((Math.hypot(20, 20) - 20) ** 2);
    // This corner has radius 0: 3 to the right and 4 below give 9 + 16 = 25.
    expect(roundedRectDistance(103, 104, box, [20, 0, 0, 0])).toBe(25);
  });
});

describe("focus along an axis", () => {
  const [a1, b1, a2, b2] = [point("a1", 10, 50), point("b1", 10, 20), point("a2", 90, 40), point("b2", 90, 70)];
  const points = [a1, b1, a2, b2];
  const keys = (found: readonly FocusPoint[]) => found.map(({ key }) => key).join(" ");
  const grouped = axisFocusStrategy("x", true);

  it("takes the column, the nearest of it first", () => {
    // The place is 20 from the column at 10 and 60 from the one at 90. In that column b1 is 5 away
    // and a1 is 25, so b1 leads.
    expect(keys(grouped.resolve(points, { x: 30, y: 25, maxDistance: 40 }))).toBe("b1 a1");
    // Both columns are exactly 40 away, and only a distance below the limit counts.
    expect(keys(grouped.resolve(points, { x: 50, y: 25, maxDistance: 40 }))).toBe("");
    expect(keys(axisFocusStrategy("x", false).resolve(points, { x: 80, y: 99, maxDistance: 40 }))).toBe("b2");
  });

  // Navigation keeps the topmost point of each column, b1 and a2. At the last one an arrow stays
  // where it is, and without a start it leads to the first.
  it.each([
    { from: null, pressed: "ArrowRight", to: b1 },
    { from: b1, pressed: "ArrowRight", to: a2 },
    { from: a2, pressed: "ArrowDown", to: a2 },
    { from: a2, pressed: "Home", to: b1 },
    { from: null, pressed: "End", to: a2 },
    { from: b1, pressed: "x", to: undefined },
  ])("goes from column to column by $pressed", ({ from, pressed, to }) => {
    expect(nextFocusPoint(grouped.navigation(points), from, pressed)).toBe(to);
    expect(nextFocusPoint([], from, pressed)).toBe(pressed === "x" ? undefined : null);
  });

  it("goes down lying bars, however long they are", () => {
    // Sorted by y alone: 20, 40, 50, 70.
    expect(keys(axisFocusStrategy("y", false).navigation(points))).toBe("b1 a2 a1 b2");
  });

  it("finds a point again among several with its key", () => {
    const datum = { id: 1 };
    // All three share a key, so each expectation reaches a later rule: the same datum object, then
    // mark and values, then mark and datum index.
    const twins = [
      point("a", 0, 0, { datumIndex: 1 }),
      point("a", 5, 5, { datum }),
      point("a", 9, 9, { markId: "other" }),
    ];
    expect(findMatchingPoint(twins, point("a", 7, 7, { datum }))).toBe(twins[1]);
    expect(findMatchingPoint(twins, point("a", 9, 9, { markId: "other" }))).toBe(twins[2]);
    expect(findMatchingPoint(twins, point("a", 7, 7, { datumIndex: 1 }))).toBe(twins[0]);
    expect(findMatchingPoint(twins, point("b", 0, 0))).toBeUndefined();
  });

  it("lists rows from top to bottom, or in the order of the colors", () => {
    const colors = { domain: ["b", "a"] } as never;
    expect(keys(sortFocusRows([a1, b1], { colors }))).toBe("b1 a1");
    // By place `a` would come first, 0 before 9, so only the color domain can give the order
    // expected here.
    const series = [point("a", 0, 0, { group: "a" }), point("b", 0, 9, { group: "b" })];
    expect(keys(sortFocusRows(series, { colors }, "color-domain"))).toBe("b a");
  });
});

describe("tooltip place", () => {
  const bounds = { left: 0, top: 0, right: 300, bottom: 200 };
  // Above, the box is centered: 150 - 80 / 2 = 110, and 100 - 20 - 10 = 70 with a gap of 10. For
  // the anchor at y = 10 the same sum is -20, outside the bounds, so the box goes to the right at
  // 50 + 10 = 60. A box of 400 by 300 exceeds the bounds both ways and is held 8 from the left and
  // top edges.
  it.each([
    { name: "above", anchor: { x: 150, y: 100 }, place: { placement: "top", left: 110, top: 70 } },
    {
      name: "beside, where nothing fits above",
      anchor: { x: 50, y: 10 },
      place: { placement: "right", left: 60, top: 10 },
    },
    {
      name: "within the edges, where nothing fits",
      anchor: { x: 0, y: 0 },
      size: [400, 300],
      place: { left: 8, top: 8 },
    },
  ])("$name", ({ anchor, size: [width, height] = [80, 20], place }) => {
    // Only the fields listed in `place` are compared, so the last case says nothing about
    // `placement`.
    expect(placeTooltip({ anchor, width: width ?? 0, height: height ?? 0, bounds })).toMatchObject(place);
  });
});
