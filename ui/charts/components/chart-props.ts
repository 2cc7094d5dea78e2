import type { ChartSeries } from "./series";

type CommonProps = {
  /** What the chart shows, for people who cannot see it. */
  ariaLabel: string;
  className?: string;
  /** Shown when there is nothing to draw. */
  emptyMessage?: string;
  height?: number;
  initialWidth?: number;
  showLegend?: boolean;
};

/** Formatters belong outside the component or into a memo: a new one lays the chart out again. */
export type ValueFormatter = (value: number) => string;

export type LineChartProps = CommonProps & {
  series: readonly ChartSeries[];
  /** Fills the room below each line. */
  area?: boolean;
  axisFormatter?: ValueFormatter;
  hideAxes?: boolean;
  showGrid?: boolean;
  showPoints?: boolean;
  valueFormatter?: ValueFormatter;
};

export type GroupedBarChartProps = CommonProps & {
  series: readonly ChartSeries[];
  axisFormatter?: ValueFormatter;
  /** The upper end of the value axis, for shares that end at 100. */
  axisMax?: number;
  layout?: "grouped" | "stacked";
  /** The widest a bar may grow, in pixels. */
  maxThickness?: number;
  /** Horizontal bars suit one series. */
  orientation?: "vertical" | "horizontal";
  valueFormatter?: ValueFormatter;
};

export type DonutDatum = { label: string; value: number; color?: string };

export type DonutChartProps<Datum extends DonutDatum = DonutDatum> = CommonProps & {
  data: readonly Datum[];
  centerLabel?: string;
  centerValue?: string;
  innerRadiusRatio?: number;
  valueFormatter?: (value: number, datum: Datum) => string;
};
