import type { FocusPoint } from "../scene/scene";
import { sameValue } from "../scene/value-text";

/** Finds a remembered point again after the chart was laid out anew. */
export function findMatchingPoint(points: readonly FocusPoint[], remembered: FocusPoint): FocusPoint | undefined {
  const sameKey = points.filter(({ key }) => key === remembered.key);
  if (sameKey.length < 2) return sameKey[0];
  const { datum, markId, datumIndex, group, xValue, yValue } = remembered;
  const byDatum =
    typeof datum === "object" && datum !== null ? sameKey.find((point) => point.datum === datum) : undefined;
  return (
    byDatum ??
    sameKey.find(
      (point) =>
        point.markId === markId &&
        sameValue(point.group, group) &&
        sameValue(point.xValue, xValue) &&
        sameValue(point.yValue, yValue),
    ) ??
    sameKey.find((point) => point.markId === markId && point.datumIndex === datumIndex) ??
    sameKey[0]
  );
}

/** The order of the arrow keys where no strategy tells another: around the center, or from left to right. */
export function readingOrder(points: readonly FocusPoint[]): FocusPoint[] {
  const [first, second] = points.every(({ polar }) => polar)
    ? [({ polar }: FocusPoint) => polar?.angle ?? 0, ({ polar }: FocusPoint) => polar?.radius ?? 0]
    : [({ x }: FocusPoint) => x, ({ y }: FocusPoint) => y];
  return [...points].sort((one, other) => first(one) - first(other) || second(one) - second(other));
}

const STEPS: Readonly<Record<string, 1 | -1>> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

/**
 * Where a key leads among points in the order of the keys: to a point, to none without points,
 * or `undefined` when the key does not move the focus.
 */
export function nextFocusPoint(
  points: readonly FocusPoint[],
  current: FocusPoint | null,
  key: string,
): FocusPoint | null | undefined {
  const step = STEPS[key];
  if (!step && key !== "Home" && key !== "End") return undefined;
  const [first] = points;
  if (!first) return null;
  if (key === "End") return points.at(-1) ?? null;
  const match = current && findMatchingPoint(points, current);
  if (!step || !match) return first;
  return points[points.indexOf(match) + step] ?? match;
}
