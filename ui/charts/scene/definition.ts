/*
 * Describes what a chart is made of, as types alone: marks, an entry for each scale, colors, theme
 * and behavior. A scale entry is what resolvePositionScale reads to build an axis. Legends and
 * controls are functions that get resolved colors and boxes and answer with scene nodes to draw,
 * or with HostControls for elements beside the drawing.
 */
import type { FocusStrategy, SpatialIndex } from "../focus/focus-strategy";
import type { StateFocusConfig } from "../focus/shared-focus";
import type { ColorScale, PositionScale, Scale, ScaleFactory } from "../scales/scale";
import type { ChartSurface } from "../svg/surface";
import type { TextMeasure, Typography } from "../text/text-box";
import type { ChartTooltipConfig } from "../tooltip/tooltip-types";
import type { ChartMark, MarkOutput } from "./mark";
import type {
  Box,
  ChartFocus,
  ChartScene,
  FocusPoint,
  Margin,
  NodeStyle,
  SceneNode,
  ScenePointer,
  TextAnchor,
} from "./scene";
import type { Transition } from "./states";

export type RuleStyle = Pick<NodeStyle, "stroke" | "strokeOpacity" | "strokeWidth" | "strokeDasharray" | "lineCap">;

export type FocusRing = { radius?: number; fill?: string; stroke?: string; strokeWidth?: number };

export type ChartTheme = {
  palette: readonly string[];
  foreground: string;
  muted: string;
  grid: string;
  background: string;
  focusRing?: false | FocusRing;
};

export type Tick = { value: unknown; index: number; position: number; bandwidth: number };
type PerTick<Value> = Value | ((tick: Tick) => Value);
/**
 * Unlike with PerTick, the function may answer undefined, and it must cope with a focus and a
 * pointer that are null.
 */
type PerTickAndFocus<Value> =
  Value | ((tick: Tick, focus: ChartFocus | null, pointer: ScenePointer | null) => Value | undefined);

export type Thinning = { keep?: readonly unknown[]; minGap?: number; priority?: "ends" };

export type TickLabelOptions = {
  rotate?: number;
  fontSize?: PerTick<number>;
  fontWeight?: PerTick<number>;
  opacity?: PerTickAndFocus<number>;
  dx?: PerTick<number>;
  dy?: PerTick<number>;
  anchor?: PerTick<TextAnchor>;
  thin?: false | Thinning;
};

export type AxisTitle = {
  text: string;
  offset?: "auto" | number;
  fontSize?: number;
  fontWeight?: number;
  fill?: string;
  opacity?: number;
};

export type AxisOptions = {
  line?: false | RuleStyle;
  /**
   * For the positions, false and a missing value are alike: axisTicks asks the scale for its ticks
   * in both cases.
   */
  ticks?:
    | false
    | {
        values?: readonly unknown[];
        // biome-ignore lint/suspicious/noExplicitAny: an axis formats the values of its own scale
        format?: (value: any) => string;
        count?: number;
        size?: number;
        padding?: number;
        line?: false | RuleStyle;
      };
  label?: string | AxisTitle;
  tickLabels?: false | TickLabelOptions;
};

/** A window on a longer axis, and how far its content is pushed while it is dragged. */
export type ViewportOptions = { domain: readonly [unknown, unknown]; translate?: number };

export type ScaleEntryOptions = {
  /**
   * A ready scale keeps the domain it came with, while a factory's scale takes its domain from the
   * data. They are told apart by copy, so a factory must not have a member of that name.
   */
  scale?: Scale | ScaleFactory;
  channel?: "x" | "y";
  side?: "top" | "right" | "bottom" | "left";
  /**
   * Nicening widens the domain to round ends, such as [0, 97] to [0, 100] at a count of 5. A band
   * scale refuses it with an error.
   */
  nice?: boolean | number;
  /**
   * Turns the range after its usual direction is settled; on a vertical band axis the first
   * category then stands at the bottom.
   */
  reverse?: boolean;
  /**
   * Needs a continuous, unclamped scale. The domain must be two different finite numbers or two
   * different dates, whichever the content has, or resolveViewport throws.
   */
  viewport?: ViewportOptions;
  grid?: boolean | RuleStyle;
  axis?: false | AxisOptions;
};

/** An element that lives beside the drawing, such as a button in the chart. */
export type HostControl = {
  extension: {
    id: string;
    create: (
      container: HTMLElement,
      surface: ChartSurface,
      /** Has the marks' states show this in place of the focus; null gives them back. */
      setStateFocus: (focus: ChartFocus | null) => void,
    ) => { element?: Element; update: (control: HostControl, scene: ChartScene) => void; destroy: () => void };
  };
  key: string;
};

export type LegendContext = {
  colors: ColorScale;
  chart: Box;
  bounds: Box;
  theme: ChartTheme;
  layout: LayoutOptions;
  width: number;
  height: number;
  direction?: "ltr" | "rtl" | "inherit";
};

/** Draws the legend of the colors inside the chart's surface. */
export type LegendExtension = {
  placement?: "top" | "bottom";
  /**
   * The context has no bounds here, so the height cannot depend on them; render does get them.
   */
  height: (domainSize: number, context: Omit<LegendContext, "bounds">) => number;
  render: (context: LegendContext) => SceneNode;
  control?: (context: LegendContext) => HostControl;
  filterMark?: (output: MarkOutput, mark: { seriesFromColor: boolean }) => MarkOutput;
  seriesVisible?: (series: unknown) => boolean;
};

export type ColorOptions = {
  scale?: Scale | ScaleFactory;
  range?: readonly unknown[];
  domain?: readonly unknown[];
  nice?: boolean | number;
  resolver?: {
    resolve: (
      values: readonly unknown[],
      options: { domain?: readonly unknown[]; range?: readonly unknown[]; theme: ChartTheme },
    ) => ColorScale;
  };
  legend?: LegendExtension;
};

type GradientBase = { id: string; stops: readonly { offset: number; color: string; opacity?: number }[] };
/**
 * Without a type the linear fields apply; the center and radius fields need the type "radial"
 * spelled out.
 */
export type ChartGradient = GradientBase &
  (
    | { type?: "linear"; x1?: number; y1?: number; x2?: number; y2?: number }
    | { type: "radial"; cx?: number; cy?: number; r?: number; fx?: number; fy?: number }
  );

export type ChartControl = {
  id: string;
  resolve: (context: {
    chart: Box;
    scales: Readonly<Record<string, PositionScale>>;
    colors: ColorScale;
    theme: ChartTheme;
    width: number;
    height: number;
  }) => { nodes?: readonly SceneNode[]; controls?: readonly HostControl[] };
};

export type FocusMode = "nearest" | "nearest-x" | "nearest-y" | "group-x" | "group-y";

/** Everything a chart is made of. Build it once per change of its inputs: a new record lays the chart out again. */
export type ChartDefinition = {
  marks: readonly ChartMark[];
  /**
   * An entry may be null, so code that reads this record has to check before it uses the options.
   */
  scales: Readonly<Record<string, ScaleEntryOptions | null>>;
  color?: ColorOptions;
  theme?: Partial<ChartTheme>;
  margin?: Partial<Margin>;
  guides?: boolean;
  clip?: boolean;
  controls?: readonly ChartControl[];
  focus?: false | FocusMode | FocusStrategy;
  focusRing?: false | FocusRing;
  gradients?: readonly ChartGradient[];
  pointer?: boolean;
  keyboard?: boolean;
  tooltip?: ChartTooltipConfig;
  /** Shares what is focused with other charts. */
  stateFocus?: StateFocusConfig;
  selection?: { change: (point: FocusPoint | null, source: "pointer" | "keyboard") => void };
  /**
   * Gets an index and must hand one back, be it the same or one wrapped around it.
   */
  spatialIndex?: (index: SpatialIndex, context: { scene: ChartScene }) => SpatialIndex;
  svgAnimation?: false | Transition;
};

export type LayoutOptions = { measureText: TextMeasure; typography?: Typography; defaultTheme?: Partial<ChartTheme> };
