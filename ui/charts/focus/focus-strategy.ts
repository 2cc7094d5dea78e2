import type { FocusMode } from "../scene/definition";
import type { FocusPoint } from "../scene/scene";
import type { HitTarget } from "./hit-targets";

export type SpatialIndex = {
  points: readonly FocusPoint[];
  targets: readonly HitTarget[];
  attachedPoints: ReadonlySet<FocusPoint>;
};

/** How a chart chooses what is focused together. */
export type FocusStrategy = {
  /** The points that a pointer means, the primary one first. */
  resolve: (points: readonly FocusPoint[], pointer: { x: number; y: number; maxDistance: number }) => FocusPoint[];
  /** The points focused together with one, that one first. */
  group: (points: readonly FocusPoint[], point: FocusPoint) => FocusPoint[];
  /** The points in the order of the arrow keys. */
  navigation: (points: readonly FocusPoint[]) => FocusPoint[];
};

/** Focuses by the distance along one axis; grouped, everything at the same place of it. */
export function axisFocusStrategy(axis: "x" | "y", grouped: boolean): FocusStrategy {
  const cross = axis === "x" ? "y" : "x";
  // Computed places can differ by a hair.
  const place = (point: FocusPoint) => Math.round(point[axis] * 100);
  const column = (points: readonly FocusPoint[], point: FocusPoint) =>
    points.filter((other) => place(other) === place(point));
  const withFirst = (points: readonly FocusPoint[], point: FocusPoint) => [
    point,
    ...column(points, point).filter((other) => other !== point),
  ];
  return {
    resolve(points, pointer) {
      const nearest = closest(points, (point) => Math.abs(point[axis] - pointer[axis]), pointer.maxDistance);
      if (!nearest) return [];
      const inColumn = [nearest, ...column(points, nearest).filter((point) => point !== nearest)];
      const primary = closest(inColumn, (point) => Math.abs(point[cross] - pointer[cross])) ?? nearest;
      return grouped ? withFirst(points, primary) : [primary];
    },
    group: (points, point) => (grouped ? withFirst(points, point) : [point]),
    navigation(points) {
      // Along the axis: the arrow that points down leads to the bar below, not to a longer one.
      const sorted = [...points].sort((one, other) => one[axis] - other[axis] || one[cross] - other[cross]);
      if (!grouped) return sorted;
      const seen = new Set<number>();
      return sorted.filter((point) => !seen.has(place(point)) && seen.add(place(point)));
    },
  };
}

function closest(
  points: readonly FocusPoint[],
  distance: (point: FocusPoint) => number,
  limit = Number.POSITIVE_INFINITY,
): FocusPoint | undefined {
  let best: FocusPoint | undefined;
  let least = limit;
  for (const point of points) {
    if (distance(point) < least) {
      best = point;
      least = distance(point);
    }
  }
  return best;
}

/** The strategy that a definition names. None means the nearest shape or point. */
export function focusStrategy(focus: false | FocusMode | FocusStrategy | undefined): FocusStrategy | undefined {
  if (typeof focus === "object") return focus;
  if (!focus || focus === "nearest") return undefined;
  return axisFocusStrategy(focus.endsWith("x") ? "x" : "y", focus.startsWith("group"));
}
