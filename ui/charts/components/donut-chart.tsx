/*
 * Reduces the data to slices that can be drawn, lays them out as a ring and puts optional text in
 * its middle. The same slices feed the arcs and the legend, so their colors agree. Labels serve as
 * keys in both places and therefore have to be unique.
 */
import { useMemo } from "react";
import { arcMark } from "../polar/arc-mark";
import { type PieSlice, pieLayout } from "../polar/pie-layout";
import { polarMark } from "../polar/polar-mark";
import type { ChartDefinition } from "../scene/definition";
import { seriesColor } from "../scene/palette";
import { ChartEmpty } from "./chart-empty";
import { ChartFrame } from "./chart-frame";
import { LegendList } from "./chart-legend";
import type { DonutChartProps, DonutDatum } from "./chart-props";
import { chartTooltip } from "./series-tooltip";
import { SvgChart } from "./svg-chart";
import { useNumberText } from "./use-number-text";

/** What a whole is made of. For reports. @public */
export function DonutChart<Datum extends DonutDatum>({
  data,
  ariaLabel,
  centerLabel,
  centerValue,
  className,
  emptyMessage,
  height = 280,
  initialWidth = 360,
  innerRadiusRatio = 0.62,
  showLegend = true,
  valueFormatter: ownValueFormatter,
}: DonutChartProps<Datum>) {
  const numberText = useNumberText();
  const valueFormatter: (value: number, datum: Datum) => string = ownValueFormatter ?? numberText;
  // Filtering comes before coloring, so dropped values use up no palette color: of the values 5, 0
  // and 3, the last gets seriesColor(1). Zero, negative and non-finite values are left out.
  const slices = useMemo(
    () =>
      data
        .filter(({ value }) => Number.isFinite(value) && value > 0)
        .map((datum, index) => ({ ...datum, color: datum.color ?? seriesColor(index) })),
    [data],
  );

  // Hooks have to run on every render, so this stands before the check for emptiness and also lays
  // out an empty list.
  const definition = useMemo((): ChartDefinition => {
    const arcs = arcMark(pieLayout(slices, { value: "value", gapAngle: 0.025 }), {
      // The hole grows with the ring: at a radius of 100 the default ratio of 0.62 leaves an inner
      // radius of 62.
      innerRadius: ({ radius }) => radius * innerRadiusRatio,
      cornerRadius: 3,
      fill: ({ color }) => color,
      key: ({ label }) => label,
    });
    return {
      marks: [polarMark({ marks: [arcs], inset: 8, radiusRatio: 0.88 })],
      scales: { x: null, y: null },
      guides: false,
      margin: { top: 0, right: 0, bottom: 0, left: 0 },
      tooltip: {
        ...chartTooltip,
        // The formatter also receives the first source entry of the slice, so a caller can write
        // more than the bare number.
        format({ datum }) {
          const { label, value, source } = datum as PieSlice<Datum>;
          return `${label}: ${valueFormatter(value, source[0])}`;
        },
      },
    };
  }, [innerRadiusRatio, slices, valueFormatter]);

  if (slices.length === 0) {
    return <ChartEmpty ariaLabel={ariaLabel} className={className} height={height} message={emptyMessage} />;
  }
  return (
    <ChartFrame className={className}>
      <div className="relative">
        <SvgChart ariaLabel={ariaLabel} definition={definition} height={height} initialWidth={initialWidth} />
        {(centerValue || centerLabel) && (
          <div
            aria-hidden="true"
            className="pointer-events-none absolute inset-0 m-auto flex size-fit max-w-[42%] flex-col items-center text-center"
          >
            {centerValue && <span className="font-semibold text-xl leading-[1.1]">{centerValue}</span>}
            {centerLabel && <span className="mt-[0.2rem] text-[0.7rem] text-muted-foreground">{centerLabel}</span>}
          </div>
        )}
      </div>
      {showLegend && <LegendList items={slices.map(({ label, color }) => ({ name: label, color }))} />}
    </ChartFrame>
  );
}
