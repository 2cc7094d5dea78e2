/*
 * Checks the conversions between UTC instants and the clocks of a zone, mostly with Berlin and
 * with dates on which its clocks change. Fixed texts are turned into instants first; then one
 * short day is walked hour by hour, from instant to shown time and back. The last cases cover the
 * fallback for unknown zones and date arithmetic that needs no zone.
 */
import { describe, expect, it } from "vitest";
import {
  addDaysToDateKey,
  dateKeyToLocalNoon,
  formatZonedDateKey,
  formatZonedLocalDateTime,
  formatZonedTime,
  isValidTimeZone,
  resolveTimeZone,
  zonedCalendarDay,
  zonedDateAndTimeToUtc,
  zonedDayRange,
  zonedLocalToUtc,
  zoneOffsetMs,
} from "./zoned-time";

const berlin = "Europe/Berlin";
const hour = 3_600_000;

// Berlin is one hour ahead of UTC in winter and two in summer. An unknown zone counts as Berlin,
// so 08:00 in July becomes 06:00 UTC. Undefined stands for a null result, since the optional call
// turns null into undefined.
it.each([
  ["2024-05-01T14:30", berlin, "2024-05-01T12:30:00.000Z"],
  [" 2024-01-01T10:00 ", berlin, "2024-01-01T09:00:00.000Z"],
  // The skipped hour of spring moves forward, the double one of autumn means the first.
  ["2024-03-31T02:30", berlin, "2024-03-31T01:30:00.000Z"],
  ["2024-10-27T02:30", berlin, "2024-10-27T00:30:00.000Z"],
  ["2024-10-27T03:00", berlin, "2024-10-27T02:00:00.000Z"],
  ["2024-03-10T02:30", "America/New_York", "2024-03-10T07:30:00.000Z"],
  ["2024-07-01T08:00", "Mars/Base", "2024-07-01T06:00:00.000Z"],
  ["2024-02-30T10:00", berlin, undefined],
  ["2024-13-01T10:00", berlin, undefined],
  ["2024-01-01T24:00", berlin, undefined],
  ["2024-01-01T10:60", berlin, undefined],
  ["2024-01-01T10:00:00", berlin, undefined],
  ["2024-01-01", berlin, undefined],
])("clocks showing %j in %s mean %s", (text, zone, instant) => {
  expect(zonedLocalToUtc(text, zone)?.toISOString()).toBe(instant);
});

describe("29 March 2026 in Berlin, when the clocks jump forward", () => {
  const { start, end } = zonedDayRange("2026-03-29", berlin) ?? {};
  if (!start || !end) throw new Error("The day has no range");

  it("has 23 hours, each with a time of its own", () => {
    expect(end.getTime() - start.getTime()).toBe(23 * hour);
    expect(zoneOffsetMs(end, berlin) - zoneOffsetMs(start, berlin)).toBe(hour);
    const hours = Array.from({ length: 23 }, (_, index) => new Date(start.getTime() + index * hour));
    const shown = hours.map((instant) => formatZonedTime(instant, berlin));
    expect(new Set(shown).size).toBe(23);
    // The second hour shows 01:00 and the third 03:00.
    expect(shown).not.toContain("02:00");
    for (const instant of hours) {
      expect(formatZonedDateKey(instant, berlin)).toBe("2026-03-29");
      expect(zonedCalendarDay(instant, berlin)).toEqual(dateKeyToLocalNoon("2026-03-29"));
      // The way back is exact because no time comes twice on this day.
      expect(zonedLocalToUtc(formatZonedLocalDateTime(instant, berlin), berlin)).toEqual(instant);
    }
  });

  it("ends where the next day begins", () => {
    expect(formatZonedLocalDateTime(end, berlin)).toBe("2026-03-30T00:00");
    expect(addDaysToDateKey("2026-03-29", 1)).toBe("2026-03-30");
  });
});

it("shows a skipped time one hour later", () => {
  // Neither offset fits 02:30, so the one from the day before, one hour, is subtracted: 01:30 UTC,
  // which Berlin shows as 03:30.
  const instant = zonedDateAndTimeToUtc("2024-03-31", "02:30", berlin);
  expect(instant && formatZonedTime(instant, berlin)).toBe("03:30");
});

it("takes known zones and falls back for all others", () => {
  expect([" America/New_York ", "Mars/Base", "", undefined].map(isValidTimeZone)).toEqual([true, false, false, false]);
  expect(resolveTimeZone("Mars/Base", "Asia/Tokyo")).toBe("Asia/Tokyo");
  // Neither the blank zone nor the fallback is known, so the default remains.
  expect(resolveTimeZone(" ", "Mars/Base")).toBe(berlin);
});

it("counts days over the ends of months and years", () => {
  expect(addDaysToDateKey("2023-12-31", 1)).toBe("2024-01-01");
  expect(addDaysToDateKey("2024-03-01", -1)).toBe("2024-02-29");
});
