import { ChartEmpty } from "./chart-empty";
import { ChartLegend } from "./chart-legend";
import type { GroupedBarChartProps } from "./chart-props";
import { PlainBars } from "./plain-bars";

/** Bars for one or several series, side by side or stacked. */
export function GroupedBarChart({
  series,
  ariaLabel,
  className,
  emptyMessage,
  height = 300,
  showLegend = series.length > 1,
}: GroupedBarChartProps) {
  if (series.every(({ points }) => points.length === 0)) {
    return <ChartEmpty ariaLabel={ariaLabel} className={className} height={height} message={emptyMessage} />;
  }
  return (
    <div className={className}>
      <PlainBars series={series} ariaLabel={ariaLabel} height={height} />
      {showLegend && <ChartLegend series={series} />}
    </div>
  );
}
