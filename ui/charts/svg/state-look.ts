/*
 * Lays the looks of a mark's active states over a node and returns a changed copy. Definitions are
 * filtered by the context, their style functions resolved, and the looks applied in order of
 * definition, so a later state overrides the style fields of an earlier one while shifts through
 * dx and dy add up. Fields that a look leaves undefined keep the value the node had.
 */
import type { CornerRadii, NodeStyle, RectNode, SceneNode } from "../scene/scene";
import {
  mergeTransitions,
  type StateContext,
  type StateDefinition,
  type StateLook,
  type Transition,
} from "../scene/states";

const STYLE_FIELDS = [
  "fill",
  "fillOpacity",
  "stroke",
  "strokeOpacity",
  "strokeWidth",
  "strokeDasharray",
  "lineCap",
  "lineJoin",
  "opacity",
] as const satisfies readonly (keyof NodeStyle)[];

/** The node as its mark's states want it now, and how it gets there. */
export function applyStates(
  node: SceneNode,
  definitions: readonly StateDefinition[],
  context: StateContext,
): { node: SceneNode; transition?: Transition } {
  // Any string other than "focused" counts as its opposite and is active while the context is not
  // focused.
  const active = definitions.filter(({ when }) =>
    typeof when === "function" ? when(context) : (when === "focused") === context.focused,
  );
  return {
    node: active.reduce((styled, { style }) => applyLook(styled, resolveLook(style, context)), node),
    transition: mergeTransitions(active.map(({ transition }) => transition)),
  };
}

function resolveLook(style: StateDefinition["style"], context: StateContext): StateLook {
  return Object.fromEntries(
    Object.entries(style)
      .map(([field, value]) => [field, typeof value === "function" ? value(context) : value])
      .filter(([, value]) => value !== undefined),
  );
}

/** One look laid over a node. */
export function applyLook(node: SceneNode, look: StateLook): SceneNode {
  const given = STYLE_FIELDS.filter((field) => look[field] !== undefined).map((field) => [field, look[field]]);
  const style: NodeStyle | undefined = given.length > 0 ? { ...node.style, ...Object.fromEntries(given) } : node.style;
  const { dx = 0, dy = 0 } = look;
  switch (node.kind) {
    case "dot":
      return { ...node, style, x: node.x + dx, y: node.y + dy, radius: look.r ?? node.radius };
    case "rect":
      return { ...insetRect(node, look, dx, dy), style };
    case "label":
      return {
        ...node,
        style,
        x: node.x + dx,
        y: node.y + dy,
        fontSize: look.fontSize ?? node.fontSize,
        fontWeight: look.fontWeight ?? node.fontWeight,
        rotate: look.rotate ?? node.rotate,
      };
    // The remaining kinds take style alone; dx and dy do not move them.
    default:
      return { ...node, style };
  }
}

function insetRect(node: RectNode, look: StateLook, dx: number, dy: number): RectNode {
  const { insetAxis, maxThickness } = node;
  const current = node.inset ?? 0;
  let inset = Math.max(0, look.inset ?? current);
  if (maxThickness !== undefined && Number.isFinite(maxThickness) && insetAxis) {
    // The full extent before any inset, so a repeated call does not shrink the bar again. Width
    // 30, inset 0 and a limit of 20 give a whole of 30 and an inset of 5, hence width 20.
    const whole = (insetAxis === "x" ? node.width : node.height) + 2 * current;
    inset = (whole - Math.min(Math.max(0, whole - 2 * inset), Math.max(0, maxThickness))) / 2;
  }
  // The geometry already contains the current inset, so just the difference is applied, on both
  // sides. Without an axis it applies in both directions.
  const extra = inset - current;
  const [alongX, alongY] = [insetAxis === "y" ? 0 : extra, insetAxis === "x" ? 0 : extra];
  return {
    ...node,
    ...corners(node, look.radius),
    x: node.x + alongX + dx,
    y: node.y + alongY + dy,
    width: Math.max(0, node.width - 2 * alongX),
    height: Math.max(0, node.height - 2 * alongY),
    inset,
  };
}

function corners({ cornerRadii }: RectNode, radius: number | CornerRadii | undefined): Partial<RectNode> {
  if (radius === undefined) return {};
  if (typeof radius !== "number") return { cornerRadii: radius, radius: undefined };
  // A node with cornerRadii is drawn from them, so a single radius is spread over the four corners
  // instead of being set beside them.
  return cornerRadii ? { cornerRadii: [radius, radius, radius, radius], radius: undefined } : { radius };
}
