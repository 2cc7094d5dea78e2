/*
 * Turns a pointer position into one focus point. A shape under the pointer wins outright;
 * otherwise the nearest shape competes with the loose points that belong to no shape, and the
 * winner must lie within reach. Once a shape is chosen, its own points are compared along the axis
 * that its interaction names. The index is built from a scene beforehand, and its targets must
 * stay in drawing order for the topmost hit to be right.
 */
import { interactionPoints } from "../scene/points";
import type { Affinity, Box, ChartScene, FocusPoint } from "../scene/scene";
import { pointDistance } from "./distances";
import type { SpatialIndex } from "./focus-strategy";
import { collectHitTargets, type HitTarget, hitTestNode, nodeDistanceSquared } from "./hit-targets";

/** Prepares a scene for finding what the pointer is at. */
export function createSpatialIndex(scene: Pick<ChartScene, "nodes">, points: readonly FocusPoint[]): SpatialIndex {
  return { points, ...collectHitTargets(scene.nodes) };
}

/** The point that a pointer means: that of the shape under it, else the nearest within reach. */
export function nearestFocusPoint(
  { points, targets, attachedPoints }: SpatialIndex,
  x: number,
  y: number,
  maxDistance: number,
  candidates: readonly FocusPoint[] = points,
): FocusPoint | undefined {
  const allowed = new Set(candidates);
  // A negative distance becomes 0 first; squared as it is, -5 would turn into a reach of 5.
  const reach = Math.max(0, maxDistance) ** 2;
  const pointsOf = ({ node }: HitTarget) => interactionPoints(node.interaction).filter((point) => allowed.has(point));
  // With a narrower choice of candidates, shapes without an allowed point are left out, so they
  // cannot cover the ones beneath them. The comparison is by identity: an equal copy of the points
  // takes the filtering path.
  const open = candidates === points ? targets : targets.filter((target) => pointsOf(target).length > 0);
  if (open.length === 0 && attachedPoints.size === 0) return nearestOf(candidates, x, y, "xy", reach);

  // What is drawn last lies on top.
  const hit = open.findLast((target) => hitTestNode(target, x, y));
  // No reach is passed on: a hit shape gives its nearest allowed point however far away that lies.
  if (hit) return nearestOf(pointsOf(hit), x, y, hit.node.interaction.affinity);

  let best: { score: number; tieBreak: number; target?: HitTarget; point?: FocusPoint } | undefined;
  for (const target of open) {
    const { affinity } = target.node.interaction;
    // Such a shape counts only when the pointer is right on it.
    if (affinity === "geometry") continue;
    const tieBreak = nodeDistanceSquared(target, x, y);
    // Along one axis the other is ignored: with bounds from x 40 to 60, a pointer at x 50 scores 0
    // at any height. The real distance then decides between equal scores.
    const score = affinity === "x" || affinity === "y" ? axisDistance(target.bounds, affinity, x, y) : tieBreak;
    if (!best || score < best.score || (score === best.score && tieBreak < best.tieBreak)) {
      best = { score, tieBreak, target };
    }
  }
  // Nothing can beat a score of 0, so loose points are tried only when no shape has reached it.
  if (best?.score !== 0) {
    for (const point of candidates) {
      if (attachedPoints.has(point)) continue;
      const score = pointDistance(x, y, [point.x, point.y]);
      if (!best || score < best.score) best = { score, tieBreak: score, point };
    }
  }
  if (!best || best.score > reach) return undefined;
  if (best.point) return best.point;
  return best.target && nearestOf(pointsOf(best.target), x, y, best.target.node.interaction.affinity);
}

function axisDistance(bounds: Box, axis: "x" | "y", x: number, y: number): number {
  const [place, start, length] = axis === "x" ? [x, bounds.x, bounds.width] : [y, bounds.y, bounds.height];
  // For a start of 40 and a length of 20, place 35 gives 25 and place 50 gives 0.
  return Math.max(start - place, 0, place - start - length) ** 2;
}

/** The nearest of some points, along an axis where the pointer works along one. */
function nearestOf(
  points: readonly FocusPoint[],
  x: number,
  y: number,
  affinity: Affinity = "xy",
  reach = Number.POSITIVE_INFINITY,
): FocusPoint | undefined {
  let best: { point: FocusPoint; score: number; tieBreak: number } | undefined;
  for (const point of points) {
    const tieBreak = pointDistance(x, y, [point.x, point.y]);
    const score = affinity === "x" ? (point.x - x) ** 2 : affinity === "y" ? (point.y - y) ** 2 : tieBreak;
    if (score > reach) continue;
    if (!best || score < best.score || (score === best.score && tieBreak < best.tieBreak)) {
      best = { point, score, tieBreak };
    }
  }
  return best?.point;
}
