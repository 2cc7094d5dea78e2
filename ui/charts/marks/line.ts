/*
 * Draws each series as a group of polylines, broken wherever a point lacks a usable coordinate,
 * with optional dots. A variant carries what depends on the direction of the line: the coordinate
 * values, the tests for them, the candidates for keys and the focus affinity. The shared core
 * reports the usable values to the scales first, and its render step later maps the same arrays to
 * pixels. Coordinates, keys and series are matched by datum index, so none of them may be filtered
 * before the points are made.
 */
import { isPositionValue } from "../scales/scale";
import { resolveDatumKeys } from "../scene/datum-keys";
import { type ChartMark, createMark, type RenderContext } from "../scene/mark";
import type { Affinity, DotNode, FocusPoint, GroupNode, NodeStyle, PolylineNode, Position } from "../scene/scene";
import { valueKey } from "../scene/value-text";
import {
  type CartesianOptions,
  type Channel,
  groupBySeries,
  isFiniteNumber,
  readChannel,
  readSeries,
  resolveLook,
  seriesLabel,
} from "./channels";
import { segments } from "./series-segments";

const DOT_RADIUS = 2.5;

type LineOptions<Datum> = CartesianOptions<Datum> & {
  x?: Channel<Datum>;
  y?: Channel<Datum>;
  curve?: { line: (points: readonly Position[]) => string };
  /** Draws a dot for every point. */
  points?: boolean;
  lineCap?: NodeStyle["lineCap"];
  lineJoin?: NodeStyle["lineJoin"];
};

/** What tells one kind of line from another. */
type LineVariant = {
  xValues: readonly unknown[];
  yValues: readonly unknown[];
  /**
   * The two tests serve twice: they choose the values reported to the scales and decide which
   * points are gaps. Using one test for both keeps a drawn point from having a value its scale was
   * never told about.
   */
  isX: (value: unknown) => boolean;
  isY: (value: unknown) => boolean;
  candidates: readonly (readonly unknown[])[];
  affinity: Affinity;
};

/** Lines that tell a value along a horizontal axis. */
export function lineY<Datum>(data: readonly Datum[], options: LineOptions<Datum>): ChartMark {
  // Coordinates are read as soon as the line is made, while series and keys wait until the mark is
  // built. Without an `x` channel, the index of the datum is its position.
  const xValues = readChannel(data, options.x, (_, index) => index);
  return lineMark(data, options, "line-y", {
    xValues,
    yValues: readChannel(data, options.y, (datum) => datum),
    isX: isPositionValue,
    isY: isFiniteNumber,
    candidates: [xValues],
    affinity: "x",
  });
}

/** The core of all lines. */
function lineMark<Datum>(
  data: readonly Datum[],
  options: LineOptions<Datum>,
  idPrefix: string,
  variant: LineVariant,
): ChartMark {
  const { xScale = "x", yScale = "y", motion, renderer } = options;
  const { xValues, yValues, isX, isY, candidates } = variant;
  return createMark(
    ({ markIndex }) => {
      const id = options.id ?? `${idPrefix}-${markIndex}`;
      const colors = readSeries(data, options);
      const { series: groups } = colors;
      const keys = resolveDatumKeys(data, options.key, { groups, candidates, markId: id, warningIdentity: options });
      return {
        id,
        channels: {
          x: { scale: xScale, values: xValues.filter(isX) },
          y: { scale: yScale, values: yValues.filter(isY) },
          color: { scale: "color", values: colors.colorValues },
        },
        seriesFromColor: colors.fromColor,
        ...(options.states?.length && { states: { data, definitions: options.states } }),
        render: (context) => ({ nodes: drawLines(data, options, variant, { id, keys, colors }, context) }),
      };
    },
    motion,
    renderer,
  );
}

type ReadyLine = { id: string; keys: readonly unknown[]; colors: ReturnType<typeof readSeries> };

function drawLines<Datum>(
  data: readonly Datum[],
  options: LineOptions<Datum>,
  { xValues, yValues, isX, isY, affinity }: LineVariant,
  { id, keys, colors }: ReadyLine,
  { scales, color }: RenderContext,
): GroupNode[] {
  const x = scales[options.xScale ?? "x"];
  const y = scales[options.yScale ?? "y"];
  if (!x || !y) return [];

  return groupBySeries(colors.series).map(({ series, indexes }) => {
    // A polyline has one stroke, so the first datum of the series decides color and dash pattern
    // for all its segments, even if that datum is a gap.
    const first = indexes[0] ?? 0;
    const stroke = resolveLook(options.stroke, data, first) ?? color(colors.colors[first]);
    // Unusable points stay in the list as undefined, because `segments` needs to see where the
    // line breaks; dropping them would join the points on either side.
    const points = indexes.map((index): FocusPoint | undefined => {
      const [xValue, yValue] = [xValues[index], yValues[index]];
      if (!isX(xValue) || !isY(yValue)) return undefined;
      return {
        key: `${id}:${valueKey(series)}:${valueKey(keys[index])}`,
        markId: id,
        group: series ?? null,
        groupLabel: seriesLabel(series, id),
        datum: data[index],
        datumIndex: index,
        xValue,
        yValue,
        x: x.map(xValue),
        y: y.map(yValue),
        color: stroke,
      };
    });
    // Values 1, 2, null, 4 give two segments, one of two points and one of a single point. The
    // segment's place goes into its key, so polylines of the same series stay distinct.
    const children = segments(points).flatMap((segment, place) => {
      const corners = segment.map((point): Position => [point.x, point.y]);
      const line: PolylineNode = {
        kind: "polyline",
        key: `${id}:${valueKey(series)}:segment:${place}`,
        points: corners,
        ...(options.curve && { path: options.curve.line(corners) }),
        interaction: { points: segment, affinity },
        style: {
          fill: "none",
          stroke,
          strokeOpacity: options.strokeOpacity,
          strokeWidth: options.strokeWidth ?? 2.25,
          strokeDasharray: resolveLook(options.strokeDasharray, data, first),
          lineCap: options.lineCap ?? "round",
          lineJoin: options.lineJoin ?? "round",
        },
      };
      // The dots of a segment come before its polyline among the children. A segment of one point
      // still gets a polyline, so without dots it relies on the line cap to be visible at all.
      return [...(options.points ? segment.map(pointDot) : []), line];
    });
    const key = `${id}:${valueKey(series)}`;
    return { kind: "group", key, className: "ts-chart__line", ariaHidden: true, children };
  });
}

/**
 * The suffix keeps the dot's key apart from that of its point, which is handed on whole as the
 * owner. The color was set to the series' stroke when the point was made, so dots match their
 * line.
 */
function pointDot(point: FocusPoint): DotNode {
  const { key, x, y, color } = point;
  return { kind: "dot", key: `${key}:dot`, x, y, radius: DOT_RADIUS, pointOwner: point, style: { fill: color } };
}
