/*
 * Turns data into arcs for a polar chart, with a focus point for each slice drawn. Groups, colors
 * and keys are read in `initialize`, and `render` uses them later with the layout and the color
 * function it is given. A generator gives each datum a shape and draws it; the usual one is built
 * from the options, and a custom one takes its place. A slice that yields no path gets neither
 * node nor point.
 */
import {
  type CartesianOptions,
  type Channel,
  type Look,
  readChannel,
  readSeries,
  resolveLook,
  seriesLabel,
} from "../marks/channels";
import { resolveDatumKeys } from "../scene/datum-keys";
import type { AreaNode, FocusPoint, GroupNode } from "../scene/scene";
import { valueKey } from "../scene/value-text";
import { type ArcContext, type ArcShape, arcCentroid, arcPath, drawArc, sampleArcPath } from "./arc-path";
import type { PolarLayout } from "./polar-layout";
import type { PolarSubMark } from "./polar-mark";

/**
 * A function is called with the layout, so a radius can follow the size of the chart.
 */
type Length = number | ((layout: PolarLayout) => number);

/** Draws arcs in another way. */
export type ArcGenerator<Datum> = {
  shape: (datum: Datum, index: number, data: readonly Datum[]) => ArcShape;
  draw: (context: ArcContext, shape: ArcShape) => void;
};

type ArcOptions<Datum> = Omit<CartesianOptions<Datum>, "xScale" | "yScale"> & {
  startAngle?: Channel<Datum>;
  endAngle?: Channel<Datum>;
  padAngle?: Channel<Datum>;
  innerRadius?: Length;
  outerRadius?: Length;
  cornerRadius?: Length;
  padRadius?: Length;
  /**
   * Replaces the usual one, so the angle, radius and padding options above are not read with it.
   */
  generator?: (layout: PolarLayout) => ArcGenerator<Datum>;
  opacity?: Look<Datum, number>;
  className?: string;
};

/** The slices of a pie or donut. */
export function arcMark<Datum>(data: readonly Datum[], options: ArcOptions<Datum>): PolarSubMark {
  return {
    initialize({ markIndex, parentId, states = [] }) {
      const id = options.id ?? `${parentId}:arc-${markIndex}`;
      // The mark's own states replace the ones handed in; the two are not merged.
      const definitions = options.states ?? states;
      const groups = readChannel(data, options.z);
      const colors = readSeries(data, options);
      const keys = resolveDatumKeys(data, options.key, { groups, markId: id, warningIdentity: options });
      return {
        id,
        colorValues: colors.colorValues,
        motion: options.motion,
        ...(definitions.length > 0 && { states: { data, definitions } }),
        render({ layout, color }) {
          // Chosen at each render, since lengths can depend on the layout.
          const { shape, draw } = options.generator?.(layout) ?? usualGenerator(data, options, layout);
          const slices = data.flatMap((datum, index) => {
            const arc = shape(datum, index, data);
            const { startAngle, endAngle, innerRadius, outerRadius, padAngle = 0 } = arc;
            // A datum with a missing or unreadable angle is left out; shapes from a custom
            // generator are not checked here.
            if (!options.generator && ![startAngle, endAngle, padAngle].every(Number.isFinite)) return [];
            const path = arcPath((context) => draw(context, arc));
            // Empty when nothing was drawn, as for a slice whose start and end are the same.
            if (!path) return [];

            const series = groups[index] ?? null;
            const fill = resolveLook(options.fill, data, index) ?? color(colors.colors[index]);
            const stroke = resolveLook(options.stroke, data, index);
            // The middle is counted from 0, 0, so the focus point adds the center, while path and
            // outline are passed on as drawn.
            const [x, y] = arcCentroid(arc);
            const { centerX, centerY } = layout;
            const angle = (startAngle + endAngle) / 2;
            const radius = (innerRadius + outerRadius) / 2;
            const point: FocusPoint = {
              key: `${id}:${valueKey(series)}:${valueKey(keys[index])}`,
              markId: id,
              group: series,
              groupLabel: seriesLabel(series, id),
              datum,
              datumIndex: index,
              xValue: angle,
              yValue: radius,
              x: centerX + x,
              y: centerY + y,
              color: fill,
              polar: { centerX, centerY, angle, radius },
            };
            const node: AreaNode = {
              kind: "area",
              key: point.key,
              path,
              points: sampleArcPath((context) => draw(context, arc)),
              interaction: { point, affinity: "geometry" },
              style: {
                fill,
                fillOpacity: options.fillOpacity,
                ...(stroke && { stroke }),
                strokeOpacity: options.strokeOpacity,
                strokeWidth: options.strokeWidth,
                strokeDasharray: resolveLook(options.strokeDasharray, data, index),
                opacity: resolveLook(options.opacity, data, index),
                lineJoin: "round",
              },
            };
            // Kept as a pair, so a dropped datum is missing from both lists below.
            return [{ point, node }];
          });
          const { className, renderer } = options;
          const group: GroupNode = {
            kind: "group",
            key: id,
            className: className ? `ts-chart__arc ${className}` : "ts-chart__arc",
            ariaHidden: true,
            ...(renderer !== undefined && { renderer }),
            children: slices.map(({ node }) => node),
          };
          return { nodes: [group], points: slices.map(({ point }) => point) };
        },
      };
    },
  };
}

function usualGenerator<Datum>(
  data: readonly Datum[],
  options: ArcOptions<Datum>,
  layout: PolarLayout,
): ArcGenerator<Datum> {
  const length = (value: Length | undefined) => (typeof value === "function" ? value(layout) : value);
  // Reads the field that a slice from the pie layout already carries, so such slices need no angle
  // options.
  const ownField = (name: string) => (datum: Datum) => (datum as Record<string, unknown>)[name];
  const starts = readChannel(data, options.startAngle, ownField("startAngle"));
  const ends = readChannel(data, options.endAngle, ownField("endAngle"));
  const pads = readChannel(data, options.padAngle, ownField("padAngle"));
  return {
    // NaN marks a missing angle for the check in `render`; plain `Number(null)` would give 0.
    // Missing padding is 0, and a missing `padRadius` stays undefined, so `drawArc` falls back on
    // the hypotenuse of both radii, 50 for 30 and 40.
    shape: (_, index) => ({
      startAngle: Number(starts[index] ?? Number.NaN),
      endAngle: Number(ends[index] ?? Number.NaN),
      padAngle: Number(pads[index] ?? 0),
      innerRadius: length(options.innerRadius) ?? 0,
      outerRadius: length(options.outerRadius) ?? layout.radius,
      cornerRadius: length(options.cornerRadius) ?? 0,
      padRadius: length(options.padRadius),
    }),
    draw: drawArc,
  };
}
