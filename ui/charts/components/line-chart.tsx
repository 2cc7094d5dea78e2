/*
 * Flattens the series into rows and describes them as lines or filled areas over evenly placed
 * labels. Rows and definition are memoized one after the other, so a new series array renews both,
 * while a new height or class name renews neither. The empty box is chosen only after all hooks
 * have run.
 */
import { useMemo } from "react";
import { areaY } from "../marks/area";
import { lineY } from "../marks/line";
import { pointScale } from "../scales/band-scale";
import { linearScale } from "../scales/linear-scale";
import type { ChartDefinition } from "../scene/definition";
import { ChartEmpty } from "./chart-empty";
import { ChartFrame } from "./chart-frame";
import { ChartLegend } from "./chart-legend";
import type { LineChartProps } from "./chart-props";
import { type ChartRow, chartRows, valueTickCount } from "./series";
import { seriesTooltip } from "./series-tooltip";
import { SvgChart } from "./svg-chart";
import { useNumberText } from "./use-number-text";

/** How values go up and down along labels, a line for each series. */
export function LineChart({
  series,
  ariaLabel,
  area = false,
  axisFormatter: ownAxisFormatter,
  className,
  emptyMessage,
  height = 280,
  hideAxes = false,
  initialWidth,
  showGrid = true,
  showLegend = series.length > 1,
  showPoints = false,
  valueFormatter: ownValueFormatter,
}: LineChartProps) {
  const numberText = useNumberText();
  const axisFormatter = ownAxisFormatter ?? numberText;
  const valueFormatter = ownValueFormatter ?? numberText;
  const rows = useMemo(() => chartRows(series), [series]);
  // Taken out as a number so that the memo compares a plain value.
  const seriesCount = series.length;

  const definition = useMemo((): ChartDefinition => {
    const common = { x: "label", z: "series", key: "key" } as const;
    const color = (row: ChartRow) => row.color;
    // Only the line mark takes showPoints; with area on, the setting has no effect. The area is
    // filled from zero, not from the lowest value.
    const mark = area
      ? areaY(rows, { ...common, y: "value", y1: 0, fill: color, stroke: color, fillOpacity: 0.16, strokeWidth: 2 })
      : lineY(rows, { ...common, y: "value", stroke: color, strokeWidth: 2.25, points: showPoints });
    // Whole values up to 3 ask for 3 ticks, while a single 0.5 among them brings the count back to
    // VALUE_TICKS.
    const count = valueTickCount(rows);
    // Hiding the axes also drops the grid and the guides, even when showGrid is on.
    const axis = { ticks: { count, format: axisFormatter } };
    return {
      marks: [mark],
      scales: {
        x: { scale: () => pointScale().padding(0.2), axis: hideAxes ? false : {} },
        y: { scale: linearScale, nice: count, axis: hideAxes ? false : axis, grid: showGrid && !hideAxes },
      },
      guides: !hideAxes,
      focus: seriesCount > 1 ? "group-x" : "nearest-x",
      tooltip: seriesTooltip(valueFormatter),
    };
  }, [area, axisFormatter, hideAxes, rows, seriesCount, showGrid, showPoints, valueFormatter]);

  if (rows.length === 0) {
    return <ChartEmpty ariaLabel={ariaLabel} className={className} height={height} message={emptyMessage} />;
  }
  return (
    <ChartFrame className={className}>
      <SvgChart ariaLabel={ariaLabel} definition={definition} height={height} initialWidth={initialWidth} />
      {showLegend && <ChartLegend series={series} />}
    </ChartFrame>
  );
}
