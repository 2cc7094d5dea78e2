/*
 * Finds a margin that agrees with what is drawn in it. The margin sets the plot's size, the size
 * sets scales and ticks, and their labels ask for a margin again, so layout and measurement
 * alternate until both match. Each round starts afresh from the same request, and just the margin
 * is carried over. Within a round the order matters: scales come first, then the marks that settle
 * by them, then colors from the settled marks, then legend, axes and grid.
 */
import { resolveColorScale } from "../scales/color-scale";
import { resolvePositionScale } from "../scales/position-scale";
import type { ColorScale, PositionScale } from "../scales/scale";
import type { ChartDefinition, ChartTheme, LayoutOptions, LegendContext, LegendExtension } from "../scene/definition";
import type { MarkInstance, RenderContext } from "../scene/mark";
import type { Box, GroupNode, Margin } from "../scene/scene";
import { labelBounds } from "../text/text-box";
import { axesLayer } from "./axes";
import { gridLayer } from "./grid";
import { evenMargin, GUIDE_MARGIN, growMarginForRules, marginAround, sameMargin, sides, widerMargin } from "./margins";
import { type ScaleEntry, unconfiguredScale } from "./scale-entries";

/** Longer labels can need wider margins, which can need other ticks: after so many rounds it must do. */
const MAX_PASSES = 6;
/** How many pixels a tick takes along an axis, and how many there are at most. */
const TICK_ROOM = { x: { spacing: 92, most: 8 }, y: { spacing: 48, most: 7 } };

export type Surface = { width: number; height: number };

/** What a frame is made of, the same in every round. */
export type FrameRequest = {
  definition: ChartDefinition;
  surface: Surface;
  theme: ChartTheme;
  layout: LayoutOptions;
  entries: readonly ScaleEntry[];
  marks: readonly MarkInstance[];
};

export type ChartFrame = {
  margin: Margin;
  chart: Box;
  scales: Record<string, PositionScale>;
  colors: ColorScale;
  marks: readonly MarkInstance[];
  axes?: GroupNode;
  grid?: GroupNode;
  legend?: { extension: LegendExtension; context: LegendContext };
  /** The margin that axes and grid ask for. */
  guideMargin: Margin;
};

/** The plot with its scales, as large as axes, legend and labels leave it. */
export function resolveChartFrame(request: FrameRequest): ChartFrame {
  const { definition, entries } = request;
  // An axis that is not mentioned counts as shown, as long as its scale has options; this only
  // sets the first guess for the margin.
  const hasAxis = definition.guides !== false && entries.some(({ options }) => options && options.axis !== false);
  let margin: Margin = { ...evenMargin(hasAxis ? GUIDE_MARGIN : 0), ...fixedSides(definition) };
  let widest = margin;
  for (let pass = 0; pass < MAX_PASSES; pass++) {
    const frame = layOut(request, margin);
    const needed = neededMargin(request, frame);
    // The frame was laid out with the very margin it needs, so it can be used as it is.
    if (sameMargin(needed, margin)) return frame;
    // Rounds can swing between two margins, as a wider margin may lead to fewer ticks and shorter
    // labels. The widest of all rounds is kept for that case.
    widest = widerMargin(widest, needed);
    margin = needed;
  }
  const frame = layOut(request, widest);
  const needed = neededMargin(request, frame);
  // The last layout is taken without another check, which ends the work after eight layouts at
  // most.
  return sameMargin(needed, widest) ? frame : layOut(request, needed);
}

function fixedSides({ margin = {} }: ChartDefinition): Partial<Margin> {
  // A side set to 0 is fixed too; just undefined leaves it open.
  return Object.fromEntries(sides.flatMap((side) => (margin[side] === undefined ? [] : [[side, margin[side]]])));
}

function layOut({ definition, surface, theme, layout, entries, marks }: FrameRequest, margin: Margin): ChartFrame {
  const chart: Box = {
    x: margin.left,
    y: margin.top,
    width: Math.max(1, surface.width - margin.left - margin.right),
    height: Math.max(1, surface.height - margin.top - margin.bottom),
  };
  const scales = Object.fromEntries(entries.map((entry) => [entry.id, entryScale(entry, chart)]));
  const placed = resolveMarkLayouts(marks, { chart, scales, theme, layout });

  // Colors are read from the placed marks, because settling a layout can replace a mark's
  // channels.
  const colorValues = placed.flatMap(({ channels }) => channels.color?.values ?? []);
  const colors = resolveColorScale(colorValues, definition.color, theme);
  if (colors.kind !== "categorical" && placed.some(({ seriesFromColor }) => seriesFromColor)) {
    throw new TypeError("A continuous color channel cannot infer series identity; supply z explicitly");
  }
  const legend = placeLegend(definition, { colors, chart, theme, layout, ...surface });

  let guideMargin = evenMargin(0);
  let axes: GroupNode | undefined;
  let grid: GroupNode | undefined;
  if (definition.guides !== false) {
    const shown = entries.flatMap((entry) => {
      const scale = scales[entry.id];
      return scale && scale.type !== "none" ? [{ entry, scale }] : [];
    });
    // Axes are drawn unless they are switched off, whereas a grid has to be asked for.
    const withAxis = shown.flatMap(({ entry, scale }) =>
      entry.options && entry.options.axis !== false ? [{ entry, scale, axis: entry.options.axis ?? {} }] : [],
    );
    if (withAxis.length > 0) {
      const rightToLeft = layout.typography?.direction === "rtl";
      const { measureText } = layout;
      const drawn = axesLayer(withAxis, { chart, theme, surfaceWidth: surface.width, measureText, rightToLeft });
      axes = drawn.node;
      guideMargin = drawn.margin;
    }
    const withGrid = shown.filter(({ entry }) => entry.options?.grid);
    if (withGrid.length > 0) {
      grid = gridLayer(withGrid, chart, theme);
      // The grid's rules grow the margin that the axes asked for, so this has to follow them.
      guideMargin = growMarginForRules(guideMargin, [grid], chart);
    }
  }
  return { margin, chart, scales, colors, marks: placed, axes, grid, legend, guideMargin };
}

function entryScale(entry: ScaleEntry, chart: Box): PositionScale {
  const { id, channel, options, channels } = entry;
  if (!options?.scale) return unconfiguredScale(entry);
  const length = channel === "x" ? chart.width : chart.height;
  const { spacing, most } = TICK_ROOM[channel];
  const ticks = options.axis ? options.axis.ticks : undefined;
  const wanted = ticks ? ticks.count : undefined;
  return resolvePositionScale(options.scale, {
    id,
    channel,
    values: channels?.values ?? [],
    includeZero: channels?.includeZero ?? false,
    range: channel === "x" ? [chart.x, chart.x + chart.width] : [chart.y + chart.height, chart.y],
    options,
    tickCount: wanted ?? Math.min(most, Math.max(2, Math.floor(length / spacing))),
  });
}

/** Lets marks that depend on the size of the plot settle how they draw. */
function resolveMarkLayouts(
  marks: readonly MarkInstance[],
  frame: Pick<RenderContext, "chart" | "scales" | "theme" | "layout">,
): MarkInstance[] {
  return marks.map((mark) => {
    if (!mark.resolveLayout) return mark;
    // The mark is copied rather than changed, so the next round can settle it anew for another
    // size. Channels stay as they were when the layout names none.
    const { channels = mark.channels, ...layout } = mark.resolveLayout(frame);
    return { ...mark, ...layout, channels };
  });
}

function placeLegend(definition: ChartDefinition, context: Omit<LegendContext, "bounds">): ChartFrame["legend"] {
  const extension = definition.color?.legend;
  const { colors, chart, layout, height: surfaceHeight } = context;
  // Without any colors there is no legend, and no height is set aside for it.
  if (!extension || colors.domain.length === 0) return undefined;
  if (extension.seriesVisible && colors.kind !== "categorical") {
    throw new TypeError("An interactive color legend requires a categorical color scale");
  }
  const direction = layout.typography?.direction;
  const whole = { ...context, ...(direction && { direction }) };
  const height = extension.height(colors.domain.length, whole);
  // The height has to be known first: at the bottom of a surface of 300, a legend of 24 starts at
  // 276.
  const y = extension.placement === "bottom" ? surfaceHeight - height : 0;
  return { extension, context: { ...whole, bounds: { x: chart.x, y, width: chart.width, height } } };
}

/** The context in which a frame's marks are drawn. */
export function renderContext({ surface, theme, layout }: FrameRequest, frame: ChartFrame, markIndex: number) {
  const { chart, scales, colors } = frame;
  const whole = { x: 0, y: 0, ...surface };
  return { markIndex, surface: whole, chart, scales, theme, colors, color: colors.map, layout } satisfies RenderContext;
}

function neededMargin(request: FrameRequest, frame: ChartFrame): Margin {
  const { definition, layout } = request;
  const fixed = fixedSides(definition);
  let needed = frame.guideMargin;
  if (frame.legend) {
    const { extension, context } = frame.legend;
    const { height } = context.bounds;
    // A legend at the bottom adds to the guides, while one at the top shares their space: guides
    // of 30 and a legend of 24 need 54 below but 30 above.
    needed =
      extension.placement === "bottom"
        ? { ...needed, bottom: needed.bottom + height }
        : { ...needed, top: Math.max(needed.top, height) };
  }
  // With clipping on, the marks' labels do not widen the margin.
  if (!definition.clip) {
    frame.marks.forEach((mark, index) => {
      for (const label of mark.layoutLabels?.(renderContext(request, frame, index)) ?? []) {
        needed = widerMargin(needed, marginAround(labelBounds(label, layout.measureText), frame.chart));
      }
    });
  }
  // Fixed sides come last, so no label or legend can change them.
  return { ...needed, ...fixed };
}
