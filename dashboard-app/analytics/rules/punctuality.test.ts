/*
 * Pins down the punctuality rules with small literal inputs: rates and their formatting, the
 * switch from daily to weekly points, and the minutes that a delay bucket names.
 */
import { expect, it } from "vitest";
import {
  arrivalOnTimeRate,
  arrivalRateChange,
  facilityOnTimeRate,
  formatRate,
  formatRateChangePoints,
} from "./punctuality-rates";
import { arrivalPunctualitySeries, latenessBucketRange } from "./punctuality-series";

it("rates only what was evaluated", () => {
  expect([arrivalOnTimeRate({ onTime: 3n, early: 1n }), facilityOnTimeRate({ onTime: 1n, noShow: 1n })]).toEqual([
    0.75, 0.5,
  ]);
  // With nothing evaluated the rate is null, not 0, and a change against such a period is null
  // too.
  expect([arrivalOnTimeRate({}), arrivalRateChange({ onTime: 1n }, {})]).toEqual([null, null]);
  expect([0.9123, null].map((rate) => formatRate(rate, "en"))).toEqual(["91.2%", "—"]);
  expect([0.034, -0.01].map((change) => formatRateChangePoints(change, "en"))).toEqual(["+3.4", "-1"]);
});

// The lengths sit around the limit of 62 days. 63 days make nine full weeks; 64 leave a tenth
// point that holds a single day, so its count is 1.
it.each([
  [62, "day", 62, 1n],
  [63, "week", 9, 7n],
  [64, "week", 10, 1n],
])("draws %s days by the %s", (length, granularity, points, last) => {
  const days = Array.from({ length }, (_, index) => ({ date: `day ${index}`, counts: { late: 1n } }));
  const series = arrivalPunctualitySeries(days);
  expect([series.granularity, series.points.length, series.points.at(-1)?.counts]).toEqual([
    granularity,
    points,
    { onTime: 0n, early: 0n, late: last },
  ]);
  // A point carries the date of its first day: for 63 days the last week starts at day 56, for 64
  // at day 63.
  expect(series.points.at(-1)?.date).toBe(`day ${length - Number(last)}`);
});

it("names ranges of delay", () => {
  expect([latenessBucketRange({ minMinutes: 1, maxMinutes: 15 }), latenessBucketRange({ minMinutes: 61 })]).toEqual([
    { from: 1, to: 15 },
    { from: 60 },
  ]);
});
