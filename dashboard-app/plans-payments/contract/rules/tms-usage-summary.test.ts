/*
 * Pins down the two pure functions on invoice periods and monthly totals with fixed dates. The
 * period ends passed in are exclusive, so an end of 16 March names 15 March as the last day.
 */
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { InvoiceDocumentKind } from "#sdk/gen/payments/v1/payments_common_pb";
import { tmsMonthlyNetHistory, tmsPeriodKind } from "./tms-usage-summary";

/** Midnight in Germany. */
const day = (text: string) => timestampFromDate(new Date(`${text}T00:00:00+01:00`));

// An end on the first of a month closes the month before it, which makes 1 February to 1 March a
// whole month. An end before the start has no name at all.
it.each([
  ["2026-03-01", "2026-03-16", { kind: "until", day: 15 }],
  ["2026-02-01", "2026-03-01", { kind: "month" }],
  ["2026-02-15", "2026-03-01", { kind: "from", day: 15 }],
  ["2026-02-20", "2026-03-10", { kind: "range" }],
  ["2026-02-05", "2026-02-10", { kind: "range" }],
  ["2026-02-10", "2026-02-05", undefined],
])("names the period from %s to %s", (start, end, named) => {
  const period = tmsPeriodKind(day(start), day(end));
  if (named) expect(period).toMatchObject(named);
  else expect(period).toBeUndefined();
});

it("adds up a month's invoices and takes off what was credited", () => {
  const invoice = (start: string, netCents: bigint, documentType = InvoiceDocumentKind.INVOICE) => ({
    periodStart: day(start),
    netCents,
    documentType,
    currency: "eur",
  });
  const months = Array.from({ length: 12 }, (_, index) =>
    invoice(`2025-${String(index + 1).padStart(2, "0")}-01`, 100n),
  );
  // Thirteen months go in and twelve come out, so January 2025 drops off and February leads.
  // January 2026 nets 700 + 500 - 200 = 1000 and keeps its earliest start, although the invoice of
  // the 15th comes first.
  const history = tmsMonthlyNetHistory([
    invoice("2026-01-15", 700n),
    invoice("2026-01-01", 500n),
    invoice("2026-01-01", 200n, InvoiceDocumentKind.CREDIT_NOTE),
    ...months,
  ]);
  expect(history).toHaveLength(12);
  expect(history[0]?.month).toEqual(new Date("2025-01-31T23:00:00Z"));
  expect(history.at(-1)).toMatchObject({ netCents: 1_000, month: new Date("2025-12-31T23:00:00Z") });
});
