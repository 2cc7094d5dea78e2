/*
 * Checks how the difference between two routes is rounded, worded and marked as saving or costing.
 */
import { expect, it } from "vitest";
import { compareRouteCost } from "./route-cost";

const baseline = { durationSeconds: 6_000, distanceMeters: 50_000 };

// Halves round towards the larger number: 90 seconds saved are 2 minutes, 90 lost are 1; likewise
// 2350 metres give 2.4 or 2.3 km. A part that rounds to zero is left out.
it.each([
  { saved: [90, 40], expected: { time: { value: "2 min", saves: true } } },
  {
    saved: [-1_800, -2_350],
    expected: { time: { value: "30 min", saves: false }, distance: { value: "2.3 km", saves: false } },
  },
  {
    saved: [-90, 2_350],
    expected: { time: { value: "1 min", saves: false }, distance: { value: "2.4 km", saves: true } },
  },
  { saved: [3_900, 0], expected: { time: { value: "1 hr 5 min", saves: true } } },
  { saved: [20, -20], expected: null },
])("tells what $saved seconds and metres mean", ({ saved: [seconds = 0, meters = 0], expected }) => {
  const cost = {
    durationSeconds: baseline.durationSeconds - seconds,
    distanceMeters: baseline.distanceMeters - meters,
  };
  expect(compareRouteCost(cost, baseline, "en")).toEqual(expected);
});
