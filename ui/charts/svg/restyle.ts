/*
 * Builds a copy of the scene tree in which nodes look as their states ask for under a focus, and
 * gathers the transitions of the nodes that change. The walk goes from the top down: a group with
 * states sets the definitions, data and points for its descendants, and groups below narrow the
 * points further. The scene passed in is not modified.
 */
import type { ChartFocus, ChartScene, FocusPoint, SceneNode, ScenePointer } from "../scene/scene";
import { mergeTransitions, type StateDefinition, type Transition } from "../scene/states";
import { indexPoints, nodePoints, type PointIndex, samePoint } from "./node-points";
import { applyStates } from "./state-look";

export type Restyled = {
  scene: ChartScene;
  transition?: Transition;
  /** The transitions of the marks that change, by their id. */
  markTransitions: ReadonlyMap<string, Transition>;
};

/**
 * What a node takes over from the groups above it. The points shrink on the way down, while the
 * index still covers the full list of the nearest group with states.
 */
type WalkContext = {
  points: readonly FocusPoint[];
  definitions: readonly StateDefinition[];
  data: readonly unknown[];
  index: PointIndex;
};

/** The scene as the marks' states want it for a focus. Without such states it stays the same object. */
export function restyleScene(
  scene: ChartScene,
  focus: ChartFocus | null,
  pointer: ScenePointer | null,
  stateFocus: ChartFocus | null,
): Restyled {
  const markTransitions = new Map<string, Transition>();
  // Labels with a focusOpacity count as well as states, so a scene with only such labels is walked
  // too.
  if ((!focus && !stateFocus) || !scene.nodes.some(respondsToFocus)) return { scene, markTransitions };
  let transition: Transition | undefined;

  const walk = (node: SceneNode, inherited: WalkContext): SceneNode => {
    const states = node.kind === "group" ? node.states : undefined;
    // A nested group with states replaces the inherited context and does not add to it.
    const context = states ? { ...states, index: indexPoints(states.points) } : inherited;
    // A node that nothing ties to certain points stands for all the inherited ones.
    const points = nodePoints(node, context.points, context.index, context.points);
    const targetsGroup = states?.target === "group";
    const [point] = points;
    let styled = node;
    // The first point is the one that states are judged by, though the node counts as focused when
    // any of its points is. Groups are styled only when their states target the group.
    if ((node.kind !== "group" || targetsGroup) && context.definitions.length > 0 && stateFocus && point) {
      const result = applyStates(node, context.definitions, {
        point,
        datum: context.data[point.datumIndex] ?? point.datum,
        data: context.data,
        focus: stateFocus,
        pointer,
        focused: points.some((own) => stateFocus.group.some((focused) => samePoint(own, focused))),
      });
      styled = result.node;
      if (result.transition) {
        // Keeps the longest: 200 and 400 give 400.
        transition = mergeTransitions([transition, result.transition]);
        for (const { markId } of points) {
          const merged = mergeTransitions([markTransitions.get(markId), result.transition]);
          if (merged) markTransitions.set(markId, merged);
        }
      }
    }
    if (styled.kind === "label") {
      // Runs after the states, so an opacity returned here overrides theirs. It is given focus,
      // not stateFocus, and so also works when the latter is null.
      const opacity = styled.focusOpacity?.(focus, pointer);
      return opacity === undefined ? styled : { ...styled, style: { ...styled.style, opacity } };
    }
    if (styled.kind !== "group") return styled;
    // Below a targeted group the definitions are emptied, or its children would take on the same
    // states a second time.
    const below = {
      ...context,
      points: points.length > 0 ? points : context.points,
      definitions: targetsGroup ? [] : context.definitions,
    };
    return { ...styled, children: styled.children.map((child) => walk(child, below)) };
  };

  // Outside groups with states there are no definitions, so only a label's focusOpacity can change
  // a node there.
  const top: WalkContext = { points: [], definitions: [], data: [], index: indexPoints([]) };
  const nodes = scene.nodes.map((node) => walk(node, top));
  return { scene: { ...scene, nodes }, transition, markTransitions };
}

function respondsToFocus(node: SceneNode): boolean {
  if (node.kind === "label") return node.focusOpacity !== undefined;
  return node.kind === "group" && (node.states !== undefined || node.children.some(respondsToFocus));
}
