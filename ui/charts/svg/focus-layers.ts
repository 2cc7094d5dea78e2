import type { ChartFocus, ChartScene, FocusPoint, GroupNode, SceneNode } from "../scene/scene";
import { activePoints, indexPoints, nodePoints, samePoint } from "./node-points";
import { LEAVING, patchSvgElement } from "./patch";
import type { RenderOptions, RenderSvg } from "./serialize";
import { serializeGroup } from "./serialize-group";

/** The focus layers of a scene, as they stand in the document. */
function focusLayers(nodes: readonly SceneNode[]): GroupNode[] {
  return nodes.flatMap((node) => {
    if (node.kind !== "group") return [];
    return node.focus ? [node] : focusLayers(node.children);
  });
}

/** The parts of a layer that show the focus. */
function focusedNodes(layer: GroupNode, focus: ChartFocus | null): readonly SceneNode[] {
  if (!layer.focus || !focus) return [];
  const active = layer.focus.activePoints ?? activePoints(layer.focus, focus);
  if (layer.focus.activePoints) return layer.children;
  const index = indexPoints(layer.focus.points);
  const isActive = (points: readonly FocusPoint[]) =>
    points.some((point) => active.some((other) => samePoint(point, other)));
  return layer.children.filter((node) => isActive(nodePoints(node, index.points, index, index.points)));
}

/** Layers of many dots hold only those in focus: a chart of many points stays light. */
function holdsOnlyFocus({ focus, children }: GroupNode): boolean {
  return focus?.match !== "all" && !focus?.retarget && children.every(({ kind }) => kind === "dot");
}

/** Markup in which the focus layers hold only what belongs to the focus. */
export function serializeWithFocus(
  scene: ChartScene,
  options: RenderOptions,
  focus: ChartFocus | null,
  renderSvg: RenderSvg,
): string {
  const selectChildren = (group: GroupNode) =>
    group.focus && holdsOnlyFocus(group) ? focusedNodes(group, focus) : undefined;
  return renderSvg(scene, { ...options, selectChildren });
}

type LayerSync = {
  svg: SVGSVGElement;
  scene: ChartScene;
  focus: ChartFocus | null;
  options: RenderOptions;
  renderSvg: RenderSvg;
  /** False while the layers hold everything and only show and hide it. */
  mayRewrite: boolean;
};

/** Shows in each focus layer what belongs to the focus, and hides the rest. */
export function syncFocusLayers({ svg, scene, focus, options, renderSvg, mayRewrite }: LayerSync): void {
  const layers = focusLayers(scene.nodes);
  const others = `[data-ts-focus-guide-layer], [${LEAVING}], [${LEAVING}] *`;
  const elements = svg.querySelectorAll(`[data-ts-focus-layer]:not(${others})`);
  elements.forEach((element, place) => {
    const layer = layers[place];
    const focused = layer ? focusedNodes(layer, focus) : [];
    if (layer && mayRewrite && holdsOnlyFocus(layer)) {
      const shown = [...element.querySelectorAll(":scope > circle")].map((dot) => dot.getAttribute("data-ts-key"));
      if (shown.length !== focused.length || focused.some(({ key }, index) => key !== shown[index])) {
        patchSvgElement(element, serializeGroup({ ...layer, children: focused }, { svg, scene, options, renderSvg }));
      }
    }
    const visible = new Set(focused.flatMap(allKeys));
    setVisible(element, focus !== null && visible.size > 0);
    for (const child of element.querySelectorAll("[data-ts-key]")) {
      setVisible(child, visible.has(child.getAttribute("data-ts-key") ?? ""));
    }
  });
}

function allKeys(node: SceneNode): string[] {
  return [node.key, ...(node.kind === "group" ? node.children.flatMap(allKeys) : [])];
}

function setVisible(element: Element, visible: boolean): void {
  const wanted = visible ? "visible" : "hidden";
  if (element.getAttribute("visibility") !== wanted) element.setAttribute("visibility", wanted);
}
