/*
 * Turns a scene into an SVG string without touching the DOM. serializeScene writes the root,
 * description and definitions and hands the nodes to serializeNodes, which goes down through
 * groups and writes an element per node. An extension can add definitions ahead of the nodes and
 * attributes or content to a group; the built-in one supplies gradients and clips. Written nodes
 * carry their key as data-ts-key, by which elements can be found again.
 */
import { roundedRectPath } from "../scene/rounded-rect";
import type { AreaNode, ChartScene, GroupNode, Position, SceneNode } from "../scene/scene";
import type { Transition } from "../scene/states";
import { numberText } from "../scene/value-text";
import { gradientDefinitions, gradientId } from "./gradients";
import { attributes, escapeText, idPart, idStart, styleAttributes } from "./markup";

export type RenderOptions = {
  ariaLabel?: string;
  ariaDescription?: string;
  className?: string;
  tabIndex?: number;
  /** Begins every id of the chart; unique on the page. */
  idPrefix?: string;
  /** Moves from the old look to the new one. */
  animation?: Transition;
  /** Chooses what to write of a group; nothing means all of it. */
  selectChildren?: (group: GroupNode) => readonly SceneNode[] | undefined;
};

/** Writes a scene as one `svg` element of class "ts-chart". */
export type RenderSvg = (scene: ChartScene, options: RenderOptions) => string;

/** What a serialiser adds to the plain nodes. */
type SerializerExtension = {
  renderDefinitions?: (scene: ChartScene, idPrefix: string | undefined) => string;
  renderGroup?: (group: GroupNode, idPrefix: string | undefined) => { attributes?: string; content?: string };
};

/**
 * Also the default of serializeNodes, so a separately written group keeps its clip; gradient
 * definitions are written by serializeScene alone.
 */
const builtIn: SerializerExtension = {
  renderDefinitions: ({ gradients }, idPrefix) => gradientDefinitions(gradients, idPrefix),
  renderGroup: groupClip,
};

export const defaultRenderSvg: RenderSvg = (scene, options) => serializeScene(scene, options, builtIn);

/** A scene as markup, with the definitions and group contents that an extension adds. */
function serializeScene(scene: ChartScene, options: RenderOptions, extension: SerializerExtension = {}): string {
  const { width, height, direction, theme } = scene;
  const { ariaLabel, ariaDescription, className, tabIndex = 0, idPrefix } = options;
  const root = attributes({
    class: className ? `ts-chart ${className}` : "ts-chart",
    width: "100%",
    height: "100%",
    viewBox: `0 0 ${numberText(width)} ${numberText(height)}`,
    role: "img",
    "aria-roledescription": "chart",
    "aria-label": ariaLabel,
    tabindex: tabIndex,
    direction: direction === "ltr" || direction === "rtl" ? direction : undefined,
    style: "display:block;overflow:visible",
  });
  const { background } = theme;
  // The backdrop is the first node, since SVG paints later elements over earlier ones.
  const backdrop: SceneNode[] =
    background === "transparent"
      ? []
      : [{ kind: "rect", key: "background", x: 0, y: 0, width, height, style: { fill: background } }];
  return [
    `<svg${root}>`,
    ariaDescription ? `<desc>${escapeText(ariaDescription)}</desc>` : "",
    extension.renderDefinitions?.(scene, idPrefix) ?? "",
    serializeNodes([...backdrop, ...scene.nodes], scene, options, extension),
    "</svg>",
  ].join("");
}

/** Some nodes of a scene as markup. */
export function serializeNodes(
  nodes: readonly SceneNode[],
  { gradients }: Pick<ChartScene, "gradients">,
  { idPrefix, selectChildren }: Pick<RenderOptions, "idPrefix" | "selectChildren">,
  { renderGroup }: SerializerExtension = builtIn,
): string {
  // With prefix "one" and a known gradient "sky", "url(#sky)" becomes
  // "url(#one-ts-chart-gradient-sky)". Plain colours and references to unknown ids pass unchanged.
  const paint = (color: string) => {
    const name = /^url\(#(.*)\)$/.exec(color)?.[1];
    return gradients.some(({ id }) => id === name) ? `url(#${gradientId(idPrefix, name ?? "")})` : color;
  };

  const write = (node: SceneNode): string => {
    const common = {
      "data-ts-key": node.key,
      class: node.className,
      "aria-hidden": node.ariaHidden ? "true" : undefined,
      ...styleAttributes(node.style, paint),
    };
    switch (node.kind) {
      case "group": {
        const { translateX, translateY, focus } = node;
        // A shift along one axis fills the other with 0: translateY 10 alone gives translate(0
        // 10).
        const moves = translateX !== undefined || translateY !== undefined;
        // Focus layers are written as hidden, even when they hold children.
        const own = attributes({
          ...common,
          transform: moves ? `translate(${numberText(translateX ?? 0)} ${numberText(translateY ?? 0)})` : undefined,
          "data-ts-focus-layer": focus?.placement,
          "data-ts-focus-retarget": focus?.retarget ? "true" : undefined,
          visibility: focus ? "hidden" : undefined,
        });
        const added = renderGroup?.(node, idPrefix);
        // An empty selection writes a group without children, while undefined falls back to all of
        // them.
        const children = selectChildren?.(node) ?? node.children;
        return `<g${own}${added?.attributes ?? ""}>${added?.content ?? ""}${children.map(write).join("")}</g>`;
      }
      case "rule": {
        const { x1, y1, x2, y2 } = node;
        return `<line${attributes({ ...common, x1, y1, x2, y2 })}/>`;
      }
      case "polyline":
        // A ready path wins over the points. The vector effect keeps the stroke's width when the
        // drawing is scaled.
        return `<path${attributes({ ...common, d: node.path ?? linePath(node.points), "vector-effect": "non-scaling-stroke" })}/>`;
      case "area": {
        // Under evenodd a ring inside another ring becomes a hole, whichever way it is drawn.
        const rule = node.polygons ? "evenodd" : undefined;
        const shape = { d: areaPath(node), "fill-rule": rule, "vector-effect": "non-scaling-stroke" };
        return `<path${attributes({ ...common, ...shape })}/>`;
      }
      case "dot":
        return `<circle${attributes({ ...common, cx: node.x, cy: node.y, r: node.radius })}/>`;
      case "rect": {
        const { x, y, width, height, radius, cornerRadii } = node;
        // A rect has one rx for all four corners, so separate radii need a path.
        if (!cornerRadii) return `<rect${attributes({ ...common, x, y, width, height, rx: radius })}/>`;
        return `<path${attributes({ ...common, d: roundedRectPath(x, y, width, height, cornerRadii) })}/>`;
      }
      case "label": {
        const { x, y, text, anchor, baseline, rotate, fontSize, fontWeight } = node;
        // Rotation is about the label's own position, so the text turns in place: rotate 45 at x
        // 10, y 20 gives rotate(45 10 20).
        const own = {
          ...common,
          x,
          y,
          "text-anchor": anchor,
          "dominant-baseline": baseline,
          transform: rotate === undefined ? undefined : `rotate(${[rotate, x, y].map(numberText).join(" ")})`,
          "font-size": fontSize,
          "font-weight": fontWeight,
          "font-family": "inherit",
        };
        return `<text${attributes(own)}>${escapeText(text)}</text>`;
      }
    }
  };
  return nodes.map(write).join("");
}

function linePath(points: readonly Position[]): string {
  // M starts the line and L continues it: (0,0) and (1.23456,2) give M0,0L1.235,2. No points give
  // an empty string.
  return points.map(([x, y], index) => `${index ? "L" : "M"}${numberText(x)},${numberText(y)}`).join("");
}

function areaPath({ points, path, polygons }: AreaNode): string {
  // An empty ring yields nothing, since a Z without an M before it is no valid path.
  const closed = (ring: readonly Position[]) => (ring.length > 0 ? `${linePath(ring)}Z` : "");
  // Polygons win over path, and path over points.
  return polygons ? polygons.map(closed).join("") : (path ?? closed(points));
}

/** The rectangle to which a group is cut. It stands inside the group, so both come and go together. */
function groupClip({ key, clip }: GroupNode, idPrefix: string | undefined) {
  if (!clip) return {};
  // Key "k" with prefix "one" gives one-ts-chart-clip-k; the attribute and the clipPath must name
  // the same id.
  const id = `${idStart(idPrefix)}ts-chart-clip-${idPart(key)}`;
  const { x, y, width, height } = clip;
  return {
    attributes: attributes({ "clip-path": `url(#${id})` }),
    content: [
      `<defs${attributes({ "data-ts-key": `${key}:clip-defs` })}><clipPath${attributes({ id })}>`,
      `<rect${attributes({ x, y, width, height })}/></clipPath></defs>`,
    ].join(""),
  };
}
