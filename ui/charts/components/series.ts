import { seriesColor } from "../scene/palette";

export type ChartPoint = { label: string; value: number };

/** Labelled values that belong together. The name is also the text of the legend. */
export type ChartSeries = { name: string; color?: string; points: readonly ChartPoint[] };

/** One value of one series, as the marks read it. */
export type ChartRow = { key: string; label: string; value: number; series: string; color: string };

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
