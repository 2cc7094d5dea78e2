/*
 * Flattens the series into rows once and passes them to standing or lying bars, filling in
 * formatters and the legend choice. Without rows the empty box takes their place.
 */
import { useMemo } from "react";
import { BarChart, HorizontalBarChart } from "./bar-chart";
import { ChartEmpty } from "./chart-empty";
import type { GroupedBarChartProps } from "./chart-props";
import { chartRows } from "./series";
import { useNumberText } from "./use-number-text";

/** Bars for one or several series. */
export function GroupedBarChart({
  emptyMessage,
  orientation = "vertical",
  height = 300,
  showLegend,
  axisFormatter,
  valueFormatter,
  ...props
}: GroupedBarChartProps) {
  const { series, ariaLabel, className } = props;
  const numberText = useNumberText();
  // The memo keeps the rows stable for the definition memo further down, provided the caller keeps
  // its series array stable.
  const rows = useMemo(() => chartRows(series), [series]);
  if (rows.length === 0) {
    return <ChartEmpty ariaLabel={ariaLabel} className={className} height={height} message={emptyMessage} />;
  }
  const Bars = orientation === "horizontal" ? HorizontalBarChart : BarChart;
  return (
    <Bars
      {...props}
      rows={rows}
      height={height}
      showLegend={showLegend ?? series.length > 1}
      axisFormatter={axisFormatter ?? numberText}
      valueFormatter={valueFormatter ?? numberText}
    />
  );
}
