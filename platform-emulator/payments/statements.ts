/*
 * Orders of businesses that pay monthly are collected here into one statement per organization and
 * month. Adding an order creates the month's statement when needed, stores a line and raises the
 * running totals. Issuing later closes each month that has passed by giving it a number, dates and
 * bank details. A statement therefore moves from open to issued, and its month text decides when.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import {
  type BillingStatement,
  BillingStatementLineSchema,
  BillingStatementSchema,
} from "#sdk/gen/payments/v1/invoicing_pb";
import type { Backend } from "../backend";
import { netOf } from "../documents/tax-invoice";
import { moneyOf } from "../orders/order-money";
import { dayInGermany } from "../series/days";

type World = Pick<Backend, "store">;

const TERM_DAYS = 14;
const PLATFORM_ACCOUNT = {
  accountHolderName: "Trovela GmbH",
  iban: "DE02120300000000202051",
  bic: "BYLADEM1001",
};

/** Months are those of the platform's own country. */
export const monthOf = (instant: Date): string => dayInGermany(instant).slice(0, 7);

/**
 * Finds or creates the statement. The id is built from organization and month, so the second order
 * of a month reaches the statement that the first one created.
 */
function runningStatement({ store }: World, organizationId: string, month: string): BillingStatement {
  const id = `statement-${organizationId}-${month}`;
  const known = store.billingStatements.get(id);
  if (known) return known;
  // Eight o'clock UTC is the morning of the same day in Germany, in summer and winter alike.
  const begin = timestampFromDate(new Date(`${month}-01T08:00:00Z`));
  const statement = create(BillingStatementSchema, {
    id,
    organizationId,
    status: "open",
    createdAt: begin,
    updatedAt: begin,
    paymentMethodKind: "bank_transfer",
    billingPeriod: month,
    currency: "EUR",
  });
  return store.billingStatements.put(id, statement, organizationId);
}

/** Puts an order onto the statement of the month in which it ended; a cancelled one with what that costs. */
export function addToStatement(world: World, order: Order, endedAt: Date, cancellationFeeCents?: bigint): void {
  const month = monthOf(endedAt);
  const statement = runningStatement(world, order.organizationId, month);
  const { due, fee: customerFee, premium } = moneyOf(order);
  // A cancellation fee replaces the amount due, even when it is 0n. With a fee of 1,000 cents the
  // line has a fare of 1,000 and no customer fee or premium.
  const total = cancellationFeeCents ?? due;
  const fee = cancellationFeeCents === undefined ? customerFee + premium : 0n;
  const line = create(BillingStatementLineSchema, {
    id: `${statement.id}-${order.id}`,
    statementId: statement.id,
    orderId: order.id,
    billingPeriod: month,
    completedAt: timestampFromDate(endedAt),
    currency: "EUR",
    fareTotalCents: total - fee,
    feeTotalCents: fee,
    taxTotalCents: total - netOf(total),
    totalAmountCents: total,
    expenseCode: order.expenseCode,
    projectCode: order.projectCode,
    expenseMemo: order.expenseMemo,
  });
  world.store.billingStatementLines.put(line.id, line, statement.id);
  // The totals are added up here and not recomputed from the lines, so an order must be added only
  // once.
  statement.totalAmountCents += total;
  statement.lineCount += 1;
  statement.updatedAt = line.completedAt;
}

/** Issues the statements of months that are over: from now on they can be paid and filed. */
export function issueStatements({ store }: World, organizationId: string, now: Date): void {
  for (const statement of store.billingStatements.list(organizationId)) {
    const { billingPeriod, status } = statement;
    // Comparing as text works because the year comes first and months have two digits. The current
    // month stays open, and issued statements are left alone, which makes repeated calls harmless.
    if (status !== "open" || billingPeriod >= monthOf(now)) continue;
    const [year = 0, month = 0] = billingPeriod.split("-").map(Number);
    // Date.UTC counts months from 0 while the period counts from 1, so this is the first day of
    // the following month: 2025-12 gives 1 January 2026, 08:00 UTC.
    const issuedAt = new Date(Date.UTC(year, month, 1, 8));
    statement.status = "issued";
    statement.statementNumber = `TS-${billingPeriod}-0117`;
    statement.issuedAt = statement.updatedAt = timestampFromDate(issuedAt);
    // Counted from the issue date and not from now, so a late run gives the same due date.
    statement.dueAt = timestampFromDate(new Date(issuedAt.getTime() + TERM_DAYS * 86_400_000));
    // Creating a whole statement turns the plain object into a proper nested message, which is
    // then moved over.
    const { fundingInstructions } = create(BillingStatementSchema, {
      fundingInstructions: { ...PLATFORM_ACCOUNT, reference: statement.statementNumber },
    });
    statement.fundingInstructions = fundingInstructions;
  }
}
