/*
 * Pins down which texts become sender rules, and how a pasted list is split, freed of duplicates
 * and capped.
 */
import { expect, it } from "vitest";
import { APPROVED_SENDER_LIMIT, normalizeSenderRule, parseSenderRules } from "./sender-rules";

it.each([
  ["  Auftrag@Kunde.DE ", "auftrag@kunde.de"],
  ["@intranet", "@intranet"],
  ["@kunde.de.", null],
  ["@-kunde.de", null],
  ['a@b"@kunde.de', 'a@b"@kunde.de'],
  ["a b@kunde.de", null],
  ["@", null],
  ["kunde.de", null],
  ["a@", null],
  [`${"a".repeat(65)}@kunde.de`, null],
])("keeps %j as %j", (text, rule) => {
  expect(normalizeSenderRule(text)).toBe(rule);
});

it("takes several senders at once, each once, up to the limit", () => {
  expect(parseSenderRules([], "a@x.de; @y.de, b@x.de A@x.de nobody")).toEqual({
    rules: ["a@x.de", "@y.de", "b@x.de"],
    invalid: true,
    limitReached: false,
  });
  const full = Array.from({ length: APPROVED_SENDER_LIMIT }, (_, index) => `s${index}@x.de`);
  // A sender already listed does not trip the limit, because duplicates are tested before the
  // length.
  expect(parseSenderRules(full, "s1@x.de")).toEqual({ rules: full, invalid: false, limitReached: false });
  expect(parseSenderRules(full, "new@x.de")).toEqual({ rules: full, invalid: false, limitReached: true });
});
