/*
 * Pins down the texts, the verdict and the placing of breaks for driver hours. The verdict cases
 * share one set of times and override only what matters to them, so each shows which finding takes
 * the headline and what moves to the details.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import {
  CheckDriverHoursResponseSchema,
  DriverHoursAssumption,
  DriverHoursRuleSet,
  DriverHoursViolation,
} from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  driverHoursVerdict,
  formatExcess,
  formatHoursLimit,
  formatHoursMinutes,
  interleaveStopsAndBreaks,
} from "./driver-hours";

it("writes hours on whole minutes", () => {
  // Seconds are rounded up to whole minutes: 59 s gives 0:01 h. Numbers and bigints are both
  // accepted.
  expect([formatHoursMinutes(59), formatHoursMinutes(3600n), formatHoursLimit(3600n)]).toEqual([
    "0:01 h",
    "1:00 h",
    "1 h",
  ]);
  expect([formatExcess(30 * 60, "en"), formatExcess(30 * 60, "de"), formatExcess(90 * 60, "en")]).toEqual([
    "30 min",
    "30 Min.",
    "1:30 h",
  ]);
});

/**
 * 7500 s are 125 minutes, hence "2:05 h" in the first case; 36,000 s are the "10 h" limit.
 */
const times = {
  workingSeconds: 7500n,
  workingLimitSeconds: 36_000n,
  drivingSeconds: 60n,
  drivingLimitSeconds: 32_400n,
};
/**
 * Two breaks share stop 3, so the headline counts 2 stops, not 3 breaks.
 */
const breaks = [3, 3, 5].map((afterStopNumber) => ({ afterStopNumber, durationSeconds: 2700n }));
const violations = [{ code: DriverHoursViolation.DAILY_REST, excessSeconds: 600n }];
const EU = DriverHoursRuleSet.EU_561_AND_ARBZG;

it.each([
  { result: {}, tone: "ok", headline: "fitsWorking", values: { used: "2:05 h", limit: "10 h" }, details: [] },
  { result: { ruleSet: EU }, tone: "ok", headline: "fitsDriving", details: ["usage.working"] },
  {
    result: { breaks },
    tone: "attention",
    headline: "breaks",
    values: { count: 2, stops: "3 and 5" },
    details: ["usage.working"],
  },
  {
    result: { breaks, violations, ruleSet: EU },
    tone: "attention",
    headline: "violations.dailyRest",
    details: ["usage.driving", "usage.working"],
  },
])("says $headline", ({ result, tone, headline, values, details }) => {
  // `UNSPECIFIED` has no text and must drop out of the verdict.
  const assumptions = [DriverHoursAssumption.UNSPECIFIED, DriverHoursAssumption.NO_VEHICLE];
  const verdict = driverHoursVerdict(
    create(CheckDriverHoursResponseSchema, { ...times, assumptions, ...result }),
    "en",
  );
  expect(verdict).toMatchObject({ tone, headline: { key: headline, ...(values && { values }) } });
  expect(verdict.details.map(({ key }) => key)).toEqual(details);
  expect(verdict.assumptions).toEqual(["assumptions.noVehicle"]);
});

it("puts a break behind the last stop of its number", () => {
  // Number 0 belongs before the first stop, 2 behind the second of the two stops numbered 2, and 7
  // matches no stop and gives no entry.
  const pauses = create(CheckDriverHoursResponseSchema, {
    breaks: [2, 0, 7].map((afterStopNumber) => ({ afterStopNumber })),
  });
  const list = interleaveStopsAndBreaks([{ number: 1 }, { number: 2 }, { number: 2 }, {}], pauses.breaks);
  expect(list.map((entry) => (entry.kind === "stop" ? entry.view.number : "break"))).toEqual([
    "break",
    1,
    2,
    2,
    "break",
    undefined,
  ]);
});
