/*
 * Turns a chart definition and a size into a finished scene. The marks are initialized first,
 * since the values they put on the scales are needed to settle the frame with its scales, margins
 * and legend; only then is each mark rendered against that frame. The drawn marks carry their
 * nodes, points and push through the later steps, which cut them to the plot, add focus rings and
 * gather the points of the scene. Definitions that clash end in an exception, so a caller gets a
 * whole scene or none.
 */
import type { ChartDefinition, ChartTheme, HostControl, LayoutOptions } from "../scene/definition";
import type { FocusGuide, MarkInstance, MarkOutput } from "../scene/mark";
import { CHART_SERIES_ORDER } from "../scene/palette";
import { collectMarkPoints, mapScenePoints } from "../scene/points";
import {
  type Box,
  type ChartScene,
  type DotNode,
  type FocusPoint,
  type GroupNode,
  type Placement,
  SCENE_SOURCE,
  type SceneNode,
} from "../scene/scene";
import { type FrameRequest, renderContext, resolveChartFrame, type Surface } from "./chart-frame";
import { collectScaleChannels, resolveScaleEntries } from "./scale-entries";

/**
 * The lowest layer of the theme: fields of the host's default theme replace these, and fields of
 * the definition's own theme replace both.
 */
export const DEFAULT_THEME: ChartTheme = {
  palette: CHART_SERIES_ORDER,
  foreground: "currentColor",
  muted: "currentColor",
  grid: "currentColor",
  background: "transparent",
};

/** Lays a chart out at one size. Refuses a definition that does not fit together; nothing is half done. */
export function layoutChart(definition: ChartDefinition, size: Surface, options: LayoutOptions): ChartScene {
  const surface = { width: pixels(size.width), height: pixels(size.height) };
  const theme = mergeTheme(definition, options);
  const { typography } = options;
  const layout: LayoutOptions = {
    ...options,
    // The chart's typography fills in what a text leaves open; a style given with the text itself
    // wins.
    measureText: (text, style) => options.measureText(text, { ...typography, ...style }),
  };
  const marks = definition.marks.map((mark, markIndex) => mark.initialize({ markIndex }));
  const entries = resolveScaleEntries(definition, collectScaleChannels(marks));
  const request: FrameRequest = { definition, surface, theme, layout, entries, marks };
  // Later steps read the marks from the frame and not the list above, so rendering and the scene's
  // source refer to the same instances.
  const frame = resolveChartFrame(request);
  const { chart, scales, colors, legend, margin } = frame;

  // Focus marks and guides that stand before the first ordinary mark go under, the rest over. In
  // the order guide, bars, guide the index is 1, so the first guide lies under and the last over.
  // With no ordinary mark the index is -1 and everything is under.
  const firstOrdinary = frame.marks.findIndex(({ focus, focusGuideOnly }) => !focus && !focusGuideOnly);
  const drawn = frame.marks.map((mark, index) => {
    const placement = firstOrdinary < 0 || index < firstOrdinary ? "under" : "over";
    const context = renderContext(request, frame, index);
    const output = mark.render(context);
    const seriesFromColor = mark.seriesFromColor ?? false;
    // The legend filters first, so postDomain works on what the legend left. Either may return
    // nothing, and then the output before it stands.
    const filtered = legend?.extension.filterMark?.(output, { seriesFromColor }) ?? output;
    return drawMark(mark, mark.postDomain?.(filtered, context) ?? filtered, placement, viewportShift(mark, scales));
  });
  // Points of focus marks stay out of the scene's own list; they live in the focus layer of their
  // mark.
  const points = drawn.flatMap((mark) => (mark.isFocusMark ? [] : mark.points));

  const marksNode: GroupNode = {
    kind: "group",
    key: "marks",
    className: "ts-chart__marks",
    ...(definition.clip && { clip: chart }),
    children: drawn.flatMap((mark) => wrapViewportLayers(mark, chart)),
  };
  const controls = resolveControls(definition, { chart, scales, colors, theme, ...surface });
  const legendControl = legend?.extension.control?.(legend.context);
  const hostControls = [...controls.hosts, ...(legendControl ? [legendControl] : [])];
  // Runs on the joined list, so a legend control that clashes with one of the chart's controls is
  // refused as well.
  refuseRepeatedControls(hostControls);
  const focusGuides = drawn.flatMap(({ guides }) => guides);
  const direction = typography?.direction;

  // The order of the nodes is the stacking order, with the focus rings last and so on top.
  // Optional fields are left out when empty, not set to undefined or an empty list.
  return {
    ...surface,
    margin,
    chart,
    nodes: [
      ...(frame.grid ? [frame.grid] : []),
      marksNode,
      ...(frame.axes ? [frame.axes] : []),
      ...controls.nodes,
      ...(legend ? [legend.extension.render(legend.context)] : []),
      ...(points.length > 0 ? focusRings(definition, theme, drawn, chart) : []),
    ],
    points,
    scales,
    colors,
    gradients: definition.gradients ?? [],
    theme,
    ...(direction && { direction }),
    ...(hostControls.length > 0 && { controls: hostControls }),
    ...(focusGuides.length > 0 && { focusGuides }),
    [SCENE_SOURCE]: { definition, marks: frame.marks },
  };
}

function pixels(size: number): number {
  // NaN and both infinities become 0, and so does a negative size such as -5.
  return Number.isFinite(size) ? Math.max(0, size) : 0;
}

function mergeTheme({ theme }: ChartDefinition, { defaultTheme }: LayoutOptions): ChartTheme {
  return { ...DEFAULT_THEME, ...defaultTheme, ...theme };
}

/**
 * Points already include the push of the windows, but the drawing does not: it is moved later by a
 * translated group. Adding the shift to the points again would move them twice.
 */
type DrawnMark = {
  id: string;
  nodes: readonly SceneNode[];
  points: readonly FocusPoint[];
  guides: readonly (FocusGuide & { placement: Placement })[];
  shift?: { x: number; y: number };
  isFocusMark: boolean;
};

/** How far the windows of a mark's axes push it. */
function viewportShift({ channels }: MarkInstance, scales: ChartScene["scales"]): DrawnMark["shift"] {
  const viewportOf = (channel: "x" | "y") => scales[channels[channel]?.scale ?? ""]?.viewport;
  const [x, y] = [viewportOf("x"), viewportOf("y")];
  // One window is enough to give a shift, and a window without a translate counts as 0. The result
  // is then { x: 0, y: 0 } and not undefined, so the mark is still cut to the plot.
  return x || y ? { x: x?.translate ?? 0, y: y?.translate ?? 0 } : undefined;
}

function drawMark(mark: MarkInstance, output: MarkOutput, placement: Placement, shift: DrawnMark["shift"]): DrawnMark {
  const { id, focus, states } = mark;
  const ownPoints = collectMarkPoints(output.nodes, output.points);
  // Keyed by the point objects themselves, so a point that appears both in the list and inside the
  // nodes ends up as one and the same moved object.
  const moved = new Map(ownPoints.map((point) => [point, shift ? shifted(point, shift) : point]));
  const points = [...moved.values()];
  const nodes = shift
    ? mapScenePoints(output.nodes, (point) => moved.get(point) ?? shifted(point, shift))
    : output.nodes;
  const guides = (output.focusGuides ?? []).map((guide) => ({ ...guide, placement: guide.placement ?? placement }));
  const whole = { id, points, guides, shift, isFocusMark: Boolean(focus) };

  if (focus) {
    // A retargeting layer starts without children and offers its nodes as candidates instead; any
    // other focus layer holds them as children from the start.
    const retarget = focus.retarget === true;
    const layer: GroupNode = {
      kind: "group",
      key: `focus:${id}`,
      className: "ts-chart__focus-layer",
      ariaHidden: true,
      focus: {
        markId: id,
        match: focus.match ?? "primary",
        anchors: output.focusAnchors ?? ownPoints,
        points,
        placement,
        ...(retarget && { retarget, candidates: nodes }),
      },
      children: retarget ? [] : nodes,
    };
    return { ...whole, nodes: [layer] };
  }
  // Marks without states keep their nodes ungrouped, which spares the scene a level.
  if (!states) return { ...whole, nodes };
  return { ...whole, nodes: [{ kind: "group", key: `states:${id}`, states: { ...states, points }, children: nodes }] };
}

function shifted(point: FocusPoint, { x, y }: { x: number; y: number }): FocusPoint {
  return { ...point, x: point.x + x, y: point.y + y };
}

/** Cuts what a window pushes out of the plot. */
function wrapViewportLayers({ id, nodes, shift }: DrawnMark, clip: Box): readonly SceneNode[] {
  if (!shift) return nodes;
  // The push sits on this inner group and the cut on the outer one, so the edge of the cut stays
  // at the plot while the drawing moves beneath it.
  const content: GroupNode = {
    kind: "group",
    key: `viewport-content:${id}`,
    className: "ts-chart__viewport-content",
    translateX: shift.x,
    translateY: shift.y,
    children: nodes,
  };
  const key = `viewport-clip:${id}`;
  return [{ kind: "group", key, className: "ts-chart__viewport-clip", clip, children: [content] }];
}

type ControlContext = Parameters<NonNullable<ChartDefinition["controls"]>[number]["resolve"]>[0];

function resolveControls({ controls = [] }: ChartDefinition, context: ControlContext) {
  const ids = new Set<string>();
  const resolved = controls.map(({ id, resolve }) => {
    // Blanks count as empty here, but ids are compared untrimmed below: "zoom" and "zoom " are two
    // different ids. Both checks run before the control is resolved.
    if (id.trim() === "") throw new TypeError("Chart control ids must be nonempty");
    if (ids.has(id)) throw new TypeError(`Duplicate chart control id "${id}"`);
    ids.add(id);
    return resolve(context);
  });
  return {
    nodes: resolved.flatMap(({ nodes = [] }) => nodes),
    hosts: resolved.flatMap(({ controls: hosts = [] }) => hosts),
  };
}

function refuseRepeatedControls(controls: readonly HostControl[]): void {
  const keys = new Set<string>();
  for (const { extension, key } of controls) {
    // Two controls may share an extension as long as their keys differ; only the pair has to be
    // unique.
    const name = `${extension.id}:${key}`;
    if (keys.has(name)) throw new TypeError(`Duplicate chart host control "${name}"`);
    keys.add(name);
  }
}

/** The rings that show the focused points of each mark. */
function focusRings(
  definition: ChartDefinition,
  theme: ChartTheme,
  marks: readonly DrawnMark[],
  chart: Box,
): GroupNode[] {
  // The definition's ring wins over the theme's, even when it is false, because ?? passes over
  // only null and undefined. A ring object in the definition likewise brings rings back where the
  // theme turns them off.
  const ring = definition.focusRing ?? theme.focusRing ?? {};
  if (definition.focus === false || ring === false) return [];
  const { radius = 5, fill = "var(--ts-chart-focus-fill, Canvas)", stroke, strokeWidth = 2.5 } = ring;
  // The points already carry the push, so the rings need no translated group, only the cut to the
  // plot. A ring without a stroke of its own takes the colour of its point.
  return marks
    .filter(({ isFocusMark, points }) => !isFocusMark && points.length > 0)
    .map(({ id, points, shift }) => ({
      kind: "group",
      key: `default-focus:${id}`,
      className: "ts-chart__focus-layer ts-chart__focus-layer--default",
      ariaHidden: true,
      ...(shift && { clip: chart }),
      focus: { match: "primary", anchors: points, points, placement: "over", ring: true },
      children: points.map(
        ({ key, x, y, color }): DotNode => ({
          kind: "dot",
          key,
          x,
          y,
          radius,
          style: { fill, stroke: stroke ?? color, strokeWidth },
        }),
      ),
    }));
}
