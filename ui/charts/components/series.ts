import { seriesColor } from "../scene/palette";

export const VALUE_TICKS = 5;

export type ChartPoint = { label: string; value: number };

/** Labelled values that belong together. The name is also the text of the legend. */
export type ChartSeries = { name: string; color?: string; points: readonly ChartPoint[] };

/** One value of one series, as the marks read it. */
export type ChartRow = { key: string; label: string; value: number; series: string; color: string };

/** How many ticks suit the value axis. Between two whole ones there is nothing to count: small counts get fewer. */
export function valueTickCount(rows: readonly ChartRow[], isStacked = false): number {
  if (!rows.every(({ value }) => Number.isInteger(value))) return VALUE_TICKS;
  const ends = new Map<string, number>();
  for (const { key, label, value } of rows) {
    const bar = isStacked ? label : key;
    ends.set(bar, (ends.get(bar) ?? 0) + value);
  }
  return Math.min(VALUE_TICKS, Math.max(1, ...ends.values()));
}

/** The rows of all series, series after series. */
export function chartRows(series: readonly ChartSeries[]): ChartRow[] {
  return series.flatMap(({ name, color, points }, index) =>
    points.map(({ label, value }) => ({
      key: `${label}:${name}`,
      label,
      value,
      series: name,
      color: color ?? seriesColor(index),
    })),
  );
}
