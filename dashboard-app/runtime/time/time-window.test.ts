/*
 * Checks how time windows are parsed, sent, read back and labelled. Inputs are wall-clock texts in
 * Berlin time, while most expected instants are in UTC, so the offset shows: two hours in May, one
 * in December. `window` builds the inputs, and the label cases share a fixed `now`, so their day
 * words do not depend on when the tests run.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { describe, expect, it } from "vitest";
import { OrderWaypointTimeWindowSchema, TimeWindowType } from "#sdk/gen/orders/v1/order_pb";
import {
  findWaypointTimeWindow,
  InvalidTimeWindowError,
  isTimeWindowPast,
  normalizeTimeWindowStep,
  parseSoftHardTimeWindow,
  type TimeWindowInput,
  toTimeWindowInput,
  toWaypointTimeWindows,
} from "./time-window";
import { formatTimeWindowInput, formatTimeWindowInputLines, formatTimeWindowRange } from "./time-window-labels";

const berlin = "Europe/Berlin";
/**
 * `more` is spread last, so a case can replace the zone or the type.
 */
const window = (start?: string, end?: string, more: Partial<TimeWindowInput> = {}): TimeWindowInput => ({
  start,
  end,
  timeZone: berlin,
  windowType: TimeWindowType.HARD,
  ...more,
});

// Equal sides are a valid point. 30 February has to fail, not roll over into March as `Date`
// arithmetic would have it.
it.each([
  ["a window", window("2024-05-01T10:00", "2024-05-01T12:00"), true],
  ["a point", window("2024-05-01T10:00", "2024-05-01T10:00"), true],
  ["an open end", window("2024-05-01T10:00"), true],
  ["an end before the start", window("2024-05-01T10:00", "2024-05-01T09:00"), false],
  ["no side", window(), false],
  ["a day that does not exist", window("2024-02-30T10:00"), false],
  ["an empty side", window("", "2024-05-01T10:00"), false],
  ["an unknown zone", window("2024-05-01T10:00", undefined, { timeZone: "Mars/Base" }), false],
  ["no type", window("2024-05-01T10:00", undefined, { windowType: TimeWindowType.UNSPECIFIED }), false],
])("%s parses: %3$s", (_name, input, parses) => {
  expect(parseSoftHardTimeWindow(input) !== null).toBe(parses);
});

it("sends windows with the place of their stop and reads them back", () => {
  const input = window("2024-05-01T10:00", undefined, { windowType: TimeWindowType.SOFT });
  // Two stops without a window come first, so the index has to be the place in the list, 2, and
  // not the place among the windows sent, 0.
  const [sent, ...others] = toWaypointTimeWindows([{}, {}, { timeWindow: input }]);
  expect(others).toEqual([]);
  expect(sent?.waypointIndex).toBe(2);
  // 10:00 in Berlin is summer time in May, two hours ahead of UTC.
  expect(sent?.timeWindow?.start && timestampDate(sent.timeWindow.start)).toEqual(new Date("2024-05-01T08:00Z"));

  const { timeWindow, windowType } = sent ?? {};
  // A stored entry holds its index inside `waypoint`, a sent one in `waypointIndex`, so the stored
  // form is put together by hand.
  const stored = [create(OrderWaypointTimeWindowSchema, { waypoint: { index: 2 }, timeWindow, windowType })];
  // Compares the whole input: the soft type and the missing end have to survive the way there and
  // back.
  expect(toTimeWindowInput(findWaypointTimeWindow(stored, 2), berlin)).toEqual(input);
  expect(toTimeWindowInput(findWaypointTimeWindow(stored, 1), berlin)).toBeUndefined();

  // A time without a day cannot be sent; it throws, so that the window is not dropped unnoticed.
  expect(() => toWaypointTimeWindows([{ timeWindow: window("10:00") }])).toThrow(InvalidTimeWindowError);
});

it("gives nothing to edit for a stored window that ends before it begins", () => {
  // Made from timestamps directly, because an input with these sides would not parse.
  const timeWindow = {
    start: timestampFromDate(new Date("2024-05-01T10:00Z")),
    end: timestampFromDate(new Date("2024-05-01T09:00Z")),
  };
  expect(toTimeWindowInput(create(OrderWaypointTimeWindowSchema, { timeWindow }), berlin)).toBeUndefined();
});

describe("labels", () => {
  const labels = { after: "ab", before: "bis", today: "Heute", tomorrow: "Morgen", yesterday: "Gestern" };
  // Already the 31st in Berlin.
  const options = { labels, viewerTimeZone: berlin, now: new Date("2024-12-30T23:30Z") };

  // `now` is 00:30 on 31 December in Berlin, so the 30th is yesterday and 1 January tomorrow. Day
  // words carry no year; 2 January 2025 does, while 24 December lies in the current year and goes
  // without.
  it.each([
    [window("2024-12-31T08:00", "2024-12-31T10:00"), ["Heute, 08:00", "– 10:00"], "Heute, 08:00–10:00"],
    [window("2025-01-01T08:00", "2025-01-01T08:00"), ["Morgen, 08:00"], "Morgen, 08:00"],
    [window("2025-01-02T08:00"), ["2. Jan. 2025, ab 08:00"], "2. Jan. 2025, ab 08:00"],
    [window(undefined, "2024-12-24T08:00"), ["24. Dez., bis 08:00"], "24. Dez., bis 08:00"],
    [
      window("2024-12-30T22:00", "2025-01-02T06:00"),
      ["Gestern, 22:00", "– 2. Jan. 2025, 06:00"],
      "Gestern, 22:00 – 2. Jan. 2025, 06:00",
    ],
  ])("%j", (input, lines, range) => {
    expect(formatTimeWindowInputLines(input, "de", options)).toEqual(lines);
    expect(formatTimeWindowInput(input, "de", options)).toBe(range);
  });

  it("name the zone to viewers elsewhere", () => {
    const day = { start: new Date("2024-12-31T08:00Z"), end: new Date("2024-12-31T09:00Z") };
    // Only the viewer's zone differs from the other cases. The hours stay on Berlin's clock, 08:00
    // UTC being 09:00 there, and the German winter name of the zone is added.
    const abroad = { ...options, viewerTimeZone: "Asia/Tokyo" };
    expect(formatTimeWindowRange(day, "de", berlin, abroad)).toBe("Heute, 09:00–10:00 MEZ");
  });

  it("tell the time in every language as the lists of orders do", () => {
    const afternoon = { start: new Date("2024-12-31T13:00Z"), end: new Date("2024-12-31T14:00Z") };
    // English would otherwise write 2:00 PM. "Heute" stays because the day words come from
    // `labels`, not from the locale.
    expect(formatTimeWindowRange(afternoon, "en", berlin, options)).toBe("Heute, 14:00–15:00");
  });
});

it("knows what is over and which steps there are", () => {
  const start = new Date("2024-05-01T10:00Z");
  // A window with only a start is over once that start has gone by, but not at the very instant.
  expect(isTimeWindowPast({ start }, new Date("2024-05-01T10:01Z"))).toBe(true);
  expect(isTimeWindowPast({ start }, start)).toBe(false);
  // 15 is kept as it is, while 45 becomes 60.
  expect([15, 45].map(normalizeTimeWindowStep)).toEqual([15, 60]);
});
