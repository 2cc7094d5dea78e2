/*
 * Replaces the children of focus layers marked for retargeting with re-keyed copies of the nodes
 * that stand for the active points. The scene is walked from the top; a layer's candidates, or its
 * present children, are filtered down to the active part and then given keys that depend on focus
 * order rather than on the data. Untouched nodes and an untouched scene come back as the same
 * objects, so a caller can tell by identity whether anything changed.
 */
import type { ChartFocus, ChartScene, FocusPoint, GroupNode, SceneNode } from "../scene/scene";
import { activePoints, indexPoints, nodePoints, type PointIndex, samePoint } from "./node-points";

/** Fills the focus layers that show copies of what is focused. */
export function retargetScene(scene: ChartScene, focus: ChartFocus | null): { scene: ChartScene; retargeted: boolean } {
  let retargeted = false;
  const walk = (node: SceneNode): SceneNode => {
    if (node.kind !== "group") return node;
    if (!node.focus?.retarget) {
      const children = node.children.map(walk);
      return children.some((child, index) => child !== node.children[index]) ? { ...node, children } : node;
    }
    const active = activePoints(node.focus, focus);
    const selected = selectNodes(node.focus.candidates ?? node.children, active, indexPoints(node.focus.points));
    // A layer without a match keeps its former children and does not count as retargeted.
    if (selected.length === 0) return node;
    retargeted = true;
    const children = selected.map((child, index) => rekey(child, node.key, active, String(index)));
    return { ...node, focus: { ...node.focus, activePoints: active }, children };
  };
  const nodes = scene.nodes.map(walk);
  return retargeted ? { scene: { ...scene, nodes }, retargeted } : { scene, retargeted };
}

/** The nodes that stand for active points; of larger groups only the part that does. */
function selectNodes(
  nodes: readonly SceneNode[],
  active: readonly FocusPoint[],
  index: PointIndex,
  inherited: readonly FocusPoint[] = [],
): SceneNode[] {
  const isActive = (points: readonly FocusPoint[]) =>
    points.some((point) => active.some((other) => samePoint(point, other)));
  return nodes.flatMap((node): SceneNode[] => {
    const points = nodePoints(node, index.points, index, []);
    // A node without points of its own is judged by those of the group around it.
    const own = points.length > 0 ? points : inherited;
    if (node.kind !== "group") return isActive(own) ? [node] : [];
    // A group for a single point is taken or left whole; one for several points, or for none, is
    // searched further.
    if (points.length === 1) return isActive(points) ? [node] : [];
    const children = selectNodes(node.children, active, index, own);
    return children.length > 0 ? [{ ...node, children }] : [];
  });
}

/** Gives the copies keys by their place in the focus, so that the next focus moves the same elements. */
function rekey(node: SceneNode, layerKey: string, active: readonly FocusPoint[], path: string): SceneNode {
  const points = nodePoints(node, active, indexPoints(active), []);
  const [point] = points;
  const key =
    point && points.length === 1 && node.key !== point.markId
      ? copyKey(node.key, point.key, `${layerKey}:selection:${active.indexOf(point)}`, path)
      : node.key;
  if (node.kind !== "group") return { ...node, key };
  const children = node.children.map((child, index) => rekey(child, layerKey, active, `${path}:${index}`));
  return { ...node, key, children } satisfies GroupNode;
}

function copyKey(key: string, pointKey: string, base: string, path: string): string {
  // With point key "p" and base "b", "p" becomes "b" and "p:label" becomes "b:label"; the path of
  // child indices tells the remaining nodes apart.
  if (key === pointKey) return base;
  if (key.startsWith(`${pointKey}:`)) return base + key.slice(pointKey.length);
  return pointKey.startsWith(`${key}:`) ? `${base}:ancestor:${path}` : `${base}:node:${path}`;
}
