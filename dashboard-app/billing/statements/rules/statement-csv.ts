/*
 * Builds the CSV of one statement, with a header and one row per line. The column table drives
 * both: the same key picks the header label and the function that fills the cell. The amount
 * formatter is made for each call and travels in the row, which is how the chosen decimal
 * separator reaches the cells.
 */
import { referenceCode } from "#app/orders";
import { toCsv } from "#app/runtime";
import type { BillingStatement, BillingStatementLine } from "./billing-statement";

type Row = { statement: BillingStatement; line: BillingStatementLine; amount: (cents: number) => string };

/**
 * The order of the keys is the order of the columns in the file.
 */
const COLUMNS = {
  statementNumber: ({ statement }) => statement.statementNumber,
  billingPeriod: ({ statement }) => statement.billingPeriod,
  // Without a reference code, the full id stands in.
  orderReference: ({ line }) => referenceCode(line.orderId) || line.orderId,
  orderId: ({ line }) => line.orderId,
  completedAt: ({ line }) => line.completedAt,
  expenseCode: ({ line }) => line.expenseCode ?? "",
  projectCode: ({ line }) => line.projectCode ?? "",
  promoCode: ({ line }) => line.promoCode ?? "",
  expenseMemo: ({ line }) => line.expenseMemo ?? "",
  fareTotal: ({ line, amount }) => amount(line.fareTotalCents),
  extrasTotal: ({ line, amount }) => amount(line.extrasTotalCents),
  feeTotal: ({ line, amount }) => amount(line.feeTotalCents),
  discountTotal: ({ line, amount }) => amount(line.discountTotalCents),
  tipTotal: ({ line, amount }) => amount(line.tipTotalCents),
  total: ({ line, amount }) => amount(line.totalAmountCents),
  currency: ({ line }) => line.currency.toUpperCase(),
} satisfies Record<string, (row: Row) => string>;

export type StatementCsvColumn = keyof typeof COLUMNS;

type StatementCsv = {
  statement: BillingStatement;
  lines: readonly BillingStatementLine[];
  headerLabel: (column: StatementCsvColumn) => string;
  decimalSeparator?: "," | ".";
};

/** The orders of a statement for a spreadsheet. */
export function buildStatementCsv({ statement, lines, headerLabel, decimalSeparator = "," }: StatementCsv): string {
  const columns = Object.keys(COLUMNS) as StatementCsvColumn[];
  // 123450 cents become 1234.5, then "1234.50", then "1234,50". toFixed sets no thousands
  // separators, so there is just one point to replace.
  const amount = (cents: number) => (cents / 100).toFixed(2).replace(".", decimalSeparator);
  const rows = lines.map((line) => columns.map((column) => COLUMNS[column]({ statement, line, amount })));
  return toCsv([columns.map(headerLabel), ...rows]);
}
