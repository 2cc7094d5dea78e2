/*
 * Runs both readers on the same text, so a row shows how they agree or fail together.
 */
import { expect, it } from "vitest";
import { dayIn, timeIn } from "./day-and-time";

// In 4711.12.2027 the 11 follows another digit, so no day is read.
it.each([
  ["15.01.2027", "2027-01-15", undefined],
  ["5.1.27, ab 8 Uhr", "2027-01-05", "08:00"],
  ["Abholung 15.01.2027 8:30 - 12:00 Uhr", "2027-01-15", "08:30"],
  ["2027-01-15T14:05", "2027-01-15", "14:05"],
  ["Auftrag 4711.12.2027, 50735 Köln", undefined, undefined],
  ["vormittags", undefined, undefined],
])("reads day and time in %s", (text, day, time) => {
  expect([dayIn(text), timeIn(text)]).toEqual([day, time]);
});
