/*
 * Works out where a tooltip goes and in which order its rows stand; the two jobs are independent
 * of each other. Placement tries each wanted side, adds up how far the box would stick out, takes
 * the side with the least and then pushes the box inside the edges. Sorting returns a new array in
 * each case and leaves the focused points as they were.
 */
import type { ChartScene, FocusPoint } from "../scene/scene";
import { sameValue } from "../scene/value-text";

export type TooltipPlacement = "top" | "right" | "bottom" | "left";
export type PlacementOption = "auto" | TooltipPlacement | readonly TooltipPlacement[];

const DEFAULT_PLACEMENTS: readonly TooltipPlacement[] = ["top", "right", "left", "bottom"];
const DEFAULT_OFFSET = 10;
/** How far the tooltip stays from the edges. */
const EDGE = 8;

type PlacementRequest = {
  anchor: { x: number; y: number };
  width: number;
  height: number;
  bounds: { left: number; top: number; right: number; bottom: number };
  placement?: PlacementOption;
  offset?: number;
};

/** Puts the tooltip beside its anchor, on the side where it fits. */
export function placeTooltip({ anchor, width, height, bounds, placement, offset }: PlacementRequest) {
  // An offset that is missing, NaN or infinite gives the default of 10, and a negative one gives
  // 0.
  const gap = Number.isFinite(offset) ? Math.max(0, offset ?? 0) : DEFAULT_OFFSET;
  const least = { left: bounds.left + EDGE, top: bounds.top + EDGE };
  // A tooltip larger than the room keeps its left and upper edges in view: with bounds from 0 to
  // 100 and a width of 120, 100 - 8 - 120 = -28 is raised to 8.
  const most = {
    left: Math.max(least.left, bounds.right - EDGE - width),
    top: Math.max(least.top, bounds.bottom - EDGE - height),
  };
  const places = candidates(placement).map((side) => {
    const { left, top } = besideAnchor(side, anchor, width, height, gap);
    const overflow =
      Math.max(0, least.left - left) +
      Math.max(0, left + width - (bounds.right - EDGE)) +
      Math.max(0, least.top - top) +
      Math.max(0, top + height - (bounds.bottom - EDGE));
    return { side, left, top, overflow };
  });
  // Only a strictly smaller overflow replaces the earlier side, so the order of the candidates is
  // the order of preference. The list must not be empty, because there is no start value.
  const best = places.reduce((one, other) => (other.overflow < one.overflow ? other : one));
  return {
    placement: best.side,
    left: Math.min(most.left, Math.max(least.left, best.left)),
    top: Math.min(most.top, Math.max(least.top, best.top)),
  };
}

function candidates(option: PlacementOption | undefined): readonly TooltipPlacement[] {
  if (typeof option === "string" && option !== "auto") return [option];
  // An empty list counts as no wish and falls back to the defaults.
  return typeof option === "object" && option.length > 0 ? option : DEFAULT_PLACEMENTS;
}

function besideAnchor(
  side: TooltipPlacement,
  { x, y }: PlacementRequest["anchor"],
  width: number,
  height: number,
  gap: number,
) {
  switch (side) {
    case "top":
      // For an anchor at (100, 50), a box of 40 by 20 and a gap of 10, this gives left 80 and top
      // 20.
      return { left: x - width / 2, top: y - gap - height };
    case "bottom":
      return { left: x - width / 2, top: y + gap };
    // Downwards from the anchor: a bar that reaches the upper edge still has its tooltip beside it.
    case "left":
      return { left: x - gap - width, top: y };
    case "right":
      return { left: x + gap, top: y };
  }
}

export type FocusSort = "focus" | "color-domain" | ((one: FocusPoint, other: FocusPoint) => number);

/** The focused points in the order in which a tooltip lists them. */
export function sortFocusRows(
  points: readonly FocusPoint[],
  { colors }: Pick<ChartScene, "colors">,
  sort?: FocusSort,
): FocusPoint[] {
  if (sort === "focus") return [...points];
  if (typeof sort === "function") return [...points].sort(sort);
  if (sort === "color-domain") {
    const place = ({ group }: FocusPoint) => {
      const index = colors.domain.findIndex((value) => sameValue(value, group));
      // Groups that the color domain does not know go last, in the order in which they came.
      return index < 0 ? colors.domain.length : index;
    };
    return [...points].sort((one, other) => place(one) - place(other));
  }
  const shares = (channel: "xValue" | "yValue") =>
    points.every((point) => sameValue(point[channel], points[0]?.[channel]));
  // Points that share their y value but not their x value are read from left to right; all others
  // go from top to bottom, with x deciding ties.
  const [first, second] = shares("yValue") && !shares("xValue") ? (["x", "y"] as const) : (["y", "x"] as const);
  return [...points].sort((one, other) => one[first] - other[first] || one[second] - other[second]);
}
