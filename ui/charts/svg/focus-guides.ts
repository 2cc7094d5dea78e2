/*
 * Keeps one layer element for each placement directly under the chart's svg and fills it with what
 * the scene's guides resolve to for the current focus. Painting looks up the layer or creates it,
 * then patches it from serialized markup, so its elements can carry over from one focus to the
 * next. Around a patch of the whole chart, the layers are first taken out and afterwards put back
 * by the returned function, which needs the next scene to know which of them still have guides.
 */
import type { ChartFocus, ChartScene, GroupNode, Placement, ScenePointer } from "../scene/scene";
import { patchSvgElement } from "./patch";
import type { RenderOptions, RenderSvg } from "./serialize";
import { guideLayerAttributes, serializeGroup } from "./serialize-group";

const SVG = "http://www.w3.org/2000/svg";
const PLACEMENTS: readonly Placement[] = ["under", "over"];

type GuidePaint = {
  svg: SVGSVGElement;
  scene: ChartScene;
  focus: ChartFocus | null;
  pointer: ScenePointer | null;
  presentation: unknown;
  options: RenderOptions;
  renderSvg: RenderSvg;
};

function guideLayer(svg: SVGSVGElement, placement: Placement): Element | null {
  // Only direct children of the svg count, so a layer inside a nested svg is not picked up.
  return svg.querySelector(`:scope > [data-ts-focus-guide-layer="${placement}"]`);
}

/** Draws crosshairs and bands for a focus. Returns a function that stops their animations. */
export function paintFocusGuides(paint: GuidePaint): () => void {
  const { svg, scene, focus, pointer, presentation, options, renderSvg } = paint;
  const stops = PLACEMENTS.map((placement) => {
    const guides = scene.focusGuides?.filter((guide) => guide.placement === placement) ?? [];
    if (guides.length === 0) {
      // No guides for this placement means no layer at all, while guides that merely resolve to
      // nothing just hide it below.
      guideLayer(svg, placement)?.remove();
      return undefined;
    }
    const layer = guideLayer(svg, placement) ?? insertLayer(svg, createLayer(svg.ownerDocument, placement), placement);
    const children = guides.flatMap((guide) => guide.resolve(focus, pointer, presentation));
    if (children.length === 0) {
      // The old children stay in the hidden layer, where the next patch can reuse them.
      layer.setAttribute("visibility", "hidden");
      return undefined;
    }
    const group: GroupNode = { kind: "group", key: `focus-guide-layer:${placement}`, children };
    return patchSvgElement(layer, serializeGroup(group, { svg, scene, options, renderSvg }, placement));
  });
  return () => {
    for (const stop of stops) stop?.();
  };
}

function createLayer(document: Document, placement: Placement): Element {
  const layer = document.createElementNS(SVG, "g");
  for (const [name, value] of Object.entries(guideLayerAttributes(placement, false))) layer.setAttribute(name, value);
  return layer;
}

/** The lower layer lies below the marks, the upper one above everything. */
function insertLayer(svg: SVGSVGElement, layer: Element, placement: Placement): Element {
  // With null, insertBefore appends at the end. That puts the upper layer last, and the lower one
  // too when the svg has no marks element.
  const marks = placement === "under" ? svg.querySelector(':scope > [data-ts-key="marks"]') : null;
  svg.insertBefore(layer, marks);
  return layer;
}

/** Takes the guide layers out while the chart is patched. Returns a function that puts them back. */
export function holdGuideLayers(svg: SVGSVGElement): (next: ChartScene) => void {
  // Both layers are looked up before either is removed, because the query finds only what is still
  // attached.
  const held = PLACEMENTS.map((placement) => ({ placement, layer: guideLayer(svg, placement) }));
  for (const { layer } of held) layer?.remove();
  return (next) => {
    for (const { placement, layer } of held) {
      if (layer && next.focusGuides?.some((guide) => guide.placement === placement)) insertLayer(svg, layer, placement);
    }
  };
}
