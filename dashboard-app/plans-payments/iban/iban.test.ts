/*
 * Checks that blanks, hyphens and case don't matter but check digits and length do, and that
 * formatting also accepts incomplete text.
 */
import { expect, it } from "vitest";
import { formatIban, isValidIban } from "./index";

it.each([
  ["DE02 1203 0000 0000 2020 51", true],
  ["de02-1203-0000-0000-2020-51", true],
  ["DE03 1203 0000 0000 2020 51", false],
  ["DE02", false],
  ["", false],
])("knows whether %j is an IBAN", (text, isValid) => {
  expect(isValidIban(text)).toBe(isValid);
});

it("writes it in groups of four", () => {
  expect(formatIban("de0212030000")).toBe("DE02 1203 0000");
});
