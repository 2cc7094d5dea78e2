import { bandScale } from "../scales/band-scale";
import { materializeScale } from "../scales/domain";
import type { PositionScale, Scale, ScaleFactory } from "../scales/scale";
import type { CornerRadii, RectNode } from "../scene/scene";
import { distinctValues, valueKey, valueText } from "../scene/value-text";
import type { Look } from "./channels";
import type { OuterEnds } from "./stack";

export type GroupLayout = { type: "group"; padding?: number; scale?: Scale | ScaleFactory };

/** The corners of bars: all alike, or only those at the end that tells the value. */
export type BarRadius<Datum> = Look<Datum, number> | { end?: Look<Datum, number>; stack?: "outer" | "each" };

/** Divides each band among the series. */
export function groupLayoutScale({ padding = 0.1, scale }: GroupLayout, series: readonly unknown[], bandwidth: number) {
  if (!(bandwidth > 0)) throw new TypeError("A grouped bar layout requires a band scale");
  if (series.some((value) => value === null || value === undefined)) {
    throw new TypeError("A grouped bar requires an explicit z channel or a discrete color channel");
  }
  const gap = Number.isFinite(padding) ? Math.max(0, padding) : 0.1;
  const values = distinctValues(series);
  const parts = scale ? materializeScale(scale, { values }) : (bandScale().domain(values).padding(gap) as Scale);
  parts.range([0, bandwidth]);
  return {
    bandwidth: parts.bandwidth?.() ?? 0,
    offset(value: unknown): number {
      const start = parts(value);
      if (typeof start === "number") return start;
      throw new TypeError(`Bar group value "${valueText(value)}" is outside the group layout scale domain`);
    },
  };
}

/** How wide bars may be on a scale that has no bands: no wider than the narrowest distance between two of them. */
export function positionBandwidth(scale: PositionScale, positions: readonly unknown[], length: number): number {
  if (scale.bandwidth > 0) return scale.bandwidth;
  const pixels = distinctValues(positions.map(scale.map).filter(Number.isFinite)).sort((a, b) => a - b);
  const distances = pixels.slice(1).map((pixel, index) => pixel - (pixels[index] ?? 0));
  return Math.min(length / Math.max(1, pixels.length), ...distances) * 0.8;
}

/** Whether some bars share their place on the axis. */
export function sharesPositions(positions: readonly unknown[]): boolean {
  return new Set(positions.map(valueKey)).size < positions.length;
}

type BarEnds = {
  vertical: boolean;
  tip: number;
  base: number;
  /** Where the bar's start and end lie, in pixels. */
  start: number;
  end: number;
  /** Given for stacks that are rounded at their outer ends only. */
  outer?: OuterEnds | "inner";
};

/** The corners of one bar. */
export function barCornerRadii(
  radius: number | { end: number } | undefined,
  { vertical, tip, base, start, end, outer }: BarEnds,
  asCorners: boolean,
): Pick<RectNode, "radius" | "cornerRadii"> {
  if (radius === undefined) return {};
  if (typeof radius === "number") {
    return asCorners ? { cornerRadii: [radius, radius, radius, radius] } : { radius };
  }
  const r = radius.end;
  const none: CornerRadii = [0, 0, 0, 0];
  if (tip === base || outer === "inner") return { cornerRadii: none };
  if (outer?.start && outer.end) return { cornerRadii: [r, r, r, r] };
  const [rounded, opposite] = outer ? (outer.end ? [end, start] : [start, end]) : [tip, base];
  const atLowPixel = rounded < opposite;
  if (vertical) return { cornerRadii: atLowPixel ? [r, r, 0, 0] : [0, 0, r, r] };
  return { cornerRadii: atLowPixel ? [r, 0, 0, r] : [0, r, r, 0] };
}
