/*
 * Draws a punctuality series as stacked bars. The data comes by date, with the counts of the
 * outcomes side by side, while the chart wants one series for each outcome, so the component turns
 * the table around and labels the dates in the user's language.
 */
import { useMemo } from "react";
import { type ChartSeries, GroupedBarChart } from "#ui/charts";
import { useLocale } from "#ui/environment";
import { formatAnalyticsDayLabel } from "../rules/analytics-range";
import type { PunctualitySeries } from "../rules/punctuality-series";
import { ReportPanel } from "./report-panel";

const CHART_HEIGHT = 240;

type OutcomeChartProps<Outcome extends string> = {
  title: string;
  series: PunctualitySeries<Outcome>;
  outcomes: readonly { key: Outcome; name: string; color: string }[];
};

/** What became of the visits of each day or week. */
export function OutcomeChart<Outcome extends string>({ title, series, outcomes }: OutcomeChartProps<Outcome>) {
  const locale = useLocale();
  // The memo holds only while `series` and `outcomes` stay the same objects; a caller that builds
  // `outcomes` anew on each render has the chart computed again.
  const chart = useMemo(
    () =>
      outcomes.map(
        ({ key, name, color }): ChartSeries => ({
          name,
          color,
          points: series.points.map(({ date, counts }) => ({
            label: formatAnalyticsDayLabel(date, locale),
            value: Number(counts[key]),
          })),
        }),
      ),
    [series, outcomes, locale],
  );
  return (
    <ReportPanel title={title}>
      <GroupedBarChart series={chart} ariaLabel={title} height={CHART_HEIGHT} layout="stacked" />
    </ReportPanel>
  );
}
