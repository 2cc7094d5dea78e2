/** For reports that set the legend apart. @public */
export { ChartLegend } from "./components/chart-legend";
export type {
  DonutChartProps,
  DonutDatum,
  GroupedBarChartProps,
  LineChartProps,
  ValueFormatter,
} from "./components/chart-props";
export * from "./components/donut-chart";
export { GroupedBarChart } from "./components/grouped-bar-chart";
export { LineChart } from "./components/line-chart";
export type { ChartPoint, ChartSeries } from "./components/series";
export * from "./scene/palette";
