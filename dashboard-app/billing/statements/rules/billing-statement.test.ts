/*
 * Checks payment states, the conversion of stored records, the open amount and the CSV text. Most
 * cases share one fixed moment and one converted statement of 10,000 cents with 2,000 received, so
 * the results do not hang on the clock.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { BillingStatementLineSchema, BillingStatementSchema } from "#sdk/gen/payments/v1/invoicing_pb";
import { remainingCents, statementPaymentState, toBillingStatement, toBillingStatementLine } from "./billing-statement";
import { buildStatementCsv } from "./statement-csv";

const now = new Date("2026-04-10T12:00:00Z");
const time = timestampFromDate(now);
const statement = toBillingStatement(
  create(BillingStatementSchema, {
    statementNumber: "TS-2026-03",
    billingPeriod: "2026-03",
    totalAmountCents: 10_000n,
    amountReceivedCents: 2_000n,
    createdAt: time,
    updatedAt: time,
  }),
);

// The two late due times lie on either side of midnight in a display zone two hours ahead of UTC:
// 22:30 is already the 10th and still due, 21:30 is the 9th and overdue.
it.each([
  [{ status: "open" }, "open"],
  [{ status: "issued", dueAt: "2026-04-15T00:00:00Z" }, "due"],
  [{ status: "issued", dueAt: "2026-04-09T22:30:00Z" }, "due"],
  [{ status: "issued", dueAt: "2026-04-09T21:30:00Z" }, "overdue"],
  [{ status: "issued", dueAt: "2026-04-09T00:00:00Z", paidAt: "2026-04-08T00:00:00Z" }, "paid"],
  [{ status: "void", dueAt: "2026-04-09T00:00:00Z" }, "void"],
  [{ status: "archived" }, "unknown"],
])("%j is %s", (given, state) => {
  expect(statementPaymentState({ dueAt: null, paidAt: null, ...given }, "2026-04-10")).toBe(state);
});

it("counts what was received, and refuses records that it cannot show exactly", () => {
  expect(remainingCents(statement)).toBe(8_000);
  expect(remainingCents({ ...statement, amountReceivedCents: 12_000 })).toBe(0);
  expect(() => toBillingStatement(create(BillingStatementSchema, { updatedAt: time }))).toThrow("created_at");
  // 2^60 converts to a number without loss, yet lies above the safe limit of 2^53 − 1 and must be
  // refused all the same.
  const line = create(BillingStatementLineSchema, { completedAt: time, tipTotalCents: 2n ** 60n });
  expect(() => toBillingStatementLine(line)).toThrow("tip_total_cents");
});

it("writes amounts for spreadsheets of either language", () => {
  const line = toBillingStatementLine(
    create(BillingStatementLineSchema, { completedAt: time, currency: "eur", totalAmountCents: 123_450n }),
  );
  // Relies on total and currency being the last two columns. A trailing line end is trimmed first,
  // or it would cling to the currency.
  const lastCells = (decimalSeparator?: "," | ".") =>
    buildStatementCsv({ statement, lines: [line], headerLabel: (column) => column, decimalSeparator })
      .trimEnd()
      .split(";")
      .slice(-2);
  expect(lastCells()).toEqual(["1234,50", "EUR"]);
  expect(lastCells(".")).toEqual(["1234.50", "EUR"]);
});
