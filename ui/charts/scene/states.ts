import type { ChartFocus, CornerRadii, FocusPoint, NodeStyle, ScenePointer } from "./scene";

/** How a change moves to its new look. */
export type Transition = { duration?: number; easing?: string };

/** The slowest of several transitions, so that nothing is cut short. */
export function mergeTransitions(transitions: readonly (Transition | undefined)[]): Transition | undefined {
  return transitions.reduce((one, other) => {
    if (!one || !other) return one ?? other;
    return (other.duration ?? 0) > (one.duration ?? 0) ? other : one;
  }, undefined);
}

/** What a mark's state is judged by: a point of the node, the datum behind it, and the focus. */
export type StateContext = {
  point: FocusPoint;
  datum: unknown;
  data: readonly unknown[];
  focus: ChartFocus;
  pointer: ScenePointer | null;
  /** Whether the point belongs to the focused group. */
  focused: boolean;
};

type Resolvable<Value> = Value | ((context: StateContext) => Value | undefined);

export type StateLook = NodeStyle & {
  dx?: number;
  dy?: number;
  /** The radius of a dot. */
  r?: number;
  /** The corners of a bar. */
  radius?: number | CornerRadii;
  inset?: number;
  fontSize?: number;
  fontWeight?: number;
  rotate?: number;
};

/** How nodes look while something is focused. Later definitions win. */
export type StateDefinition = {
  when: "focused" | "unfocused" | ((context: StateContext) => boolean);
  style: { [Field in keyof StateLook]?: Resolvable<NonNullable<StateLook[Field]>> };
  transition?: Transition;
};
