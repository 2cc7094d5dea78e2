/*
 * Shows the ready-made chart components with fixed data: bars side by side, stacked and lying,
 * lines with and without axes, a donut, and a chart without series. The same arrivals feed three
 * of the charts and the same extras two, so a changed number shows in each of them.
 */
import { CHART_PALETTE, type ChartSeries, DonutChart, GroupedBarChart, LineChart } from "#ui/charts";
import { BenchCase, BenchSection } from "./bench-section";

const months = ["Jan", "Feb", "Mar", "Apr", "May", "Jun"];
/**
 * Labels go by position, so six values fit and a seventh would get an empty label. points(1240,
 * 1810) gives Jan 1240 and Feb 1810.
 */
const points = (...values: number[]) => values.map((value, index) => ({ label: months[index] ?? "", value }));

/**
 * Shares in percent: the three values of a month add up to 100, as 62, 21 and 17 do for January.
 * The stacked chart relies on it, since its axis ends at 100.
 */
const arrivals: ChartSeries[] = [
  { name: "On time", color: CHART_PALETTE.success, points: points(62, 71, 68, 74, 80, 77) },
  { name: "Early", color: CHART_PALETTE.warning, points: points(21, 14, 19, 16, 11, 12) },
  { name: "Late", color: CHART_PALETTE.danger, points: points(17, 15, 13, 10, 9, 11) },
];
const orders: ChartSeries[] = [{ name: "Orders", points: points(1240, 1810, 1530, 2260, 2410, 1980) }];
/**
 * The donut's center shows 91, written by hand as the sum of 48, 27 and 16, so it has to change
 * along with these. The last entry covers a value of zero.
 */
const extras = [
  { label: "Tail lift", value: 48 },
  { label: "Second driver", value: 27 },
  { label: "Temperature control", value: 16 },
  { label: "Never booked", value: 0 },
];
const percent = (value: number) => `${value} %`;

export function ChartsBench() {
  return (
    <BenchSection title="Charts">
      <div className="grid gap-6 lg:grid-cols-2">
        <BenchCase name="One series">
          <GroupedBarChart ariaLabel="Orders by month" series={orders} maxThickness={56} height={180} />
        </BenchCase>
        <BenchCase name="Side by side">
          <GroupedBarChart ariaLabel="Arrivals by month" series={arrivals} valueFormatter={percent} />
        </BenchCase>
        <BenchCase name="Stacked up to an end">
          <GroupedBarChart
            ariaLabel="Shares of arrivals"
            series={arrivals}
            layout="stacked"
            axisMax={100}
            axisFormatter={percent}
            valueFormatter={percent}
          />
        </BenchCase>
        <BenchCase name="Lying">
          <GroupedBarChart
            ariaLabel="Extras"
            orientation="horizontal"
            series={[{ name: "Extras", color: CHART_PALETTE.info, points: extras }]}
          />
        </BenchCase>
        <BenchCase name="Lines">
          <LineChart ariaLabel="Arrivals over time" series={arrivals} showPoints />
        </BenchCase>
        <BenchCase name="Filled, without axes">
          <LineChart ariaLabel="Orders over time" series={orders} area hideAxes height={120} />
        </BenchCase>
        <BenchCase name="Donut">
          <DonutChart ariaLabel="Booked extras" data={extras} centerValue="91" centerLabel="extras" />
        </BenchCase>
        <BenchCase name="Empty">
          <GroupedBarChart ariaLabel="No orders" series={[]} emptyMessage="No orders in this time" />
        </BenchCase>
      </div>
    </BenchSection>
  );
}
