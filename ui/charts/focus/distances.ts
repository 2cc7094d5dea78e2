/*
 * Measures how far a place is from shapes. The distances are squared, which keeps their order and
 * saves the root, so a limit compared with them must be squared too. Lines are measured to the
 * outline alone; whether a place lies within it is for `insideRings` to tell.
 */
import { limitedRadii, normalizedBox } from "../scene/rounded-rect";
import type { Box, CornerRadii, Position } from "../scene/scene";

const square = (value: number) => value * value;

/**
 * Squared: from (0, 0) to (3, 4) it gives 25, not 5.
 */
export function pointDistance(x: number, y: number, [toX, toY]: Position): number {
  return square(x - toX) + square(y - toY);
}

/** Squared distance to a rectangle, 0 inside. */
export function boxDistance(x: number, y: number, box: Box): number {
  // Only the side that is passed counts. For a box from 0 to 100, x = 103 gives max(-103, 0, 3) =
  // 3.
  const dx = Math.max(box.x - x, 0, x - box.x - box.width);
  const dy = Math.max(box.y - y, 0, y - box.y - box.height);
  return dx * dx + dy * dy;
}

export function segmentDistance(x: number, y: number, from: Position, to: Position): number {
  const [dx, dy] = [to[0] - from[0], to[1] - from[1]];
  const length = dx * dx + dy * dy;
  // Where the place falls along the segment, 0 at `from` and 1 at `to`. From (0, 0) to (10, 0),
  // the place (15, 2) has 1.5, which is cut to 1 and gives 25 + 4 = 29. A segment without length
  // takes 0 instead of dividing by zero.
  const share = length > 0 ? ((x - from[0]) * dx + (y - from[1]) * dy) / length : 0;
  const kept = Math.min(1, Math.max(0, share));
  return pointDistance(x, y, [from[0] + kept * dx, from[1] + kept * dy]);
}

/** Squared distance to a line through points, closed or open. */
export function lineDistance(x: number, y: number, points: readonly Position[], closed = false): number {
  const [first] = points;
  if (!first) return Number.POSITIVE_INFINITY;
  const corners = closed ? [...points, first] : points;
  // After `slice(1)` the same index in `corners` is the point before `to`. Starting from the first
  // point also covers a line of one point.
  return corners
    .slice(1)
    .reduce(
      (least, to, index) => Math.min(least, segmentDistance(x, y, corners[index] ?? to, to)),
      pointDistance(x, y, first),
    );
}

/** Whether a place lies inside the rings; a ring within a ring is a hole. */
export function insideRings(x: number, y: number, rings: readonly (readonly Position[])[]): boolean {
  let inside = false;
  for (const ring of rings) {
    ring.forEach(([toX, toY], index) => {
      const [fromX, fromY] = ring.at(index - 1) ?? [toX, toY];
      // Each edge that crosses the height of y to the right of x flips the answer. A level edge
      // fails the first test, so nothing is divided by zero.
      if (fromY > y !== toY > y && x < ((toX - fromX) * (y - fromY)) / (toY - fromY) + fromX) inside = !inside;
    });
  }
  return inside;
}

/** Squared distance to a rectangle with rounded corners, 0 inside. */
export function roundedRectDistance(x: number, y: number, rect: Box, radii: CornerRadii): number {
  const box = normalizedBox(rect);
  const [tl, tr, br, bl] = limitedRadii(box, radii);
  const { x: left, y: top } = box;
  const [right, bottom] = [left + box.width, top + box.height];
  // Each corner: its center and the direction in which it is cut.
  const corners = [
    { radius: tl, cx: left + tl, cy: top + tl, sx: -1, sy: -1 },
    { radius: tr, cx: right - tr, cy: top + tr, sx: 1, sy: -1 },
    { radius: br, cx: right - br, cy: bottom - br, sx: 1, sy: 1 },
    { radius: bl, cx: left + bl, cy: bottom - bl, sx: -1, sy: 1 },
  ];
  // Only a place beyond a corner's center in both directions is measured to the arc; elsewhere the
  // plain box is right.
  const corner = corners.find(({ cx, cy, sx, sy }) => (x - cx) * sx > 0 && (y - cy) * sy > 0);
  if (corner) return square(Math.max(0, Math.hypot(x - corner.cx, y - corner.cy) - corner.radius));
  return boxDistance(x, y, box);
}
