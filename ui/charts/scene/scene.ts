import type { ColorScale, PositionScale } from "../scales/scale";
import type { ChartGradient, ChartTheme, HostControl } from "./definition";
import type { FocusGuide, MarkSource } from "./mark";
import type { StateDefinition } from "./states";

/** A rectangle in scene pixels: x to the right, y downwards. */
export type Box = { x: number; y: number; width: number; height: number };
export type Margin = { top: number; right: number; bottom: number; left: number };
export type Position = readonly [x: number, y: number];
/** Top left, top right, bottom right, bottom left. */
export type CornerRadii = readonly [number, number, number, number];

/** One datum that can be focused. */
export type FocusPoint = {
  key: string;
  markId: string;
  group: unknown;
  groupLabel: string;
  datum: unknown;
  datumIndex: number;
  xValue: unknown;
  yValue: unknown;
  x1Value?: unknown;
  x2Value?: unknown;
  xInterval?: IntervalKind;
  y1Value?: unknown;
  y2Value?: unknown;
  yInterval?: IntervalKind;
  x: number;
  y: number;
  color: string;
  /** For points around a center: where that is, and the point's direction and distance from it. */
  polar?: { centerX: number; centerY: number; angle: number; radius: number };
};

/** Whether a tooltip tells an interval by its length or by its ends. */
export type IntervalKind = "difference" | "range";

export type NodeStyle = {
  fill?: string;
  fillOpacity?: number;
  stroke?: string;
  strokeOpacity?: number;
  strokeWidth?: number;
  strokeDasharray?: string;
  lineCap?: "butt" | "round" | "square";
  lineJoin?: "bevel" | "miter" | "round";
  opacity?: number;
};

/** How the pointer finds a node: along one axis, by distance, or only by an exact hit. */
export type Affinity = "x" | "y" | "xy" | "geometry";
export type Interaction = { point?: FocusPoint; points?: readonly FocusPoint[]; affinity?: Affinity };

/** How the points of a focus select what a focus layer shows. */
export type FocusMatch = "primary" | "group" | "x" | "y" | "series" | "all";
export type Placement = "under" | "over";

export type FocusLayer = {
  markId?: string;
  match: FocusMatch;
  anchors: readonly FocusPoint[];
  points: readonly FocusPoint[];
  placement: Placement;
  /** The ring that every chart draws around its focused points. */
  ring?: boolean;
  retarget?: boolean;
  candidates?: readonly SceneNode[];
  activePoints?: readonly FocusPoint[];
};

export type NodeStates = {
  data: readonly unknown[];
  definitions: readonly StateDefinition[];
  points: readonly FocusPoint[];
  target?: "group";
};

export type NodeBase = {
  key: string;
  className?: string;
  ariaHidden?: boolean;
  style?: NodeStyle;
  renderer?: unknown;
  pointOwner?: FocusPoint;
  pointOwners?: readonly FocusPoint[];
};

export type GroupNode = NodeBase & {
  kind: "group";
  children: readonly SceneNode[];
  clip?: Box;
  translateX?: number;
  translateY?: number;
  focus?: FocusLayer;
  states?: NodeStates;
  focusCandidateIndex?: number;
};
export type RectNode = NodeBase &
  Box & {
    kind: "rect";
    radius?: number;
    cornerRadii?: CornerRadii;
    inset?: number;
    insetAxis?: "x" | "y";
    maxThickness?: number;
    /** Where the bar begins. */
    baseline?: number;
    interaction?: Interaction;
  };
export type DotNode = NodeBase & { kind: "dot"; x: number; y: number; radius: number; interaction?: Interaction };
export type AreaNode = NodeBase & {
  kind: "area";
  points: readonly Position[];
  path?: string;
  polygons?: readonly (readonly Position[])[];
  interaction?: Interaction;
};
export type PolylineNode = NodeBase & {
  kind: "polyline";
  points: readonly Position[];
  path?: string;
  interaction?: Interaction;
};
export type RuleNode = NodeBase & {
  kind: "rule";
  x1: number;
  y1: number;
  x2: number;
  y2: number;
  interaction?: Interaction;
};
export type LabelNode = NodeBase & {
  kind: "label";
  x: number;
  y: number;
  text: string;
  anchor?: TextAnchor;
  baseline?: TextBaseline;
  rotate?: number;
  fontSize?: number;
  fontWeight?: number;
  focusOpacity?: (focus: ChartFocus | null, pointer: ScenePointer | null) => number | undefined;
};
export type TextAnchor = "start" | "middle" | "end";
export type TextBaseline = "auto" | "middle" | "hanging";

export type SceneNode = GroupNode | RectNode | DotNode | AreaNode | PolylineNode | RuleNode | LabelNode;

export type ScenePointer = { x: number; y: number };

/** What is focused now, and by whom. */
export type ChartFocus = {
  primary: FocusPoint;
  group: readonly FocusPoint[];
  source: string;
  pinned: boolean;
};

/** A chart laid out at one size: what to draw and what can be focused. Never changed after it is built. */
export type ChartScene = {
  width: number;
  height: number;
  margin: Margin;
  chart: Box;
  nodes: readonly SceneNode[];
  points: readonly FocusPoint[];
  scales: Readonly<Record<string, PositionScale>>;
  colors: ColorScale;
  gradients: readonly ChartGradient[];
  theme: ChartTheme;
  direction?: "ltr" | "rtl" | "inherit";
  controls?: readonly HostControl[];
  focusGuides?: readonly (FocusGuide & { placement: Placement })[];
  [SCENE_SOURCE]: MarkSource;
};

/** What a scene was made from, so that two scenes in a row can be compared. */
export const SCENE_SOURCE = Symbol("what a scene was made from");
