/*
 * Draws one rectangle for each datum that has a position, a value and two ends, either standing or
 * lying. Both directions share one path: the public functions rename their options to position,
 * value, lower and upper, and a `vertical` flag decides which scale and which pixel axis each
 * belongs to. Building the mark settles the ends in data values, by stacking, by grouping from
 * zero or from explicit channels. Rendering then turns them into pixels, thickness and corners.
 * The arrays passed between the two steps are read by datum index and must keep the length of the
 * data.
 */
import { isPositionValue } from "../scales/scale";
import { resolveDatumKeys } from "../scene/datum-keys";
import { type ChartMark, createMark, type RenderContext } from "../scene/mark";
import type { FocusPoint, RectNode } from "../scene/scene";
import { valueKey } from "../scene/value-text";
import {
  type BarRadius,
  barCornerRadii,
  type GroupLayout,
  groupLayoutScale,
  positionBandwidth,
  sharesPositions,
} from "./bar-shape";
import {
  type CartesianOptions,
  type Channel,
  type EndChannel,
  isFiniteNumber,
  type Look,
  readChannel,
  readNumbers,
  readSeries,
  resolveLook,
  seriesLabel,
} from "./channels";
import { type StackOptions, stackCornerSides, stackIntervals } from "./stack";

type BarOptions<Datum> = CartesianOptions<Datum> & {
  /**
   * Without a layout, bars stack unless an end channel is given. Explicit ends may be combined
   * with a group layout, but not with a stack.
   */
  layout?: ({ type: "stack" } & StackOptions) | GroupLayout;
  radius?: BarRadius<Datum>;
  /** The distance from both edges of the band. */
  inset?: number;
  maxThickness?: number;
};

type BarYOptions<Datum> = BarOptions<Datum> & {
  x?: Channel<Datum>;
  y?: EndChannel<Datum>;
  y1?: EndChannel<Datum>;
  y2?: EndChannel<Datum>;
};
type BarXOptions<Datum> = BarOptions<Datum> & {
  y?: Channel<Datum>;
  x?: EndChannel<Datum>;
  x1?: EndChannel<Datum>;
  x2?: EndChannel<Datum>;
};

/** Bars that stand. Without a layout, bars at one place stack. */
export function barY<Datum>(data: readonly Datum[], options: BarYOptions<Datum>): ChartMark {
  // The reported value falls back to the upper end, so a bar given only `y1` and `y2` still has a
  // value for its focus point.
  const { x, y, y1, y2 } = options;
  return barMark(data, options, { vertical: true, position: x, value: y ?? y2, lower: y1, upper: y2 });
}

/** Bars that lie. */
export function barX<Datum>(data: readonly Datum[], options: BarXOptions<Datum>): ChartMark {
  const { y, x, x1, x2 } = options;
  return barMark(data, options, { vertical: false, position: y, value: x ?? x2, lower: x1, upper: x2 });
}

type BarChannels<Datum> = {
  vertical: boolean;
  position?: Channel<Datum>;
  value?: EndChannel<Datum>;
  lower?: EndChannel<Datum>;
  upper?: EndChannel<Datum>;
};

function barMark<Datum>(data: readonly Datum[], options: BarOptions<Datum>, channels: BarChannels<Datum>): ChartMark {
  const { vertical } = channels;
  const { layout, motion, renderer, xScale = "x", yScale = "y" } = options;
  return createMark(
    ({ markIndex }) => {
      const id = options.id ?? `${vertical ? "bar-y" : "bar-x"}-${markIndex}`;
      const bars = readBars(data, options, channels);
      const { positions, lowers, uppers, identity, colors, fromColor } = bars;
      const position = { scale: vertical ? xScale : yScale, values: positions.filter(isPositionValue) };
      const value = {
        scale: vertical ? yScale : xScale,
        values: [...uppers, ...lowers].filter(isFiniteNumber),
        includeZero: channels.lower === undefined,
      };
      const keys = resolveDatumKeys(data, options.key, {
        groups: identity,
        candidates: [positions],
        markId: id,
        warningIdentity: options,
      });
      return {
        id,
        channels: {
          x: vertical ? position : value,
          y: vertical ? value : position,
          color: { scale: "color", values: colors.colorValues },
        },
        seriesFromColor: fromColor,
        ...(options.states?.length && { states: { data, definitions: options.states } }),
        render: (context) => {
          const nodes = drawBars(data, options, { ...bars, id, vertical, keys, layout }, context);
          const className = `ts-chart__bar ${vertical ? "ts-chart__bar-y" : "ts-chart__bar-x"}`;
          return { nodes: [{ kind: "group", key: id, className, ariaHidden: true, children: nodes }] };
        },
      };
    },
    motion,
    renderer,
  );
}

/** Where every bar begins and ends, in the values of the data. */
function readBars<Datum>(data: readonly Datum[], options: BarOptions<Datum>, channels: BarChannels<Datum>) {
  const { layout, radius } = options;
  const { vertical } = channels;
  const explicit = channels.lower !== undefined || channels.upper !== undefined;
  const grouped = layout?.type === "group";
  if (explicit && layout?.type === "stack") {
    const ends = vertical ? "y1 or y2" : "x1 or x2";
    throw new TypeError(`A bar with explicit ${ends} endpoints cannot also configure a stack layout`);
  }
  // Only an explicit `stack` setting is refused here. A plain `{ end }` remains valid for grouped
  // bars and explicit ends, where it rounds the tip of each bar.
  if (typeof radius === "object" && radius.stack && (explicit || grouped)) {
    throw new TypeError("A bar radius can only follow the ends of a stack when the bars are stacked");
  }

  const positions = readChannel(data, channels.position, (_, index) => index);
  const raw = readNumbers(data, channels.value);
  const colors = readSeries(data, options);
  const stacked = !explicit && !grouped;
  // A color channel alone separates series only when bars are grouped or share a place. Four bars
  // over two months make 2 < 4, so color splits them into series; three bars over three months
  // make 3 < 3 false, so color merely paints them and identity stays with `z`, here null for all.
  const bySeries = grouped || (stacked && sharesPositions(positions));
  const identity = bySeries ? colors.series : colors.z;
  const common = { positions, raw, colors, identity, fromColor: bySeries && colors.fromColor };
  if (stacked) {
    const stackOptions: StackOptions = layout ?? {};
    const stackData = { positions, values: raw, series: identity };
    const { starts, ends } = stackIntervals(stackData, stackOptions, "index");
    // An object radius without a `stack` setting counts as "outer". A plain number or function
    // never does, and rounds all four corners of each bar.
    const outer = typeof radius === "object" && (radius.stack ?? "outer") === "outer";
    const { offset = "diverging", anchor } = stackOptions;
    return {
      ...common,
      lowers: starts,
      uppers: ends,
      diverging: offset === "diverging" && !anchor,
      outerEnds: outer ? stackCornerSides(stackData, stackOptions) : undefined,
    };
  }
  const lowers = channels.lower === undefined ? raw.map(() => 0) : readNumbers(data, channels.lower);
  const uppers = channels.upper === undefined ? raw : readNumbers(data, channels.upper);
  return { ...common, lowers, uppers, diverging: false, outerEnds: undefined };
}

type ReadyBars<Datum> = ReturnType<typeof readBars<Datum>> & {
  id: string;
  vertical: boolean;
  keys: readonly unknown[];
  layout: BarOptions<Datum>["layout"];
};

function drawBars<Datum>(
  data: readonly Datum[],
  options: BarOptions<Datum>,
  bars: ReadyBars<Datum>,
  { scales, chart, color }: RenderContext,
): RectNode[] {
  const { id, vertical, positions, raw, lowers, uppers, identity, colors, layout } = bars;
  const { xScale = "x", yScale = "y", inset = 0, maxThickness } = options;
  const positionScale = scales[vertical ? xScale : yScale];
  const valueScale = scales[vertical ? yScale : xScale];
  // Empty data has to leave before the group layout is made, since that throws when the position
  // scale has no bandwidth.
  if (!positionScale || !valueScale || data.length === 0) return [];

  const length = vertical ? chart.width : chart.height;
  // A scale without bands gets an estimated width. On 200 pixels, bars at 20, 60 and 140 give the
  // smallest of 200 / 3, 40 and 80, which is 40, times 0.8: 32 pixels.
  const band = positionBandwidth(positionScale, positions, length);
  // This passes the scale's own bandwidth and not the estimate above, so grouping on a scale
  // without bands throws instead of dividing a guessed width.
  const group = layout?.type === "group" ? groupLayoutScale(layout, identity, positionScale.bandwidth) : undefined;
  const part = group?.bandwidth ?? band;
  // A negative inset counts as zero, and an inset wider than the part leaves a thickness of zero.
  // For a part of 50 pixels and a maximum of 30, the thickness is 30 and the inset becomes (50 -
  // 30) / 2 = 10, which keeps the capped bar centered.
  const thickness = Math.min(Math.max(0, part - 2 * Math.max(0, inset)), maxThickness ?? Number.POSITIVE_INFINITY);
  const effectiveInset = (part - thickness) / 2;
  const asCorners = typeof options.radius === "function" || Boolean(options.states?.length);

  return data.flatMap((datum, index) => {
    const [position, value, lower, upper] = [positions[index], raw[index], lowers[index], uppers[index]];
    if (!isPositionValue(position) || value === undefined || lower === undefined || upper === undefined) return [];
    const middle = positionScale.map(position);
    const [start, end] = [valueScale.map(lower), valueScale.map(upper)];
    // A scale may fail to place a value that passed the checks above; such a bar is skipped so
    // that no NaN reaches the geometry.
    if (![middle, start, end].every(Number.isFinite)) return [];

    // In a diverging stack, a negative value has its tip at the start of its interval; elsewhere
    // the tip is the end. The tip places the focus point, the base becomes the baseline, and both
    // choose the rounded side when no outer ends are given.
    const [tip, base] = bars.diverging && value < 0 ? [start, end] : [end, start];
    // The mapped position is the middle of the band, so half a band leads back to its edge before
    // the group offset is added. With a middle of 50, a band of 100 and an offset of 50, the part
    // starts at 50 - 50 + 50 = 50 and its center is 75.
    const from = middle - band / 2 + (group?.offset(identity[index]) ?? 0);
    const across = { from: from + effectiveInset, center: from + part / 2 };
    // Pixels may fall while values rise, so the smaller one is the origin: ends at 100 and 60 give
    // an origin of 60 and a length of 40.
    const along = { from: Math.min(start, end), length: Math.abs(end - start) };
    const fill = resolveLook(options.fill, data, index) ?? color(colors.colors[index]);
    const series = identity[index] ?? null;
    const key = `${id}:${valueKey(series)}:${valueKey(bars.keys[index])}`;
    const interval = vertical
      ? { y1Value: lower, y2Value: upper, yInterval: "difference" as const }
      : { x1Value: lower, x2Value: upper, xInterval: "difference" as const };
    const point: FocusPoint = {
      key,
      markId: id,
      group: series,
      groupLabel: seriesLabel(series, id),
      datum,
      datumIndex: index,
      xValue: vertical ? position : value,
      yValue: vertical ? value : position,
      ...interval,
      x: vertical ? across.center : tip,
      y: vertical ? tip : across.center,
      color: fill,
    };
    // Undefined means that outer ends play no part and the tip is rounded. With outer ends in use,
    // a bar missing from the map lies inside its stack and gets square corners.
    const outer = bars.outerEnds && (bars.outerEnds.get(index) ?? ("inner" as const));
    const radius = barRadius(options.radius, data, index);
    return [
      {
        kind: "rect",
        key,
        ...(vertical
          ? { x: across.from, y: along.from, width: thickness, height: along.length }
          : { x: along.from, y: across.from, width: along.length, height: thickness }),
        ...barCornerRadii(radius, { vertical, tip, base, start, end, outer }, asCorners),
        inset: effectiveInset,
        insetAxis: vertical ? "x" : "y",
        ...(maxThickness !== undefined && { maxThickness }),
        baseline: base,
        interaction: { point, affinity: vertical ? "x" : "y" },
        style: {
          fill,
          fillOpacity: options.fillOpacity,
          stroke: resolveLook(options.stroke, data, index) ?? "none",
          strokeOpacity: options.strokeOpacity,
          strokeWidth: options.strokeWidth,
          strokeDasharray: resolveLook(options.strokeDasharray, data, index) ?? "none",
        },
      } satisfies RectNode,
    ];
  });
}

/**
 * The `{ end }` wrapper is kept because `barCornerRadii` tells the two kinds apart by it: a bare
 * number rounds every corner, an object only the chosen end. An end that resolves to nothing
 * becomes 0, which gives square corners.
 */
function barRadius<Datum>(radius: BarRadius<Datum> | undefined, data: readonly Datum[], index: number) {
  if (typeof radius !== "object") return resolveLook<Datum, number>(radius as Look<Datum, number>, data, index);
  return { end: resolveLook<Datum, number>(radius.end, data, index) ?? 0 };
}
