/*
 * Turns the anchor option into scene coordinates. A function is asked for the whole place; a
 * string applies to both axes, and an object may choose differently for x and y. Choices that
 * cannot be resolved fall back to the focused point's own coordinates.
 */
import type { FocusPoint, ScenePointer } from "../scene/scene";
import type { TooltipAnchor, TooltipRequest } from "./tooltip-types";

/** The place in the scene that a tooltip points at. */
export function tooltipAnchor(
  points: readonly FocusPoint[],
  { point, scene, pointer, focus }: Pick<TooltipRequest, "point" | "scene" | "pointer" | "focus">,
  anchor: TooltipAnchor = "point",
): ScenePointer {
  const ownPlace = { x: point.x, y: point.y };
  const { chart: plot, width, height, scales } = scene;
  if (typeof anchor === "function") {
    const place = anchor(points, { focus, pointer, plot, surface: { width, height }, scales });
    // One missing or non-finite coordinate discards the whole answer, so x and y never come from
    // different sources.
    return Number.isFinite(place?.x) && Number.isFinite(place?.y) ? { x: place.x, y: place.y } : ownPlace;
  }
  const axes = typeof anchor === "string" ? { x: anchor, y: anchor } : anchor;

  const along = (axis: "x" | "y", from: string | undefined): number => {
    const [start, length] = axis === "x" ? [plot.x, plot.width] : [plot.y, plot.height];
    switch (from) {
      case "pointer":
        return pointer?.[axis] ?? point[axis];
      case "value": {
        // The viewport scale, when present, goes first. A missing scale yields NaN, which the
        // check below turns into the point's place.
        const scale = scales[axis];
        const value = axis === "x" ? point.xValue : point.yValue;
        const place = scale && scale.type !== "none" ? (scale.viewport ?? scale).map(value) : Number.NaN;
        return Number.isFinite(place) ? place : point[axis];
      }
      case "group-center": {
        // The middle between the extremes, not the average: places 10, 20 and 60 give 35.
        // Including the primary point keeps the list from being empty.
        const places = [point, ...points].map((one) => one[axis]);
        return (Math.min(...places) + Math.max(...places)) / 2;
      }
      // Edge names count only on their own axis, so "plot-left" asked for y ends in the default.
      case axis === "x" ? "plot-left" : "plot-top":
        return start;
      case "plot-center":
        return start + length / 2;
      case axis === "x" ? "plot-right" : "plot-bottom":
        return start + length;
      default:
        return point[axis];
    }
  };
  return { x: along("x", axes.x), y: along("y", axes.y) };
}
