/*
 * Checks plainNumber, which reads a typed amount into machine writing, and localNumber, which puts
 * the decimal sign of a language back. The first table pairs a text with the expected reading per
 * language, since only some texts depend on it.
 */
import { expect, it } from "vitest";
import { localNumber, plainNumber } from "./typed-number";

it.each([
  // The last of two signs begins the decimals, and so does a single one.
  ["85,50", { en: "85.50", de: "85.50", pl: "85.50" }],
  ["85.50", { en: "85.50", de: "85.50", pl: "85.50" }],
  ["1.234,50", { en: "1234.50", de: "1234.50", pl: "1234.50" }],
  ["1,234.50", { en: "1234.50", de: "1234.50", pl: "1234.50" }],
  ["-1.234.567,5", { en: "-1234567.5", de: "-1234567.5" }],
  // Three digits behind it are thousands where the language writes them so.
  ["1.200", { en: "1.200", de: "1200", pl: "1.200", ar: "1.200" }],
  ["1,200", { en: "1200", de: "1.200", pl: "1.200", ar: "1200" }],
  ["0.125", { de: "0.125" }],
  ["1234.567", { de: "1234.567" }],
  ["1.234.567", { en: "1234567" }],
  // As the screens write amounts.
  [" 1\u00a0234,50\u00a0€", { de: "1234.50", uk: "1234.50" }],
  ["−12", { hr: "-12" }],
  ["١٬٢٣٤٫٥", { ar: "1234.5" }],
  ["12,", { de: "12" }],
  ["1.200,- €", { de: "1200" }],
  ["80.–", { de: "80" }],
  [",5", { en: "0.5" }],
  ...["", " ", ".", "-", "12a", "1-2", "12.34,5", "1,2,3", "1.234.5", "85.50."].map((text) => [
    text,
    { en: undefined },
  ]),
] as [string, Record<string, string | undefined>][])("reads %j as %j", (typed, read) => {
  // A row is read just in the languages that it names, so "0.125" is tried in German alone.
  expect(Object.fromEntries(Object.keys(read).map((locale) => [locale, plainNumber(typed, locale)]))).toEqual(read);
});

// A boolean takes the place of the language and settles how "2.800" is read.
it("is told where there are always or never thousands", () => {
  // "2,5" has no group of three digits, so even true leaves its comma a decimal sign.
  expect([plainNumber("2.800", true), plainNumber("2,5", true)]).toEqual(["2800", "2.5"]);
  // False cannot turn "1.234,50" into anything else: with two different signs there is one
  // reading.
  expect([plainNumber("13.405", false), plainNumber("1.234,50", false)]).toEqual(["13.405", "1234.50"]);
});

// Text without a separator, or such as "1.5." that does not fit the pattern, comes back unchanged.
it.each([
  ["1.234", "de", "1,234"],
  ["1,5", "en", "1.5"],
  ["-2.5", "de", "-2,5"],
  ["1000", "de", "1000"],
  ["1.5.", "de", "1.5."],
])("writes %j in %s so that it is read as the same number", (kept, locale, written) => {
  expect(localNumber(kept, locale)).toBe(written);
});
