/*
 * Pins in tables how typed text becomes cents and how cents become text again, for entry fields
 * and for display. Each case stands alone and shares no state, so a new rule needs only a new row.
 */
import { expect, it } from "vitest";
import { currencyFractionDigits, currencySymbol } from "./currencies";
import { formatMoney, formatMoneyValue } from "./format-money";
import { formatCentsInput, parseMoneyInput } from "./money-input";

// The long row is 2^53 + 1 cents, which a number cannot hold exactly, so parsing has to stay in
// bigint. "12." pads its empty cents to "00", and ".5" pads to "50".
it.each([
  ["12,5", 1250n],
  ["12.05", 1205n],
  ["12.", 1200n],
  [".5", 50n],
  ["0.05", 5n],
  [" ", 0n],
  ["90071992547409.93", 9007199254740993n],
  ["1.234", null],
  ["1.234,50", null],
  ["1,2,3", null],
  ["-1", null],
  ["1 000", null],
  [".", null],
  ["12 €", null],
])("a user who types %j means %s cents", (text, cents) => {
  expect(parseMoneyInput(text)).toBe(cents);
});

// 5n has to give "0.05": without the padded zero, "0.5" would be read back as 50 cents.
it("puts cents back into a field that reads them the same", () => {
  expect([1250n, 1205n, 1200n, 5n].map(formatCentsInput)).toEqual(["12.50", "12.05", "12", "0.05"]);
});

it.each([
  { cents: 1250, shown: "12,50 €" },
  { cents: 1200n, digits: "auto", shown: "12 €" },
  { cents: 1250n, digits: "auto", shown: "12,50 €" },
  { cents: 1250, digits: "whole", shown: "13 €" },
  { cents: -123456, shown: "−1.234,56 €" },
  { cents: 1250, currency: "XX", shown: "XX 12.50" },
] as const)("$cents cents are shown as $shown", ({ cents, shown, ...more }) => {
  // The row is spread last, so its own currency or digits win over EUR and undefined.
  const { currency, digits } = { currency: "EUR", digits: undefined, ...more };
  expect(formatMoney(cents, currency, "de", { digits }).replaceAll("\u00a0", " ")).toBe(shown);
});

it("fills in for what an amount lacks", () => {
  expect(formatMoneyValue(undefined, "de")).toBe("—");
  expect(formatMoneyValue({ amountCents: 500n, currency: " " }, "en")).toBe("€5.00");
});

it("knows currencies", () => {
  expect(["eur", "JPY", "XYZ", "E"].map(currencyFractionDigits)).toEqual([2, 0, null, null]);
  expect([currencySymbol("EUR", "de"), currencySymbol("USD", "en"), currencySymbol("XX")]).toEqual(["€", "$", "XX"]);
});
