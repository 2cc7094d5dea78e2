/*
 * Checks each form of `dateFormats` in English and German on one winter moment, when 08:05 UTC is
 * 09:05 in Berlin.
 */
import { expect, it } from "vitest";
import { dateFormats } from "./date-formats";

const morning = new Date("2027-01-03T08:05:00Z");

it.each([
  { language: "en", forms: ["9:05 AM", "09:05", "Jan 3", "Jan 3, 2027", "Jan 3, 2027, 9:05 AM"] },
  { language: "de", forms: ["09:05", "09:05", "3. Jan.", "03.01.2027", "03.01.2027, 09:05"] },
])("writes a moment in $language", ({ language, forms }) => {
  const { time, clock, day, date, moment } = dateFormats(language);
  // Some ICU versions put a narrow no-break space before AM, so it is levelled to a plain one.
  const written = [time, clock, day, date, moment].map((format) => format(morning).replaceAll("\u202f", " "));
  expect(written).toEqual(forms);
});
