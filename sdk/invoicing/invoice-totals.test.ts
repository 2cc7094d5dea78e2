/*
 * Checks the cent arithmetic of computeInvoiceTotals and the order and limits of its refusals. The
 * first table compares the sums and each line's share of the tax; the second expects an error for
 * each list of lines.
 */
import { expect, it } from "vitest";
import { computeInvoiceTotals, type PricedLine } from ".";

const line = (unitNetCents: bigint, more: Partial<PricedLine> = {}): PricedLine => ({
  quantity: "1",
  unitNetCents,
  taxRateBps: 1900,
  vatCategoryCode: "S",
  vatExemptionReason: "",
  ...more,
});
/**
 * At a rate of zero these lines share one VAT group, so their reasons must agree.
 */
const exempt = (vatExemptionReason: string) => line(100n, { taxRateBps: 0, vatCategoryCode: "E", vatExemptionReason });

// Three lines of 1 cent at 19% carry 0, 0 and 1 cent: the group's tax is 0.19, then 0.38, then
// 0.57, which rounds up.
it.each([
  { name: "one line", lines: [line(1000n)], net: 1000n, taxes: [190n] },
  { name: "a group's tax is rounded once", lines: [line(1n), line(1n), line(1n)], net: 3n, taxes: [0n, 0n, 1n] },
  {
    name: "each group is rounded alone",
    lines: ["S", "AA", "Z"].map((vatCategoryCode) => line(1n, { vatCategoryCode })),
    net: 3n,
    taxes: [0n, 0n, 0n],
  },
  { name: "a third of something", lines: [line(300n, { quantity: "0.333", taxRateBps: 0 })], net: 100n, taxes: [0n] },
  { name: "the highest price", lines: [line(10n ** 12n, { taxRateBps: 0 })], net: 10n ** 12n, taxes: [0n] },
  { name: "one reason for a category", lines: [exempt("§ 4"), exempt("§ 4")], net: 200n, taxes: [0n, 0n] },
])("adds up: $name", ({ lines, net, taxes }) => {
  const totals = computeInvoiceTotals(lines);
  const tax = taxes.reduce((sum, value) => sum + value, 0n);
  expect(totals).toMatchObject({ net, tax, gross: net + tax });
  expect(totals.lines.map((amounts) => amounts.tax)).toEqual(taxes);
});

// The 501 lines also have a bad quantity, which shows that the count is checked first. The last
// row's price is just allowed, but its 19% tax lifts the total over the limit.
it.each([
  ["At most 500 invoice lines are allowed", Array.from({ length: 501 }, () => line(1n, { quantity: "no" }))],
  ["Invalid quantity", [line(1n, { quantity: "1,5" })]],
  ["Quantity and unit price are out of range", [line(1n, { quantity: "0" })]],
  ["Quantity and unit price are out of range", [line(10n ** 12n + 1n, { taxRateBps: 0 })]],
  ["One VAT category must use one exemption reason", [exempt("§ 4"), exempt("§ 19")]],
  ["Invoice total is out of range", [line(10n ** 12n)]],
])("refuses: %s", (message, lines) => {
  expect(() => computeInvoiceTotals(lines)).toThrow(message);
});
