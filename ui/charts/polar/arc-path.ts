import type { Position } from "../scene/scene";
import { numberText } from "../scene/value-text";

/** A ring's part. Angles begin at twelve o'clock and grow clockwise. */
export type ArcShape = {
  startAngle: number;
  endAngle: number;
  innerRadius: number;
  outerRadius: number;
  cornerRadius?: number;
  /** Leaves the same distance between neighbours at every radius: this angle at `padRadius`. */
  padAngle?: number;
  padRadius?: number;
};

/** Takes the commands of a drawing, as a canvas does. */
export type ArcContext = {
  moveTo: (x: number, y: number) => void;
  lineTo: (x: number, y: number) => void;
  arc: (x: number, y: number, radius: number, start: number, end: number, anticlockwise: boolean) => void;
  closePath: () => void;
};

const TURN = 2 * Math.PI;
const SAMPLE_STEP = Math.PI / 24;
const place = (angle: number, radius: number): Position => [Math.sin(angle) * radius, -Math.cos(angle) * radius];
/** The same direction as a canvas counts it: from three o'clock. */
const canvasAngle = (angle: number) => angle - Math.PI / 2;

/** Draws a shape around the point 0, 0. */
export function drawArc(context: ArcContext, shape: ArcShape): void {
  const [inner, outer] = [shape.innerRadius, shape.outerRadius]
    .map((radius) => Math.max(0, radius))
    .sort((a, b) => a - b);
  const from = Math.min(shape.startAngle, shape.endAngle);
  const to = Math.max(shape.startAngle, shape.endAngle);
  if (inner === undefined || outer === undefined || outer === 0 || from === to) return;

  if (to - from >= TURN - 1e-9) {
    context.moveTo(...place(from, outer));
    context.arc(0, 0, outer, canvasAngle(from), canvasAngle(from) + TURN, false);
    if (inner > 0) {
      context.moveTo(...place(from, inner));
      context.arc(0, 0, inner, canvasAngle(from), canvasAngle(from) - TURN, true);
    }
    context.closePath();
    return;
  }

  const half = (to - from) / 2;
  const { padAngle = 0, padRadius = Math.hypot(inner, outer) } = shape;
  // Each side stands this far from the line to the center.
  const side = (padAngle * padRadius) / 2;
  const corner = fittingCorner(shape.cornerRadius ?? 0, half, inner, outer, side);

  const ringEnd = (radius: number, centerRadius: number) => {
    const offset = side + corner;
    const turn = Math.min(half, Math.asin(Math.min(1, offset / centerRadius)));
    const along = Math.sqrt(Math.max(0, centerRadius ** 2 - offset ** 2));
    /** Where the straight side meets the corner, on the side of an angle. */
    const edge = (angle: number, direction: 1 | -1): Position => {
      const [x, y] = place(angle, along);
      return [x + direction * side * Math.cos(angle), y + direction * side * Math.sin(angle)];
    };
    return { radius, centerRadius, turn, edge };
  };
  const roundCorner = (center: Position, start: Position, end: Position) => {
    if (corner === 0) return;
    const angleTo = ([x, y]: Position) => Math.atan2(y - center[1], x - center[0]);
    context.arc(...center, corner, angleTo(start), angleTo(end), false);
  };

  const rim = ringEnd(outer, outer - corner);
  const rimStart = rim.edge(from, 1);
  const rimEnd = rim.edge(to, -1);
  context.moveTo(...rimStart);
  roundCorner(place(from + rim.turn, rim.centerRadius), rimStart, place(from + rim.turn, outer));
  context.arc(0, 0, outer, canvasAngle(from + rim.turn), canvasAngle(to - rim.turn), false);
  roundCorner(place(to - rim.turn, rim.centerRadius), place(to - rim.turn, outer), rimEnd);

  const hub = inner > 0 ? ringEnd(inner, inner + corner) : undefined;
  if (hub && hub.turn < half) {
    const hubEnd = hub.edge(to, -1);
    const hubStart = hub.edge(from, 1);
    context.lineTo(...hubEnd);
    roundCorner(place(to - hub.turn, hub.centerRadius), hubEnd, place(to - hub.turn, inner));
    context.arc(0, 0, inner, canvasAngle(to - hub.turn), canvasAngle(from + hub.turn), true);
    roundCorner(place(from + hub.turn, hub.centerRadius), place(from + hub.turn, inner), hubStart);
  } else {
    // Both sides meet before they reach the hub.
    context.lineTo(...place(from + half, Math.min(outer, side / Math.max(Math.sin(half), 1e-6))));
  }
  context.closePath();
}

/** The largest corner up to the wanted one that fits the ring and the slice. */
function fittingCorner(wanted: number, half: number, inner: number, outer: number, side: number): number {
  const sine = Math.sin(half);
  const limits = [wanted, (outer - inner) / 2];
  if (half < Math.PI / 2) {
    limits.push((outer * sine - side) / (1 + sine));
    if (inner > 0) limits.push((inner * sine - side) / (1 - sine));
  }
  return Math.max(0, Math.min(...limits));
}

/** The middle of a shape. */
export function arcCentroid({ startAngle, endAngle, innerRadius, outerRadius }: ArcShape): Position {
  return place((startAngle + endAngle) / 2, (innerRadius + outerRadius) / 2);
}

/** The signed way of a canvas arc. */
function arcSweep(start: number, end: number, anticlockwise: boolean): number {
  const sweep = end - start;
  if (anticlockwise) return sweep <= -TURN ? -TURN : -(((-sweep % TURN) + TURN) % TURN);
  return sweep >= TURN ? TURN : ((sweep % TURN) + TURN) % TURN;
}

/** A drawing as path data; empty when nothing was drawn. */
export function arcPath(draw: (context: ArcContext) => void): string {
  let path = "";
  let end = "";
  const line = (command: string, x: number, y: number) => {
    const point = `${numberText(x)},${numberText(y)}`;
    if (command !== "L" || point !== end) path += command + point;
    end = point;
  };
  draw({
    moveTo: (x, y) => line("M", x, y),
    lineTo: (x, y) => line("L", x, y),
    arc(x, y, radius, start, stop, anticlockwise) {
      const sweep = arcSweep(start, stop, anticlockwise);
      // One command cannot lead around to where it began.
      const pieces = Math.abs(sweep) > Math.PI * 1.99 ? 2 : 1;
      line("L", x + radius * Math.cos(start), y + radius * Math.sin(start));
      for (let piece = 1; piece <= pieces; piece++) {
        const angle = start + (sweep * piece) / pieces;
        const large = Math.abs(sweep) / pieces > Math.PI ? 1 : 0;
        path += `A${[radius, radius, 0, large, sweep > 0 ? 1 : 0].map(numberText).join(",")},`;
        line("", x + radius * Math.cos(angle), y + radius * Math.sin(angle));
      }
    },
    closePath: () => {
      path += "Z";
    },
  });
  return path;
}

/** The outline of a drawing as points, for finding what the pointer is on. */
export function sampleArcPath(draw: (context: ArcContext) => void): Position[] {
  const points: Position[] = [];
  const add = (x: number, y: number) => {
    const last = points.at(-1);
    const repeats = last && Math.abs(last[0] - x) < 1e-9 && Math.abs(last[1] - y) < 1e-9;
    if (Number.isFinite(x) && Number.isFinite(y) && !repeats) points.push([x, y]);
  };
  draw({
    moveTo: add,
    lineTo: add,
    arc(x, y, radius, start, end, anticlockwise) {
      const sweep = arcSweep(start, end, anticlockwise);
      const steps = Math.max(1, Math.ceil(Math.abs(sweep) / SAMPLE_STEP));
      for (let step = 0; step <= steps; step++) {
        const angle = start + (sweep * step) / steps;
        add(x + radius * Math.cos(angle), y + radius * Math.sin(angle));
      }
    },
    closePath: () => {},
  });
  return points;
}
