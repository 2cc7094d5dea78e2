/*
 * Draws bars directly as SVG, without scales or a controller, in a box one unit wide per row that
 * stretches to its place.
 */
import { type ChartSeries, chartRows } from "./series";

/** The values as plain bars. */
export function PlainBars({
  series,
  ariaLabel,
  height,
}: {
  series: readonly ChartSeries[];
  ariaLabel: string;
  height: number;
}) {
  const rows = chartRows(series);
  // At least 1, so zeros or no rows never divide by zero. Values 2 and 4 give heights 50 and 100;
  // negatives give 0.
  const highest = Math.max(1, ...rows.map(({ value }) => value));
  return (
    <svg
      role="img"
      aria-label={ariaLabel}
      viewBox={`0 0 ${rows.length} 100`}
      preserveAspectRatio="none"
      width="100%"
      height={height}
    >
      {rows.map(({ key, value, color }, index) => {
        const size = (Math.max(0, value) / highest) * 100;
        return <rect key={key} x={index + 0.1} width={0.8} y={100 - size} height={size} fill={color} />;
      })}
    </svg>
  );
}
