import type { FocusPoint } from "../scene/scene";
import { ChartTooltip } from "../tooltip/chart-tooltip";
import type { ChartTooltipConfig } from "../tooltip/tooltip-types";
import type { ValueFormatter } from "./chart-props";
import type { ChartRow } from "./series";

/** The tooltip of all charts. The extension itself gives it its padding. */
export const chartTooltip = {
  use: ChartTooltip,
  className:
    "z-50 max-w-[min(22rem,calc(100vw-2rem))] rounded-[0.625rem] border border-trovela-creme bg-white font-sans text-trovela-navy text-xs leading-[1.45] shadow-[0_10px_25px_rgb(25_35_56/0.14)]",
} satisfies ChartTooltipConfig;

/** Tells the label, and below it each series with its value. */
export function seriesTooltip(valueFormatter: ValueFormatter): ChartTooltipConfig {
  const line = (point: FocusPoint) => {
    const { series, value } = point.datum as ChartRow;
    return `${series}: ${valueFormatter(value)}`;
  };
  const label = (point: FocusPoint | undefined) => (point?.datum as ChartRow | undefined)?.label ?? "";
  return {
    ...chartTooltip,
    format: (point) => `${label(point)}\n${line(point)}`,
    formatGroup: (points) => [label(points[0]), ...points.map(line)].join("\n"),
  };
}
