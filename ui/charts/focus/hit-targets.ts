/*
 * Flattens a scene tree into a list of shapes that carry an interaction, and measures how far a
 * pointer is from each of them. The walk adds up group translations and intersects group clips, so
 * a target holds its bounds and clip in scene coordinates while its node keeps its own
 * coordinates. Distance checks therefore take the offsets off the pointer before they measure the
 * shape, but compare the clip with the pointer as it is. Distances stay squared throughout, and 0
 * means on the shape.
 */
import { interactionPoints } from "../scene/points";
import { normalizedBox } from "../scene/rounded-rect";
import type { Box, CornerRadii, FocusPoint, Interaction, Position, SceneNode } from "../scene/scene";
import {
  boxDistance,
  insideRings,
  lineDistance,
  pointDistance,
  roundedRectDistance,
  segmentDistance,
} from "./distances";

/** Thin lines can be hit within some pixels. */
const LINE_REACH = 4;

/** A drawn shape that the pointer can find. */
export type HitTarget = {
  node: SceneNode & { interaction: Interaction };
  offsetX: number;
  offsetY: number;
  bounds: Box;
  clip?: Box;
};

/** What can be hit, in the order in which it is drawn, and the points that belong to a shape. */
export function collectHitTargets(nodes: readonly SceneNode[]) {
  const targets: HitTarget[] = [];
  const attachedPoints = new Set<FocusPoint>();

  const visit = (node: SceneNode, offsetX: number, offsetY: number, clip: Box | undefined) => {
    if (node.kind === "group") {
      // A group with its own focus is passed over with its whole subtree, so its children add
      // neither targets nor attached points.
      if (node.focus) return;
      // The clip is moved by the offset from outside, before the group's own translation is added:
      // it lies in the parent's coordinates and does not travel with the children.
      const ownClip = node.clip && moved(node.clip, offsetX, offsetY);
      // Clips that share nothing give a box of negative size. Any further overlap with that box
      // stays negative, so everything below such a group is dropped at the bounds check.
      const inner = ownClip && clip ? overlap(ownClip, clip) : (ownClip ?? clip);
      const [x, y] = [offsetX + (node.translateX ?? 0), offsetY + (node.translateY ?? 0)];
      for (const child of node.children) visit(child, x, y, inner);
      return;
    }
    if (node.kind === "label" || !node.interaction) return;
    // Points are noted before the bounds are checked, so those of a shape that is clipped away
    // still count as attached.
    for (const point of interactionPoints(node.interaction)) attachedPoints.add(point);
    const own = nodeBounds(node);
    if (!own) return;
    const whole = moved(own, offsetX, offsetY);
    const bounds = clip ? overlap(whole, clip) : whole;
    // A size of exactly 0 passes, so a flat rect or one that just touches the clip remains a
    // target.
    if (bounds.width < 0 || bounds.height < 0) return;
    // The node is copied to carry the interaction in its type, so a target's node is not the same
    // object as the one in the scene.
    targets.push({ node: { ...node, interaction: node.interaction }, offsetX, offsetY, bounds, clip });
  };
  for (const node of nodes) visit(node, 0, 0, undefined);
  return { targets, attachedPoints };
}

function moved({ x, y, width, height }: Box, dx: number, dy: number): Box {
  return { x: x + dx, y: y + dy, width, height };
}

/** What two boxes share. Negative sizes mean that they share nothing. */
function overlap(one: Box, other: Box): Box {
  const x = Math.max(one.x, other.x);
  const y = Math.max(one.y, other.y);
  return {
    x,
    y,
    width: Math.min(one.x + one.width, other.x + other.width) - x,
    height: Math.min(one.y + one.height, other.y + other.height) - y,
  };
}

/**
 * Half the stroke lies on each side of the line: a width of 12 reaches 6 pixels, while a width of
 * 1 gives 0.5 and is raised to 4.
 */
function lineReach(node: SceneNode): number {
  return Math.max(LINE_REACH, (node.style?.strokeWidth ?? 1) / 2);
}

/** The box around a node, in its own coordinates. */
function nodeBounds(node: SceneNode): Box | undefined {
  switch (node.kind) {
    case "rect":
      return normalizedBox(node);
    case "dot":
      return around([[node.x, node.y]], Math.max(0, node.radius));
    case "area":
      return around(node.polygons?.flat() ?? node.points, 0);
    case "polyline":
      return around(node.points, lineReach(node));
    case "rule":
      return around(ruleEnds(node), lineReach(node));
    default:
      return undefined;
  }
}

function ruleEnds({ x1, y1, x2, y2 }: { x1: number; y1: number; x2: number; y2: number }): [Position, Position] {
  return [
    [x1, y1],
    [x2, y2],
  ];
}

/**
 * Points (10, 20) and (30, 5) with a reach of 4 give x 6, y 1, width 28 and height 23. Without
 * points the infinite start values would remain, so there is no box and the node becomes no
 * target.
 */
function around(points: readonly Position[], reach: number): Box | undefined {
  if (points.length === 0) return undefined;
  let [left, top, right, bottom] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY, -Infinity, -Infinity];
  for (const [x, y] of points) {
    left = Math.min(left, x);
    top = Math.min(top, y);
    right = Math.max(right, x);
    bottom = Math.max(bottom, y);
  }
  return { x: left - reach, y: top - reach, width: right - left + 2 * reach, height: bottom - top + 2 * reach };
}

/** Whether a place in the scene lies on a target's shape. */
export function hitTestNode(target: HitTarget, x: number, y: number): boolean {
  return nodeDistanceSquared(target, x, y) === 0;
}

/** How far a place in the scene is from a target's shape, squared; 0 on it. What is cut off does not count. */
export function nodeDistanceSquared({ node, offsetX, offsetY, clip }: HitTarget, x: number, y: number): number {
  const distance = shapeDistance(node, x - offsetX, y - offsetY);
  // The larger distance counts: a place on the shape (0) but outside the clip (say 9) gives 9 and
  // is no hit.
  return clip ? Math.max(distance, boxDistance(x, y, clip)) : distance;
}

function shapeDistance(node: SceneNode, x: number, y: number): number {
  // The reach has to come off the plain distance, not the squared one: 100 with a reach of 4
  // becomes (10 - 4)² = 36. Within the reach the result is exactly 0, which the hit test relies
  // on.
  const beyond = (squared: number, reach: number) => Math.max(0, Math.sqrt(squared) - reach) ** 2;
  switch (node.kind) {
    case "rect": {
      const radius = node.radius ?? 0;
      const radii: CornerRadii = node.cornerRadii ?? [radius, radius, radius, radius];
      return roundedRectDistance(x, y, node, radii);
    }
    case "dot":
      return beyond(pointDistance(x, y, [node.x, node.y]), Math.max(0, node.radius));
    case "area": {
      const rings = node.polygons ?? [node.points];
      // The inside has to be asked first, since the distance to the rings' lines is above 0 in the
      // middle of an area.
      if (insideRings(x, y, rings)) return 0;
      return Math.min(...rings.map((ring) => lineDistance(x, y, ring, true)));
    }
    case "polyline":
      return beyond(lineDistance(x, y, node.points), lineReach(node));
    case "rule":
      return beyond(segmentDistance(x, y, ...ruleEnds(node)), lineReach(node));
    default:
      return Number.POSITIVE_INFINITY;
  }
}
