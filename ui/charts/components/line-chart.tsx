import { ChartEmpty } from "./chart-empty";
import { ChartLegend } from "./chart-legend";
import type { LineChartProps } from "./chart-props";
import { PlainBars } from "./plain-bars";

/** How values go up and down along labels, a line for each series. */
export function LineChart({
  series,
  ariaLabel,
  className,
  emptyMessage,
  height = 280,
  showLegend = series.length > 1,
}: LineChartProps) {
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
