import { ChartEmpty } from "./chart-empty";
import { LegendList } from "./chart-legend";
import type { DonutChartProps, DonutDatum } from "./chart-props";
import { PlainBars } from "./plain-bars";
import { seriesColor } from "./series";

/** What a whole is made of. */
export function DonutChart<Datum extends DonutDatum>({
  data,
  ariaLabel,
  className,
  emptyMessage,
  height = 280,
  showLegend = true,
}: DonutChartProps<Datum>) {
  const slices = data.filter(({ value }) => Number.isFinite(value) && value > 0);
  if (slices.length === 0)
    return <ChartEmpty ariaLabel={ariaLabel} className={className} height={height} message={emptyMessage} />;
  const series = slices.map(({ label, value, color }, index) => ({
    name: label,
    color: color ?? seriesColor(index),
    points: [{ label, value }],
  }));
  return (
    <div className={className}>
      <PlainBars series={series} ariaLabel={ariaLabel} height={height} />
      {showLegend && <LegendList items={series} />}
    </div>
  );
}
