/*
 * Checks the editing of time windows, the reading of typed dates and the choice of a pickup time.
 * Window sides are local date and time texts that mean something only together with their time
 * zone, which is Berlin here. Cases that depend on the present pass it in as an argument, so the
 * results do not hang on when the tests run.
 */
import { describe, expect, it } from "vitest";
import { TimeWindowType } from "#sdk/gen/orders/v1/order_pb";
import { SUPPORTED_LOCALES } from "#sdk/locale";
import { enteredPickup } from "./form-draft";
import {
  availablePickupSlots,
  defaultPickupSchedule,
  nextHalfHourSlot,
  normalizePickupSchedule,
  pickupTimeOn,
} from "./pickup-schedule";
import {
  hasTimeWindowedStops,
  isTimeWindowValid,
  setTimeWindowDate,
  setTimeWindowTime,
  switchTimeWindowMode,
  type TimeWindowMode,
  timeWindowDraft,
} from "./time-window-editing";
import { formatLocalDate, parseLocalDate } from "./typed-date";

const timeZone = "Europe/Berlin";
const between = (start?: string, end?: string) => ({ start, end, timeZone, windowType: TimeWindowType.HARD });
const mode: TimeWindowMode = "window";
const emptyStop = { id: "pickup", type: "pickup", address: "" } as const;

describe("a stop's time window", () => {
  // The columns are name, start, end, typed start time and expected end. Across the change of
  // clocks, 22:00 to 04:00 lasts seven hours, and so does 23:00 to 05:00. An end before its start
  // gives no usable length, so the slot of 30 minutes is used: 11:15 leads to 11:45. An open end
  // stays open.
  it.each([
    ["22:00", "2026-05-01T22:00", "2026-05-02T01:00", "23:00", "2026-05-02T02:00"],
    ["a window across the change of clocks", "2026-10-24T22:00", "2026-10-25T04:00", "23:00", "2026-10-25T05:00"],
    ["an end before its start", "2026-05-01T10:00", "2026-05-01T09:00", "11:15", "2026-05-01T11:45"],
    ["an open end", "2026-05-01T10:00", undefined, "11:15", undefined],
  ])("keeps its length when the start of %s moves", (_name, start, end, time, newEnd) => {
    const window = between(start, end);
    // The first three characters, such as "23:", stand for a time that is still being typed.
    const halfTyped = setTimeWindowTime(window, "start", time.slice(0, 3), { mode, slotMinutes: 30 });
    expect(isTimeWindowValid(halfTyped, mode)).toBe(false);
    // The length has to come from lastValid, as the half-typed window has no readable start.
    // Without it the first case would fall back to the slot and end at 23:30 instead of 02:00.
    const moved = setTimeWindowTime(halfTyped, "start", time, { mode, slotMinutes: 30, lastValid: window });
    expect(moved).toEqual(between(`${start.slice(0, 10)}T${time}`, newEnd));
  });

  it("is open where a side is emptied, and nothing without both", () => {
    const from = setTimeWindowTime(between("2026-05-01T10:00", "2026-05-01T11:00"), "end", "", { mode });
    expect([from.end, isTimeWindowValid(from, mode)]).toEqual([undefined, true]);
    expect(isTimeWindowValid(setTimeWindowTime(from, "start", "", { mode }), mode)).toBe(false);
    // The emptied end has no date of its own and takes that of the start.
    expect(setTimeWindowTime(from, "end", "12:00", { mode }).end).toBe("2026-05-01T12:00");
  });

  it("can be a point, which moves as one", () => {
    // The point takes the start of the window. Equal sides are valid as a point but not as a
    // window.
    const point = switchTimeWindowMode(between("2026-05-01T10:00", "2026-05-01T11:00"), "point");
    expect([isTimeWindowValid(point, "point"), isTimeWindowValid(point, "window")]).toEqual([true, false]);
    // Both sides get the new day and keep their time.
    const moved = setTimeWindowDate(point, "start", "2026-05-03", { mode: "point" });
    expect(moved).toEqual(between("2026-05-03T10:00", "2026-05-03T10:00"));
    expect(switchTimeWindowMode(moved, "window", 15).end).toBe("2026-05-03T10:15");

    const options = { defaultStart: new Date("2026-01-01T08:00Z"), timeZone, windowOnly: true, slotMinutes: 30 };
    // With windowOnly the stored point becomes a window that begins at the point and lasts one
    // slot.
    expect(timeWindowDraft(moved, options)).toEqual({ mode, window: between("2026-05-03T10:00", "2026-05-03T10:30") });
    // Without a stored value the default start counts: 08:00 UTC is 09:00 in Berlin in January.
    expect(timeWindowDraft(undefined, options).window).toEqual(between("2026-01-01T09:00", "2026-01-01T09:30"));
  });

  it("counts unless it is the one time at which the pickup begins", () => {
    const point = { timeWindow: between("2026-05-01T10:00", "2026-05-01T10:00") };
    const window = { timeWindow: between("2026-05-01T10:00", "2026-05-01T11:00") };
    // Each entry is a pair of stops. A point at the first stop is just the pickup time, but a
    // window there, or a point at the second stop, counts.
    const needed = [
      [point, {}],
      [window, {}],
      [{}, point],
      [{}, {}],
    ].map((stops) => hasTimeWindowedStops(false, stops));
    expect(needed).toEqual([false, true, true, false]);
  });

  // The present is 09:00 in Berlin. A point at 10:00 is used, while one at 08:00 has passed and
  // gives way to the form's 18:00, which is 16:00 UTC. A window from 08:00 to 12:00 is still
  // running, so its start stands.
  it.each([
    ["a point that is to come", "2026-05-01T10:00", "2026-05-01T10:00", "2026-05-01T08:00:00.000Z"],
    ["a point that has passed", "2026-05-01T08:00", "2026-05-01T08:00", "2026-05-01T16:00:00.000Z"],
    ["a window that has begun", "2026-05-01T08:00", "2026-05-01T12:00", "2026-05-01T06:00:00.000Z"],
  ])("knows when the goods are fetched for %s", (_name, start, end, pickup) => {
    const stops = [{ ...emptyStop, timeWindow: between(start, end) }];
    const form = { stops, scheduledDate: new Date(2026, 4, 1), selectedTime: "18:00" };
    expect(enteredPickup(form, new Date("2026-05-01T07:00Z")).toISOString()).toBe(pickup);
  });
});

// The year 2027 passed below fills in for a text without one, as in "1.5.". Days that the calendar
// lacks give null: 31 April, 29 February 2027, or a 13th month where the month comes first.
it.each([
  ["de", "31.4.", null],
  ["de", "1.5.", "2027-05-01"],
  ["de", " 31/12-26 ", "2026-12-31"],
  ["en", "5/1/26", "2026-05-01"],
  ["en", "13/1/26", null],
  ["lt", "2026 05 01", "2026-05-01"],
  ["de", "2026-5-1", "2026-05-01"],
  ["de", "1.5.x", null],
  ["bg", "01.05.2026 г.", "2026-05-01"],
  ["de", "29.2.2027", null],
  ["de", "1", null],
])("reads %s %j as %s", (locale, text, date) => {
  expect(parseLocalDate(text, locale, 2027)).toBe(date);
});

it("reads what it shows in every language", () => {
  // The year 1999 would show up if a locale's text lost its year, and swapped day and month would
  // give 10 March.
  const read = SUPPORTED_LOCALES.map((locale) => parseLocalDate(formatLocalDate("2026-10-03", locale), locale, 1999));
  expect(new Set(read)).toEqual(new Set(["2026-10-03"]));
  expect(formatLocalDate("2026-10-31", "de")).toBe("31.10.2026");
});

describe("the pickup", () => {
  // By the clocks of the dashboard, wherever this device is.
  const at = (time: string, day = 1) => new Date(`2026-05-0${day}T${time}:00+02:00`);
  // Months count from zero, so 4 is May. This is midnight on the device's own clock, unlike the
  // fixed offset above.
  const dayOf = (day: number) => new Date(2026, 4, day);

  it("begins with the next half hour, on the next day if need be", () => {
    // A time exactly on the half hour moves on to the next one: 10:30 gives 11:00.
    expect(["10:00", "10:29", "10:30"].map((time) => nextHalfHourSlot(at(time)))).toEqual(
      ["10:30", "10:30", "11:00"].map((time) => at(time)),
    );
    expect(defaultPickupSchedule(at("23:40"))).toEqual({ date: dayOf(2), time: "00:00" });
    expect(pickupTimeOn(dayOf(2), "08:00")).toEqual(at("08:00", 2));
    // In May 08:00 in London is 09:00 in Berlin.
    expect(pickupTimeOn(dayOf(2), "08:00", "Europe/London")).toEqual(at("09:00", 2));
  });

  // "9:00" is still ahead and just gains its zero. A time that has passed, or none, becomes the
  // next slot, 08:30.
  it.each([
    ["9:00", "09:00"],
    ["07:00", "08:30"],
    ["", "08:30"],
  ])("planned for %j at eight is at %s", (time, planned) => {
    expect(normalizePickupSchedule(dayOf(1), time, at("08:00"))).toEqual({ date: dayOf(1), time: planned });
  });

  it("offers the times that are still ahead, and the one that was chosen", () => {
    // At 22:40 two slots are left today. The chosen 23:10 is sorted in between them although it is
    // off the half-hour grid, but a chosen 10:00 has passed and is not offered. The next day has
    // all 48 half hours, with 10:00 among them.
    const offered = (time: string, day = 1) => availablePickupSlots({ date: dayOf(day), time }, at("22:40"));
    expect(offered("10:00")).toEqual(["23:00", "23:30"]);
    expect(offered("23:10")).toEqual(["23:00", "23:10", "23:30"]);
    expect(offered("10:00", 2)).toHaveLength(48);
  });
});
