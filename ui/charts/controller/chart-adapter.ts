/*
 * Stands between a component and the controller, which exists only from mount to destroy. The
 * latest options are kept here, so updates before mounting are not lost and prerendering works
 * without an element.
 */
import { layoutChart } from "../layout/layout-chart";
import type { ChartScene } from "../scene/scene";
import { estimateTextBox } from "../text/text-box";
import { type ChartController, createChartController } from "./chart-controller";
import { type ChartOptions, chartSize, chartTabIndex } from "./chart-options";

export type ChartAdapter = {
  /** The chart as markup, where there is no page to draw it in. */
  prerender: () => string;
  mount: (element: HTMLElement) => void;
  update: (options: ChartOptions) => void;
  getScene: () => ChartScene | undefined;
  destroy: () => void;
};

/** Holds a chart for a component: made once, mounted when its element is there. */
export function createChartAdapter(initial: ChartOptions): ChartAdapter {
  let options = initial;
  let controller: ChartController | undefined;
  return {
    prerender() {
      // There is no element to measure text in, so sizes are estimated unless the options bring a
      // measurer of their own.
      const { definition, renderer, measureText = estimateTextBox } = options;
      const { ariaLabel, ariaDescription, className, idPrefix } = options;
      const scene = layoutChart(definition, chartSize(options), { measureText });
      const tabIndex = chartTabIndex(options);
      return renderer.prerender(scene, { ariaLabel, ariaDescription, className, tabIndex, idPrefix });
    },
    mount(element) {
      // A second controller would write into the same element. After destroy the slot is free, and
      // mounting is allowed again.
      if (controller) throw new Error("This chart adapter is already mounted.");
      controller = createChartController(element, options);
    },
    update(next) {
      options = next;
      controller?.update(next);
    },
    getScene: () => controller?.getScene(),
    destroy() {
      controller?.destroy();
      controller = undefined;
    },
  };
}
