/*
 * Creates the tooltip at the first paint that has both a config and a focus, and keeps it until
 * the config names another extension. When either is lacking, the instance is only hidden and can
 * serve the next focus. Each paint hands it the config first and then what to show.
 */
import type { ChartFocus, ChartScene, ScenePointer } from "../scene/scene";
import type { Transition } from "../scene/states";
import type { ChartSurface } from "../svg/surface";
import type { TooltipExtension, TooltipInstance, TooltipMotion } from "../tooltip/tooltip-types";
import type { ChartOptions } from "./chart-options";

const MOTION_PROTOCOL = 1;

/** Keeps the tooltip that the definition names. */
export function createTooltipHolder(container: HTMLElement, dismiss: () => void, options: () => ChartOptions) {
  let live: { extension: TooltipExtension; instance: TooltipInstance } | undefined;
  const destroy = () => {
    live?.instance.destroy();
    live = undefined;
  };
  const transition = () => options().definition.svgAnimation || undefined;
  return {
    paint(
      focus: ChartFocus | null,
      { scene, surface }: { scene: ChartScene; surface: ChartSurface },
      pointer: ScenePointer | null,
    ) {
      const config = options().definition.tooltip;
      if (!config || !focus) return live?.instance.hide();
      // Extensions are compared by identity, so one that is built anew with each definition costs
      // the tooltip its instance.
      if (live?.extension !== config.use) {
        destroy();
        const instance = config.use.create({
          container,
          motion: tooltipMotion(surface, container, transition),
          dismiss,
          // A function instead of the callback itself: the instance outlives the option records
          // and has to ask for the present one.
          bodyChange: () => options().onTooltipBodyChange,
        });
        live = { extension: config.use, instance };
      }
      live.instance.update(config);
      const { primary: point, group: points, pinned } = focus;
      live.instance.paint({ point, points, scene, surface, pointer, focus, pinned });
    },
    contains: (node: Node) => live?.instance.contains(node) ?? false,
    destroy,
  };
}

function tooltipMotion(
  { renderer }: ChartSurface,
  container: HTMLElement,
  transition: () => Transition | undefined,
): TooltipMotion | undefined {
  // A renderer without this capability, or with another protocol number, gives `undefined`, and
  // the tooltip is created without motion.
  const capability = renderer.capabilities?.tooltipMotion;
  return capability?.protocol === MOTION_PROTOCOL ? capability.createController(container, transition) : undefined;
}

/** Refuses a tooltip that nothing can draw. */
export function checkTooltip({ definition }: ChartOptions): void {
  const { tooltip } = definition;
  if (tooltip && typeof tooltip.use?.create !== "function") {
    throw new TypeError("A chart tooltip must name its extension under `use`");
  }
}
