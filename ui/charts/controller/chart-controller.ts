/*
 * Runs one chart in its container from first drawing to removal. Every drawing goes through
 * render, which lays out the scene, makes sure of a surface, paints, and then brings controls and
 * focus up to date. Updates, size changes and loaded fonts each reach it with a reason, which
 * decides whether the change may be animated. The current options, scene and surface are shared by
 * all the closures here, so input and focus read them through functions and not as copies.
 */
import { layoutChart } from "../layout/layout-chart";
import type { ChartScene } from "../scene/scene";
import type { Transition } from "../scene/states";
import { type ChartSurface, prefersStillness } from "../svg/surface";
import { createTextMeasurer } from "../text/text-measurer";
import { createChartFocus } from "./chart-focus";
import { listenToInput } from "./chart-input";
import { type ChartInteraction, type ChartOptions, chartSize, chartTabIndex } from "./chart-options";
import { createHostControls } from "./host-controls";
import { checkTooltip } from "./tooltip-holder";

type RenderReason = "update" | "resize" | "layout";

export type ChartController = {
  update: (options: ChartOptions) => void;
  destroy: () => void;
  getScene: () => ChartScene | undefined;
  interaction: ChartInteraction;
};

/** Keeps one chart drawn in its container: at its size, with its data, with what is focused. */
export function createChartController(container: HTMLElement, initial: ChartOptions): ChartController {
  checkTooltip(initial);
  const window = container.ownerDocument.defaultView;
  const measurer = createTextMeasurer(container);
  let options = initial;
  let measured = { width: container.clientWidth, height: container.clientHeight };
  let scene: ChartScene | undefined;
  let surface: ChartSurface | undefined;
  let hasRendered = false;
  let destroyed = false;
  let frame = 0;

  // The tooltip is placed within the container.
  const ownPosition = container.style.position;
  // Only a static container is changed; any other position can already hold the tooltip.
  const isStatic = window?.getComputedStyle(container).position === "static";
  if (isStatic) container.style.position = "relative";

  const drawn = () => (scene && surface ? { scene, surface } : undefined);
  const focus = createChartFocus(container, () => options, drawn);
  const interaction: ChartInteraction = {
    setControlledFocus: (target, settings) => {
      if (!destroyed) focus.setControlledFocus(target, settings);
    },
  };
  const controls = createHostControls(container, (next) => {
    if (!destroyed) focus.setStateFocus(next);
  });

  // The surface is kept as long as the renderer is the same object. Otherwise controls and tooltip
  // go before the surface they belong to, and the cleared hasRendered makes the first drawing on
  // the new surface come without animation.
  const mountSurface = () => {
    const { renderer } = options;
    if (surface?.renderer === renderer) return surface;
    if (surface) {
      controls.destroy();
      focus.tooltip.destroy();
      surface.destroy();
      container.replaceChildren();
    }
    hasRendered = false;
    surface = renderer.mount(container);
    return surface;
  };

  const render = (reason: RenderReason) => {
    const { definition, ariaLabel, ariaDescription, className, idPrefix, measureText } = options;
    // Layout comes before the surface is touched, so if it throws, the last scene and drawing are
    // still in place.
    const next = layoutChart(definition, chartSize(options, measured), {
      measureText: measureText ?? measurer.measureText,
      typography: measurer.typography(),
    });
    const current = mountSurface();
    scene = next;
    current.render(next, {
      ariaLabel,
      ariaDescription,
      className,
      tabIndex: chartTabIndex(options),
      idPrefix,
      ...(hasRendered && { animation: renderAnimation(options, reason, container) }),
    });
    // The callback comes last, so it meets a chart whose controls and focus already match the new
    // scene.
    controls.sync(next, current);
    hasRendered = true;
    focus.restore({ scene: next, surface: current });
    options.onRender?.({ container, scene: next, surface: current, interaction });
  };

  const renderSoon = () => {
    // A frame that is already waiting serves all further size changes until it runs.
    if (frame || !window) return;
    frame = window.requestAnimationFrame(() => {
      frame = 0;
      if (!destroyed) render("resize");
    });
  };

  const observer =
    typeof ResizeObserver === "function"
      ? new ResizeObserver((entries) => {
          const entry = entries.find(({ target }) => target === container) ?? entries[0];
          if (!entry) return;
          measured = { width: entry.contentRect.width, height: entry.contentRect.height };
          const { width, height } = chartSize(options, measured);
          // The first report after observing usually matches the scene just drawn, and then
          // nothing is drawn again.
          if (width !== scene?.width || height !== scene.height) renderSoon();
        })
      : undefined;
  const observe = () => {
    observer?.disconnect();
    const { width, height, aspectRatio } = options;
    // A width of 400 with a ratio needs no watching, but a width of 400 alone still does, since
    // the height is open.
    const followsContainer = width === undefined || (height === undefined && aspectRatio === undefined);
    if (followsContainer) observer?.observe(container);
  };

  const rereadFonts = () => {
    measurer.refresh();
    measurer.invalidate();
    // With a measurer from the options, the loaded fonts do not change the layout here, so only
    // the own measurer is reset.
    if (!options.measureText) render("layout");
  };

  // The first drawing comes before observing and listening, so both start with a scene in place.
  render("layout");
  observe();
  const stopInput = listenToInput({
    container,
    options: () => options,
    focus,
    toScene: ({ clientX, clientY }) => (scene && surface?.clientToScene(scene, clientX, clientY)) ?? null,
    isControl: controls.contains,
  });
  const { fonts } = container.ownerDocument;
  fonts?.addEventListener("loadingdone", rereadFonts);

  return {
    interaction,
    getScene: () => scene,
    update(next) {
      if (destroyed) return;
      checkTooltip(next);
      // Held before options is replaced, since differs compares the two.
      const last = options;
      const differs = (...names: (keyof ChartOptions)[]) => names.some((name) => last[name] !== next[name]);
      const newFonts = !next.measureText && measurer.refresh();
      options = next;

      // Focus set by other means, such as the keyboard, outlasts the pointer being switched off.
      if (next.definition.pointer === false && last.definition.pointer !== false && focus.isDrivenBy("pointer")) {
        focus.dismiss();
      }
      // At most one drawing per update, with the strongest reason first. A new definition together
      // with a new height counts as a resize and so is not animated; if nothing listed differs,
      // only the focus is refreshed.
      const layoutChanged = newFonts || differs("idPrefix", "renderer", "measureText");
      const sizeChanged = differs("height", "aspectRatio", "width", "initialWidth");
      if (layoutChanged) render("layout");
      else if (sizeChanged) render("resize");
      else if (differs("definition", "ariaLabel", "ariaDescription", "className", "tabIndex")) render("update");
      else focus.refresh();
      if (differs("width", "height", "aspectRatio")) observe();
    },
    destroy() {
      if (destroyed) return;
      // Set first, so that callbacks arriving during or after the teardown do nothing.
      destroyed = true;
      observer?.disconnect();
      fonts?.removeEventListener("loadingdone", rereadFonts);
      if (frame) window?.cancelAnimationFrame(frame);
      stopInput();
      focus.destroy();
      controls.destroy();
      surface?.destroy();
      container.replaceChildren();
      // The old position returns only if the value set here is still in place, so a later change
      // by others is kept.
      if (isStatic && container.style.position === "relative") container.style.position = ownPosition;
    },
  };
}

/** New data move to their place; a new size is taken at once, as the page around it does. */
function renderAnimation(options: ChartOptions, reason: RenderReason, container: HTMLElement): Transition | undefined {
  const animation = options.definition.svgAnimation;
  return animation && reason === "update" && !prefersStillness(container) ? animation : undefined;
}
