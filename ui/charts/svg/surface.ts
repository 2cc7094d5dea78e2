/*
 * Mounts an SVG chart in a container and keeps it in step with new scenes and a changing focus.
 * render draws a laid-out scene and remembers it; paintFocus derives a restyled and retargeted
 * scene from that remembered one, redraws where needed, then updates focus layers and guides. Both
 * go through draw, which patches the present svg or creates it. State in the closure links
 * successive calls, so paintFocus has no effect until render has run.
 */
import { type ChartFocus, type ChartScene, SCENE_SOURCE, type ScenePointer } from "../scene/scene";
import type { Transition } from "../scene/states";
import type { TooltipMotion } from "../tooltip/tooltip-types";
import { holdGuideLayers, paintFocusGuides } from "./focus-guides";
import { serializeWithFocus, syncFocusLayers } from "./focus-layers";
import { parseSvg, patchSvgElement } from "./patch";
import { restyleScene } from "./restyle";
import { retargetScene } from "./retarget";
import { defaultRenderSvg, type RenderOptions, type RenderSvg } from "./serialize";

/** Draws scenes into one element and keeps them drawn. */
export type ChartSurface = {
  renderer: ChartRenderer;
  supportsStateFocus: boolean;
  readonly element: SVGSVGElement;
  render: (scene: ChartScene, options: RenderOptions) => void;
  clientToScene: (scene: ChartScene, clientX: number, clientY: number) => ScenePointer | null;
  paintFocus: (
    focus: ChartFocus | null,
    pointer: ScenePointer | null,
    presentation: unknown,
    state?: { stateFocus?: ChartFocus | null },
  ) => ChartScene | undefined;
  destroy: () => void;
};

export type ChartRenderer = {
  id: string;
  prerender: (scene: ChartScene, options: RenderOptions) => string;
  mount: (container: HTMLElement) => ChartSurface;
  capabilities?: {
    tooltipMotion?: {
      protocol: number;
      createController: (container: HTMLElement, transition: () => Transition | undefined) => TooltipMotion;
    };
  };
};

/** Makes the renderer for one way of writing SVG. */
export function createSvgRenderer(renderSvg: RenderSvg = defaultRenderSvg): ChartRenderer {
  const renderer: ChartRenderer = {
    id: "svg",
    prerender: (scene, options) => serializeWithFocus(scene, options, null, renderSvg),
    mount: (container) => createSurface(container, renderer, renderSvg),
  };
  return renderer;
}

function createSurface(container: HTMLElement, renderer: ChartRenderer, renderSvg: RenderSvg): ChartSurface {
  let drawn: { scene: ChartScene; options: RenderOptions } | undefined;
  /** Once something moves, the focus layers hold everything: what is to move must be there. */
  let holdsAll = false;
  // A later render writes its markup for this focus, so new data does not drop what is focused.
  let lastFocus: ChartFocus | null = null;
  // The transition of the last changed paint; it animates the way back once no state supplies one.
  let leftTransition: Transition | undefined;
  let showsFocusState = false;
  let lastMarkup = "";
  let stopPatch = () => {};
  let stopGuides = () => {};

  const findSvg = () => container.querySelector<SVGSVGElement>("svg.ts-chart");
  const element = () => {
    const svg = findSvg();
    if (!svg) throw new Error("The SVG renderer must produce an svg.ts-chart root element.");
    return svg;
  };
  const write = (scene: ChartScene, options: RenderOptions, focus: ChartFocus | null) =>
    holdsAll ? renderSvg(scene, options) : serializeWithFocus(scene, options, focus, renderSvg);

  const draw = (scene: ChartScene, options: RenderOptions, focus: ChartFocus | null, animation?: Transition) => {
    const svg = findSvg();
    const markup = write(scene, options, focus);
    // A pointer that moves within one bar must not begin its movement anew.
    if (svg && markup === lastMarkup) return;
    lastMarkup = markup;
    // Running guides and patches stop before the guide layers are taken hold of; these are put
    // back after the new markup has been handed over.
    stopGuides();
    stopPatch();
    const putBack = svg ? holdGuideLayers(svg) : undefined;
    if (svg) {
      stopPatch = patchSvgElement(svg, markup, animation);
    } else {
      const created = parseSvg(markup, container.ownerDocument);
      if (created) container.prepend(created);
    }
    putBack?.(scene);
  };

  return {
    renderer,
    supportsStateFocus: true,
    get element() {
      return element();
    },
    render(scene, options) {
      // Compared before drawn is replaced below. A scene of the same definition and size is drawn
      // without animation.
      const still = drawn && looksAlike(drawn.scene, scene);
      // Set before draw, because write reads it to decide how much goes into the markup.
      if (options.animation) holdsAll = true;
      draw(scene, options, lastFocus, still ? undefined : options.animation);
      drawn = { scene, options };
      leftTransition = undefined;
      showsFocusState = false;
      element();
    },
    clientToScene: (scene, clientX, clientY) => clientToScene(element(), scene, clientX, clientY),
    paintFocus(focus, pointer, presentation, { stateFocus = focus } = {}) {
      if (!drawn) return undefined;
      const { options } = drawn;
      // Starting from the scene as rendered, not as last painted, keeps looks from piling up.
      const restyled = restyleScene(drawn.scene, focus, pointer, stateFocus);
      const { scene, retargeted } = retargetScene(restyled.scene, focus);
      const transition = restyled.transition ?? leftTransition;
      const animation = transition && !prefersStillness(container) ? transition : undefined;
      // The first animated paint has to fill the layers even when the scene itself is the same.
      const mustFill = animation !== undefined && !holdsAll;
      if (animation) holdsAll = true;

      const changed = scene !== drawn.scene;
      // A return to the plain scene also needs a draw while state looks are still on show.
      if (changed || showsFocusState || leftTransition || mustFill) draw(scene, options, focus, animation);
      showsFocusState = retargeted || restyled.scene !== drawn.scene;
      leftTransition = changed ? transition : undefined;
      lastFocus = focus;

      const svg = element();
      syncFocusLayers({ svg, scene, focus, options, renderSvg, mayRewrite: !holdsAll });
      stopGuides();
      stopGuides = paintFocusGuides({ svg, scene, focus, pointer, presentation, options, renderSvg });
      return scene;
    },
    // Ends running work; the svg stays in the container.
    destroy() {
      stopPatch();
      stopGuides();
    },
  };
}

/** Two scenes of one definition at one size have nothing to move. */
function looksAlike(one: ChartScene, other: ChartScene): boolean {
  const sameSize = one.width === other.width && one.height === other.height;
  // Definitions are compared by identity, so an equal but newly built one counts as different.
  return sameSize && one[SCENE_SOURCE].definition === other[SCENE_SOURCE].definition;
}

/** Whether the person asked their system for less movement. */
export function prefersStillness(container: HTMLElement): boolean {
  // Without a window the preference cannot be asked for, and movement is allowed.
  return container.ownerDocument.defaultView?.matchMedia("(prefers-reduced-motion: reduce)").matches ?? false;
}

function clientToScene(svg: SVGSVGElement, scene: ChartScene, clientX: number, clientY: number): ScenePointer | null {
  const finite = (x: number, y: number) => (Number.isFinite(x) && Number.isFinite(y) ? { x, y } : null);
  // The screen matrix accounts for viewBox and transforms; its inverse leads from client to scene
  // units.
  const matrix = svg.getScreenCTM();
  if (matrix) {
    try {
      const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(matrix.inverse());
      return finite(x, y);
    } catch {
      return null;
    }
  }
  // Without a matrix the box is scaled linearly: a pointer 100 from the left of a box 400 wide, in
  // a scene 200 wide, is at x 50. An empty box would mean division by zero.
  const { left, top, width, height } = svg.getBoundingClientRect();
  if (width === 0 || height === 0) return null;
  return finite(((clientX - left) / width) * scene.width, ((clientY - top) / height) * scene.height);
}
