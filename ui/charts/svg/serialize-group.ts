/*
 * Turns a single group into markup through the same renderer that writes the whole chart, so that
 * it can be put into an existing drawing. Markup of the built-in renderer is returned as it is
 * unless a placement asks for layer attributes. Otherwise the output is parsed, the group is found
 * by its key, and for another renderer the clips and definitions it needs are added before the
 * element is serialised again.
 */
import type { ChartScene, GroupNode, Placement } from "../scene/scene";
import { parseSvg } from "./patch";
import { defaultRenderSvg, type RenderOptions, type RenderSvg, serializeNodes } from "./serialize";

const SVG = "http://www.w3.org/2000/svg";

type GroupRequest = { svg: SVGSVGElement; scene: ChartScene; options: RenderOptions; renderSvg: RenderSvg };

/** The attributes of the two layers that hold crosshairs and bands. */
export function guideLayerAttributes(placement: Placement, visible: boolean): Record<string, string> {
  return {
    "data-ts-key": `focus-guide-layer:${placement}`,
    "data-ts-focus-layer": placement,
    "data-ts-focus-guide-layer": placement,
    class: `ts-chart__focus-guide-layer ts-chart__focus-guide-layer--${placement}`,
    "aria-hidden": "true",
    visibility: visible ? "visible" : "hidden",
  };
}

/** One group of a scene as markup, written by whatever writes the chart. */
export function serializeGroup(group: GroupNode, request: GroupRequest, placement?: Placement): string {
  const { svg, scene, options, renderSvg } = request;
  const { idPrefix } = options;
  const builtIn = renderSvg === defaultRenderSvg;
  const markup = builtIn
    ? serializeNodes([group], scene, { idPrefix })
    : renderSvg({ ...scene, nodes: [group] }, { ...options, animation: undefined });
  if (builtIn && !placement) return markup;

  // The extra g gives the markup a single root; findByKey looks at descendants, so the wrapper
  // itself is never taken for the group.
  const output = parseSvg(`<g>${markup}</g>`, svg.ownerDocument);
  const own = output && findByKey(output, group.key);
  if (!output || own?.localName !== "g") {
    throw new Error(
      `The SVG renderer must preserve a g[data-ts-key="${group.key}"] element when serializing focus guides.`,
    );
  }
  if (placement) {
    // A layer without children is marked hidden.
    for (const [name, value] of Object.entries(guideLayerAttributes(placement, group.children.length > 0))) {
      own.setAttribute(name, value);
    }
  }
  if (!builtIn) {
    // Clips come first: copyDefinitions collects references from the group, and then finds the id
    // of a clip added here already defined inside it.
    copyClips(own, serializeNodes(group.children, scene, { idPrefix }), svg.ownerDocument);
    copyDefinitions(own, output, svg, group.key);
  }
  return own.outerHTML;
}

function findByKey(root: Element, key: string): Element | undefined {
  // Comparing values instead of building a selector means that quotes or colons in a key need no
  // escaping.
  return [...root.querySelectorAll("[data-ts-key]")].find((element) => element.getAttribute("data-ts-key") === key);
}

/** Cuts what another serialiser left whole. */
function copyClips(own: Element, builtInMarkup: string, document: Document): void {
  const known = parseSvg(`<g>${builtInMarkup}</g>`, document);
  for (const clipped of known?.querySelectorAll("[clip-path][data-ts-key]") ?? []) {
    const key = clipped.getAttribute("data-ts-key") ?? "";
    const target = findByKey(own, key);
    // A clip that the renderer wrote itself is left alone.
    if (!target || target.hasAttribute("clip-path")) continue;
    target.setAttribute("clip-path", clipped.getAttribute("clip-path") ?? "");
    const definitions = findByKey(clipped, `${key}:clip-defs`);
    if (definitions) target.prepend(definitions.cloneNode(true));
  }
}

/** Brings along the gradients and clips that a group names and the chart does not hold yet. */
function copyDefinitions(own: Element, output: Element, svg: SVGSVGElement, groupKey: string): void {
  const byId = (root: Element, id: string) => [...root.querySelectorAll("[id]")].find((element) => element.id === id);
  const open = referencedIds(own);
  const seen = new Set<string>();
  let definitions: Element | undefined;
  // A found definition may name others, such as a gradient with an href to another, so its
  // references join the queue. The seen set ends cycles.
  for (let id = open.shift(); id !== undefined; id = open.shift()) {
    if (seen.has(id)) continue;
    seen.add(id);
    if (byId(own, id) || byId(svg, id)) continue;
    const found = byId(output, id);
    if (!found) continue;
    if (!definitions) {
      definitions = svg.ownerDocument.createElementNS(SVG, "defs");
      definitions.setAttribute("data-ts-key", `${groupKey}:renderer-defs`);
      own.prepend(definitions);
    }
    definitions.append(found.cloneNode(true));
    open.push(...referencedIds(found));
  }
}

function referencedIds(root: Element): string[] {
  return [root, ...root.querySelectorAll("*")].flatMap((element) =>
    [...element.attributes].flatMap(({ name, value }) => {
      // A fill of "url(#a)" yields "a"; an href or xlink:href of "#b" yields "b".
      const inUrl = [...value.matchAll(/url\(["']?#([^"')]+)["']?\)/g)].map(([, id = ""]) => id);
      return name.endsWith("href") && value.startsWith("#") ? [...inUrl, value.slice(1)] : inUrl;
    }),
  );
}
