/*
 * Turns prepared rows into a chart definition and hands it to the SVG chart, in one component for
 * standing bars and one for lying bars. Each builds its definition in a memo, so the definition
 * stays the same object until something it reads changes; height, class name and legend bypass it.
 * Both take their value axis from the same helper, which keeps a given end or leaves the range to
 * the scale.
 */
import { useMemo } from "react";
import { barX, barY } from "../marks/bar";
import { bandScale } from "../scales/band-scale";
import { linearScale } from "../scales/linear-scale";
import type { ChartDefinition, ScaleEntryOptions } from "../scene/definition";
import { ChartFrame } from "./chart-frame";
import { ChartLegend } from "./chart-legend";
import type { GroupedBarChartProps, ValueFormatter } from "./chart-props";
import { type ChartRow, VALUE_TICKS, valueTickCount } from "./series";
import { chartTooltip, seriesTooltip } from "./series-tooltip";
import { SvgChart } from "./svg-chart";

type BarChartProps = Omit<GroupedBarChartProps, "emptyMessage" | "orientation"> & {
  rows: readonly ChartRow[];
  axisFormatter: ValueFormatter;
  valueFormatter: ValueFormatter;
};

/** The axis of the values. One that is told its end keeps it. */
function valueAxis(axisMax: number | undefined, count: number, format: ValueFormatter): ScaleEntryOptions {
  // An axisMax of 0 counts as given, since only undefined means absent. With 100 the domain is
  // exactly 0 to 100, nice is off so that the end is not rounded, and VALUE_TICKS replaces the
  // count taken from the rows.
  const fixed = axisMax !== undefined;
  return {
    scale: fixed ? linearScale([0, axisMax], [0, 1]) : linearScale,
    nice: !fixed,
    axis: { ticks: { count: fixed ? VALUE_TICKS : count, format } },
    grid: true,
  };
}

/** Bars that stand, side by side or stacked. */
export function BarChart({
  rows,
  series,
  ariaLabel,
  axisFormatter,
  axisMax,
  className,
  height,
  initialWidth,
  layout = "grouped",
  maxThickness,
  showLegend,
  valueFormatter,
}: BarChartProps) {
  // A new definition makes the controller draw again, so the dependencies are just the values read
  // inside. An unstable formatter, or unstable rows, would undo the memo on each render.
  const definition = useMemo(
    (): ChartDefinition => ({
      marks: [
        barY(rows, {
          x: "label",
          y: "value",
          z: "series",
          key: "key",
          fill: (row) => row.color,
          maxThickness,
          ...(layout === "grouped"
            ? { layout: { type: "group", padding: 0.14 }, radius: 4 }
            : { layout: { type: "stack" }, radius: 0 }),
        }),
      ],
      scales: {
        x: { scale: () => bandScale().padding(0.18), axis: {} },
        y: valueAxis(axisMax, valueTickCount(rows, layout === "stacked"), axisFormatter),
      },
      focus: "group-x",
      tooltip: seriesTooltip(valueFormatter),
    }),
    [axisFormatter, axisMax, layout, maxThickness, rows, valueFormatter],
  );
  return (
    <ChartFrame className={className}>
      <SvgChart ariaLabel={ariaLabel} definition={definition} height={height} initialWidth={initialWidth} />
      {showLegend && <ChartLegend series={series} />}
    </ChartFrame>
  );
}

/** Bars that lie, for one series with long labels. */
export function HorizontalBarChart({
  rows,
  series,
  ariaLabel,
  axisFormatter,
  axisMax,
  className,
  height,
  initialWidth,
  maxThickness,
  showLegend,
  valueFormatter,
}: BarChartProps) {
  // No z channel and no layout go to this mark, so bars are placed by label alone, which is why it
  // suits a single series.
  const definition = useMemo(
    (): ChartDefinition => ({
      marks: [
        barX(rows, {
          x1: 0,
          x2: "value",
          y: "label",
          key: "key",
          fill: (row) => row.color,
          maxThickness,
          radius: 4,
        }),
      ],
      scales: {
        x: valueAxis(axisMax, valueTickCount(rows), axisFormatter),
        y: { scale: () => bandScale().padding(0.24), axis: {} },
      },
      focus: "nearest-y",
      tooltip: {
        ...chartTooltip,
        // Unlike the standing bars, this tooltip leaves out the series name: label North with
        // value 12 gives North, and below it the formatted 12.
        format: ({ datum }) => {
          const { label, value } = datum as ChartRow;
          return `${label}\n${valueFormatter(value)}`;
        },
      },
    }),
    [axisFormatter, axisMax, maxThickness, rows, valueFormatter],
  );
  return (
    <ChartFrame className={className}>
      <SvgChart ariaLabel={ariaLabel} definition={definition} height={height} initialWidth={initialWidth} />
      {showLegend && <ChartLegend series={series} />}
    </ChartFrame>
  );
}
