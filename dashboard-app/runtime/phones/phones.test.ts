/*
 * Checks how typed numbers become one international form, how they are shown, and how a pasted
 * list is split into recipients. The list test relies on the same normalizing as the table, but
 * asks for mobile numbers only.
 */
import { expect, it } from "vitest";
import { formatPhoneNumber, isVoiceOnlyPhoneNumber, normalizePhoneNumber } from "./phone-numbers";
import { parseRecipients } from "./recipients";

// With empty options the region is DE, so "0664 1234567" needs the AT hint to become +43. "030
// 123456" is a valid landline and only turns null under `mobileOnly`.
it.each([
  ["0171 / 123 45 67", {}, "+491711234567"],
  ["0043 664 1234567", {}, "+436641234567"],
  ["0664 1234567", { countryHint: "AT" }, "+436641234567"],
  ["030 123456", {}, "+4930123456"],
  ["0049 30 9876543", {}, "+49309876543"],
  ["49 151 23456789", {}, "+4915123456789"],
  ["151 23456789", {}, "+4915123456789"],
  ["491 51234", {}, "+4949151234"],
  ["030 123456", { mobileOnly: true }, null],
  ["0176 123", {}, null],
  ["Jana 0171 1234567", {}, null],
  ["12", {}, null],
  ["", {}, null],
])("%j with %j is %s", (text, options, number) => {
  expect(normalizePhoneNumber(text, options)).toBe(number);
});

it("shows numbers in groups and knows which get no messages", () => {
  expect(formatPhoneNumber("+491711234567")).toBe("+49 171 1234567");
  expect(["+4930123456", "+491711234567"].map(isVoiceOnlyPhoneNumber)).toEqual([true, false]);
});

it("reads a pasted list of people", () => {
  // Mixes all separators and an empty entry between two commas. Both spellings of the address, and
  // both of the mobile number, end in one key each.
  const list = "Jana@trovela.example, jana@TROVELA.example;\r\n0171 1234567\n+49 171 1234567,, nobody ;030 123456";
  expect(parseRecipients(list)).toEqual({
    recipients: [
      { key: "email:jana@trovela.example", type: "email", value: "jana@trovela.example" },
      { key: "phone:+491711234567", type: "phone", value: "+491711234567" },
    ],
    invalid: ["nobody", "030 123456"],
    tooMany: false,
  });
  // With phones off, even a valid mobile number is reported as invalid, just as it was typed.
  expect(parseRecipients("0171 1234567", { allowPhone: false }).invalid).toEqual(["0171 1234567"]);
  const people = (count: number) => Array.from({ length: count }, (_, index) => `p${index}@trovela.example`).join("\n");
  // 25 is still allowed; 26 is the first count over the limit.
  expect([25, 26].map((count) => parseRecipients(people(count)).tooMany)).toEqual([false, true]);
});
