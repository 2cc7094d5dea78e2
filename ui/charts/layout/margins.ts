import type { Box, Margin, SceneNode } from "../scene/scene";

/** The room that a chart with axes keeps on every side. */
export const GUIDE_MARGIN = 8;

export const sides = ["top", "right", "bottom", "left"] as const;

export function evenMargin(size: number): Margin {
  return { top: size, right: size, bottom: size, left: size };
}

/** The larger of two margins on each side. */
export function widerMargin(one: Margin, other: Margin): Margin {
  return {
    top: Math.max(one.top, other.top),
    right: Math.max(one.right, other.right),
    bottom: Math.max(one.bottom, other.bottom),
    left: Math.max(one.left, other.left),
  };
}

/** Whether two margins look the same. */
export function sameMargin(one: Margin, other: Margin): boolean {
  return sides.every((side) => Math.abs(one[side] - other[side]) < 0.01);
}

/** How far a box reaches beyond the plot: the margin in which it fits the surface. */
export function marginAround(box: Box, chart: Box): Margin {
  return {
    top: Math.max(0, chart.y - box.y),
    right: Math.max(0, box.x + box.width - chart.x - chart.width),
    bottom: Math.max(0, box.y + box.height - chart.y - chart.height),
    left: Math.max(0, chart.x - box.x),
  };
}

/** Makes room for thick rules, which reach beyond their ends. */
export function growMarginForRules(margin: Margin, nodes: readonly SceneNode[], chart: Box, dx = 0, dy = 0): Margin {
  return nodes.reduce((grown, node) => {
    if (node.kind === "group") {
      const [x, y] = [dx + (node.translateX ?? 0), dy + (node.translateY ?? 0)];
      return growMarginForRules(grown, node.children, chart, x, y);
    }
    if (node.kind !== "rule") return grown;
    const { strokeWidth, lineCap = "butt", stroke } = node.style ?? {};
    const width = strokeWidth ?? 1;
    const plain = strokeWidth === undefined && lineCap === "butt";
    if (plain || stroke === "none" || !(width > 0) || !Number.isFinite(width)) return grown;
    const length = Math.hypot(node.x2 - node.x1, node.y2 - node.y1);
    const ux = length > 0 ? Math.abs(node.x2 - node.x1) / length : 0;
    const uy = length > 0 ? Math.abs(node.y2 - node.y1) / length : 0;
    const half = width / 2;
    const cap = lineCap === "butt" ? 0 : half;
    const overX = uy * half + ux * cap;
    const overY = ux * half + uy * cap;
    const box = {
      x: Math.min(node.x1, node.x2) + dx - overX,
      y: Math.min(node.y1, node.y2) + dy - overY,
      width: Math.abs(node.x2 - node.x1) + 2 * overX,
      height: Math.abs(node.y2 - node.y1) + 2 * overY,
    };
    return widerMargin(grown, marginAround(box, chart));
  }, margin);
}
