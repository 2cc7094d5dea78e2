/*
 * Turns rows of data into filled areas, with one or more shapes for a series. When the mark is
 * built, the rows become parallel arrays of positions, reported values, lower ends and upper ends,
 * which are also handed over as the values of the scale channels. When it is rendered, the scales
 * map those same arrays to pixels. The arrays stay aligned with the data by index, so a datum that
 * cannot be drawn keeps its slot and is never filtered out before the shapes are cut.
 */
import { isPositionValue } from "../scales/scale";
import { resolveDatumKeys } from "../scene/datum-keys";
import { type ChartMark, createMark, type RenderContext } from "../scene/mark";
import type { AreaNode, FocusPoint, Position } from "../scene/scene";
import { valueKey } from "../scene/value-text";
import {
  type CartesianOptions,
  type Channel,
  type EndChannel,
  groupBySeries,
  isFiniteNumber,
  readChannel,
  readNumbers,
  readSeries,
  resolveLook,
  seriesLabel,
} from "./channels";
import { segments } from "./series-segments";
import { type StackOptions, stackIntervals } from "./stack";

/**
 * `y1` and `y2` set the edges outright and rule out `layout`; with neither of them, the edges come
 * from stacking `y`.
 */
type AreaOptions<Datum> = CartesianOptions<Datum> & {
  x?: Channel<Datum>;
  y?: EndChannel<Datum>;
  y1?: EndChannel<Datum>;
  y2?: EndChannel<Datum>;
  layout?: StackOptions;
  /** Draws the outline through both lists of points. */
  curve?: { area: (upper: readonly Position[], lower: readonly Position[]) => string };
};

/** Filled areas over a horizontal axis. Without ends of their own, series stack. */
export function areaY<Datum>(data: readonly Datum[], options: AreaOptions<Datum>): ChartMark {
  const { xScale = "x", yScale = "y", motion, renderer } = options;
  return createMark(
    ({ markIndex }) => {
      const id = options.id ?? `area-y-${markIndex}`;
      const area = readArea(data, options);
      const keys = resolveDatumKeys(data, options.key, {
        groups: area.colors.series,
        candidates: [area.positions],
        markId: id,
        warningIdentity: options,
      });
      const { positions, lowers, uppers, colors } = area;
      return {
        id,
        channels: {
          x: { scale: xScale, values: positions.filter(isPositionValue) },
          y: {
            scale: yScale,
            values: [...uppers, ...lowers].filter(isFiniteNumber),
            includeZero: options.y1 === undefined,
          },
          color: { scale: "color", values: colors.colorValues },
        },
        seriesFromColor: colors.fromColor,
        ...(options.states?.length && { states: { data, definitions: options.states } }),
        render: (context) => {
          const children = drawAreas(data, options, { ...area, id, keys }, context);
          return { nodes: [{ kind: "group", key: id, className: "ts-chart__area", ariaHidden: true, children }] };
        },
      };
    },
    motion,
    renderer,
  );
}

function readArea<Datum>(data: readonly Datum[], { layout, ...options }: AreaOptions<Datum>) {
  const explicit = options.y1 !== undefined || options.y2 !== undefined;
  if (explicit && layout) {
    throw new TypeError("An area with explicit y1 or y2 endpoints cannot also configure a stack layout");
  }
  const positions = readChannel(data, options.x, (_, index) => index);
  // This is the value a point reports: `y`, or `y2` where `y` is absent. With both given, `y2`
  // still sets the upper edge, but a datum without a finite number in `y` is dropped all the same.
  const raw = readNumbers(data, options.y ?? options.y2);
  const colors = readSeries(data, options);
  if (!explicit) {
    const stacked = stackIntervals({ positions, values: raw, series: colors.series }, layout ?? {}, "value");
    return { positions, raw, colors, lowers: stacked.starts, uppers: stacked.ends };
  }
  // One end may be left out: without `y1` the lower edge lies at 0, and without `y2` the upper
  // edge follows the reported value.
  return {
    positions,
    raw,
    colors,
    lowers: options.y1 === undefined ? raw.map(() => 0) : readNumbers(data, options.y1),
    uppers: options.y2 === undefined ? raw : readNumbers(data, options.y2),
  };
}

type ReadyArea = ReturnType<typeof readArea> & { id: string; keys: readonly unknown[] };

function drawAreas<Datum>(
  data: readonly Datum[],
  options: AreaOptions<Datum>,
  { id, keys, positions, raw, lowers, uppers, colors }: ReadyArea,
  { scales, color }: RenderContext,
): AreaNode[] {
  // The fallback names must match those in `areaY`, or the shapes would be mapped by another scale
  // than the one their channels were declared on.
  const x = scales[options.xScale ?? "x"];
  const y = scales[options.yScale ?? "y"];
  if (!x || !y) return [];

  return groupBySeries(colors.series).flatMap(({ series, indexes }) => {
    // A shape has a single fill and stroke, so the first datum of the series decides both, even
    // when that datum is itself left out as a gap.
    const first = indexes[0] ?? 0;
    const fill = resolveLook(options.fill, data, first) ?? color(colors.colors[first]);
    const stroke = resolveLook(options.stroke, data, first);
    // An undefined edge marks a gap. Filtering it out here would let its neighbours join, and the
    // area would run straight across the missing datum.
    const edges = indexes.map((index) => {
      const [position, value, lower, upper] = [positions[index], raw[index], lowers[index], uppers[index]];
      if (!isPositionValue(position) || value === undefined || lower === undefined || upper === undefined) {
        return undefined;
      }
      const point: FocusPoint = {
        key: `${id}:${valueKey(series)}:${valueKey(keys[index])}`,
        markId: id,
        group: series ?? null,
        groupLabel: seriesLabel(series, id),
        datum: data[index],
        datumIndex: index,
        xValue: position,
        yValue: value,
        y1Value: lower,
        y2Value: upper,
        yInterval: "difference",
        x: x.map(position),
        y: y.map(upper),
        color: fill,
      };
      return { point, upper: [point.x, point.y] as Position, lower: [point.x, y.map(lower)] as Position };
    });
    return segments(edges).map((segment, place): AreaNode => {
      // The outline runs forward along the upper edge and back along the lower one. Uppers A, B
      // and lowers a, b give A, B, b, a; without the reversal the outline would cross itself.
      const upper = segment.map((edge) => edge.upper);
      const lower = segment.map((edge) => edge.lower);
      return {
        kind: "area",
        key: `${id}:${valueKey(series)}:segment:${place}`,
        points: [...upper, ...lower.toReversed()],
        ...(options.curve && { path: options.curve.area(upper, lower) }),
        interaction: { points: segment.map(({ point }) => point), affinity: "x" },
        style: {
          fill,
          fillOpacity: options.fillOpacity ?? 0.2,
          ...(stroke && { stroke, strokeWidth: options.strokeWidth, strokeOpacity: options.strokeOpacity }),
        },
      };
    });
  });
}
