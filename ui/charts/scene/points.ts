/*
 * Walks the tree of scene nodes to gather its focus points or to replace them. Both walks go down
 * through nested groups, and points are told apart as objects, not by their content.
 */
import type { FocusPoint, Interaction, SceneNode } from "./scene";

/** The points that an interaction leads to. */
export function interactionPoints(interaction: Interaction | undefined): readonly FocusPoint[] {
  return interaction?.point ? [interaction.point] : (interaction?.points ?? []);
}

/** Every focusable point of a mark, once. What focus layers repeat does not count. */
export function collectMarkPoints(nodes: readonly SceneNode[], explicit: readonly FocusPoint[] = []): FocusPoint[] {
  // A Set keeps the first place of each object, so explicit points come first and repeats fall
  // away.
  const found = new Set(explicit);
  const visit = (node: SceneNode) => {
    if (node.kind === "group") {
      if (!node.focus) node.children.forEach(visit);
    } else if (node.kind !== "label") {
      for (const point of interactionPoints(node.interaction)) found.add(point);
    }
  };
  nodes.forEach(visit);
  return [...found];
}

/** A copy of the nodes whose points are replaced. */
export function mapScenePoints(nodes: readonly SceneNode[], map: (point: FocusPoint) => FocusPoint): SceneNode[] {
  return nodes.map((node) => {
    if (node.kind === "group") {
      // One point may stand in the children, the focus and the states at once, and it is mapped at
      // each place. If these are to stay one object, map has to give the same result for the same
      // point.
      const { focus, states } = node;
      return {
        ...node,
        children: mapScenePoints(node.children, map),
        ...(focus && {
          focus: {
            ...focus,
            anchors: focus.anchors.map(map),
            points: focus.points.map(map),
            ...(focus.candidates && { candidates: mapScenePoints(focus.candidates, map) }),
          },
        }),
        ...(states && { states: { ...states, points: states.points.map(map) } }),
      };
    }
    // Labels and nodes without an interaction are handed on as the same object, not copied.
    if (node.kind === "label" || !node.interaction) return node;
    const { point, points, affinity } = node.interaction;
    const interaction = point ? { point: map(point), affinity } : { points: points?.map(map), affinity };
    return { ...node, interaction };
  });
}
