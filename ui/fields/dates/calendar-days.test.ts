/*
 * Pins down the rules for days and times as text: which problem a date has, how typed times are
 * completed, where a calendar opens and which times are listed.
 */
import { expect, it } from "vitest";
import { dateProblem, dayText, firstShownMonth, parseDay } from "./calendar-days";
import { completedTime, timeOptions } from "./time-options";

const march = { min: "2026-03-01", max: "2026-03-31" };

// Both limits are allowed days, so March 31 passes. The unreadable "soon" still sorts after digits
// and puts the day outside, but only max can be named. February 30 has the right shape yet is no
// day, which is a problem even in an optional field.
it.each([
  { value: "2026-03-31", limits: march, problem: undefined },
  { value: "2026-04-02", limits: march, problem: "between" },
  { value: "2026-02-28", limits: { min: march.min }, problem: "notBefore" },
  { value: "2026-04-01", limits: { min: "soon", max: march.max }, problem: "notAfter" },
  { value: "", limits: march, problem: undefined },
  { value: "", limits: { ...march, required: true }, problem: "required" },
  { value: "2026-02-30", limits: {}, problem: "required" },
])("finds $problem in $value", ({ value, limits, problem }) => {
  expect(dateProblem(value, { required: false, ...limits })?.key).toBe(problem);
});

it.each([
  ["8", "08:00"],
  ["8:30", "08:30"],
  ["15", "15:00"],
  ["1530", "15:30"],
  ["830", "08:30"],
  ["07:05", "07:05"],
  ["25", undefined],
  ["8:6", undefined],
  ["", undefined],
])("reads %j as the time %s", (typed, time) => {
  expect(completedTime(typed)).toBe(time);
});

// A chosen day wins even outside the limits; a suggestion, or today in its place, is moved to the
// nearer limit.
it.each([
  { value: "2026-04-02", defaultMonth: undefined, first: "2026-04-02" },
  { value: "", defaultMonth: "2020-06-15", first: "2026-03-01" },
  { value: "", defaultMonth: "unreadable", first: "2026-03-31" },
])("opens a calendar for $value and $defaultMonth on $first", ({ value, defaultMonth, first }) => {
  const today = parseDay("2026-12-24") as Date;
  expect(dayText(firstShownMonth({ value, defaultMonth, ...march }, today))).toBe(first);
});

it("lists the times of a day at a step, with an odd one at its place", () => {
  expect(timeOptions(60, "")).toHaveLength(24);
  // At 30 minutes, index 15 is 07:30, so 08:10 lands at index 17.
  expect(timeOptions(30, "08:10").slice(15, 19)).toEqual(["07:30", "08:00", "08:10", "08:30"]);
  expect(timeOptions(30, "8:1")).toHaveLength(48);
});
