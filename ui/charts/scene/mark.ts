/*
 * Sets the contract between marks and the chart that draws them. A ChartMark is the description,
 * and initialize makes a MarkInstance of it, whose channels say which values belong to which
 * scale. A resolveLayout, where there is one, takes the frame with its scales and answers with a
 * render for it; render then gives the nodes. createMark wraps these steps so that the motion and
 * renderer it was given reach what the mark makes.
 */
import type { ColorScale, PositionScale } from "../scales/scale";
import type { ChartDefinition, ChartTheme, LayoutOptions } from "./definition";
import type { Box, ChartFocus, FocusMatch, FocusPoint, LabelNode, Placement, SceneNode, ScenePointer } from "./scene";
import type { StateDefinition, Transition } from "./states";

/** The values that a mark reads along one scale. */
export type MarkChannel = { scale: string; values: readonly unknown[]; includeZero?: boolean };

export type MarkStates = { data: readonly unknown[]; definitions: readonly StateDefinition[] };

export type RenderContext = {
  markIndex: number;
  surface: Box;
  chart: Box;
  scales: Readonly<Record<string, PositionScale>>;
  theme: ChartTheme;
  color: (value: unknown) => string;
  colors: ColorScale;
  layout: LayoutOptions;
};

/** Nodes that appear with a focus only, such as a crosshair. */
export type FocusGuide = {
  placement?: Placement;
  renderer?: unknown;
  resolve: (focus: ChartFocus | null, pointer: ScenePointer | null, presentation: unknown) => readonly SceneNode[];
};

export type MarkOutput = {
  nodes: readonly SceneNode[];
  points?: readonly FocusPoint[];
  focusAnchors?: readonly FocusPoint[];
  focusGuides?: readonly FocusGuide[];
};

type MarkRender = (context: RenderContext) => MarkOutput;
type FrameContext = Pick<RenderContext, "chart" | "scales" | "theme" | "layout">;

type MarkLayout = {
  render: MarkRender;
  channels?: Readonly<Record<string, MarkChannel>>;
  states?: MarkStates;
  postDomain?: (output: MarkOutput, context: RenderContext) => MarkOutput;
  layoutLabels?: (context: RenderContext) => readonly LabelNode[];
};

export type MarkInstance = Omit<MarkLayout, "channels"> & {
  id: string;
  channels: Readonly<Record<string, MarkChannel>>;
  seriesFromColor?: boolean;
  resolveLayout?: (context: FrameContext) => MarkLayout;
  focus?: { match?: FocusMatch; retarget?: boolean };
  focusGuideOnly?: boolean;
  viewport?: unknown;
  motion?: Transition;
};

export type MarkContext = { markIndex: number; parentId?: string; states?: readonly StateDefinition[] };

/** Something that draws data: bars, lines, areas, a pie. */
export type ChartMark = {
  initialize: (context: MarkContext) => MarkInstance;
  motion?: Transition;
  renderer?: unknown;
};

/** The definition and the marks behind a scene. */
export type MarkSource = { definition: ChartDefinition; marks: readonly MarkInstance[] };

type MarkFactory = (context: MarkContext) => Omit<MarkInstance, "render"> & { render?: MarkRender };

/** Makes a mark of the function that reads its data. */
export function createMark(factory: MarkFactory, motion?: Transition, renderer?: unknown): ChartMark {
  // Only undefined means no renderer, and the render then passes through unwrapped; any other
  // value, null included, is put on the nodes.
  const drawn = (render: MarkRender): MarkRender => (renderer === undefined ? render : withRenderer(render, renderer));
  return {
    motion,
    renderer,
    initialize(context) {
      const made = factory(context);
      const { resolveLayout } = made;
      // A mark without a render can still be initialized; the error comes only when this render is
      // called instead of the one from resolveLayout.
      const render: MarkRender =
        made.render ??
        (() => {
          throw new TypeError(`Mark "${made.id}" must resolve its layout before rendering`);
        });
      // The spread comes first so that the fields after it win. A motion set by the factory goes
      // before the one given to createMark.
      return {
        ...made,
        motion: made.motion ?? motion,
        render: drawn(render),
        resolveLayout:
          resolveLayout &&
          ((frame) => {
            const layout = resolveLayout(frame);
            // The layout brings a render of its own that has not been through drawn yet; without
            // this its nodes would lack the renderer.
            return { ...layout, render: drawn(layout.render) };
          }),
      };
    },
  };
}

function withRenderer(render: MarkRender, renderer: unknown): MarkRender {
  return (context) => {
    const output = render(context);
    // Copies are made, so the mark's own output stays as it was. Only the outer nodes and the
    // guides get the renderer; the children of a group are not touched.
    return {
      ...output,
      nodes: output.nodes.map((node) => ({ ...node, renderer })),
      focusGuides: output.focusGuides?.map((guide) => ({ ...guide, renderer })),
    };
  };
}
