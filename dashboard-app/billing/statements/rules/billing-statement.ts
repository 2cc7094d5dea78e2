/*
 * Turns stored billing records into plain values and judges how far a statement is paid. Both
 * converters send amounts through exactCents and indispensable times through requiredTime, so a
 * record converts completely or throws an error that names the field. The payment rules work on
 * converted values and read no clock: the caller hands in the current day.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { DISPLAY_TIME_ZONE, formatZonedDateKey } from "#app/runtime";
import type {
  StatementFundingInstructions,
  BillingStatementLine as StoredLine,
  BillingStatement as StoredStatement,
} from "#sdk/gen/payments/v1/invoicing_pb";

/** What a business owes for the orders of one month. Times are ISO texts. */
export type BillingStatement = {
  id: string;
  /** "open" while the period runs. */
  status: string;
  statementNumber: string;
  issuedAt: string | null;
  /**
   * Null if none is stored; the date check then leaves the statement "due".
   */
  dueAt: string | null;
  paidAt: string | null;
  amountReceivedCents: number;
  /** "sepa_debit"; everything else is a bank transfer. */
  paymentMethodKind: string;
  fundingInstructions: StatementFundingInstructions | undefined;
  organizationId: string;
  /** As in 2026-03. */
  billingPeriod: string;
  currency: string;
  totalAmountCents: number;
  lineCount: number;
  createdAt: string;
  updatedAt: string;
};

/** One order on a statement. */
export type BillingStatementLine = {
  id: string;
  statementId: string;
  orderId: string;
  billingPeriod: string;
  completedAt: string;
  currency: string;
  fareTotalCents: number;
  extrasTotalCents: number;
  feeTotalCents: number;
  discountTotalCents: number;
  taxTotalCents: number;
  tipTotalCents: number;
  totalAmountCents: number;
  promoCode: string | null;
  expenseCode: string | null;
  projectCode: string | null;
  expenseMemo: string | null;
};

/** How far a statement is paid; "unknown" for what this version has never heard of. */
export type StatementPaymentState = "open" | "paid" | "review" | "void" | "overdue" | "due" | "unknown";

/**
 * Stored cents are bigint, while the app computes with number. Above 2^53 − 1 neighbouring
 * integers collapse, as 9007199254740993n would become 9007199254740992, so such a value throws
 * rather than show a wrong amount. Negative values pass.
 */
function exactCents(value: bigint, field: string): number {
  const cents = Number(value);
  if (!Number.isSafeInteger(cents)) throw new Error(`Invalid ${field}`);
  return cents;
}

/**
 * The text is in UTC and exact to the millisecond; an absent time gives null.
 */
const timeOf = (time: Timestamp | undefined) => (time ? timestampDate(time).toISOString() : null);

function requiredTime(time: Timestamp | undefined, field: string): string {
  const text = timeOf(time);
  if (text === null) throw new Error(`Missing ${field}`);
  return text;
}

/**
 * An empty status becomes "open", so statementPaymentState does not report it as "unknown".
 */
export function toBillingStatement(stored: StoredStatement): BillingStatement {
  const { id, statementNumber, paymentMethodKind, fundingInstructions, organizationId } = stored;
  const { billingPeriod, currency, lineCount } = stored;
  return {
    id,
    status: stored.status || "open",
    statementNumber,
    issuedAt: timeOf(stored.issuedAt),
    dueAt: timeOf(stored.dueAt),
    paidAt: timeOf(stored.paidAt),
    amountReceivedCents: exactCents(stored.amountReceivedCents, "amount_received_cents"),
    paymentMethodKind,
    fundingInstructions,
    organizationId,
    billingPeriod,
    currency,
    totalAmountCents: exactCents(stored.totalAmountCents, "total_amount_cents"),
    lineCount,
    createdAt: requiredTime(stored.createdAt, "created_at"),
    updatedAt: requiredTime(stored.updatedAt, "updated_at"),
  };
}

/**
 * Empty codes and an empty memo become null, so that readers need to test for one kind of absence.
 */
export function toBillingStatementLine(stored: StoredLine): BillingStatementLine {
  const { id, statementId, orderId, billingPeriod, currency } = stored;
  return {
    id,
    statementId,
    orderId,
    billingPeriod,
    completedAt: requiredTime(stored.completedAt, "completed_at"),
    currency,
    fareTotalCents: exactCents(stored.fareTotalCents, "fare_total_cents"),
    extrasTotalCents: exactCents(stored.extrasTotalCents, "extras_total_cents"),
    feeTotalCents: exactCents(stored.feeTotalCents, "fee_total_cents"),
    discountTotalCents: exactCents(stored.discountTotalCents, "discount_total_cents"),
    taxTotalCents: exactCents(stored.taxTotalCents, "tax_total_cents"),
    tipTotalCents: exactCents(stored.tipTotalCents, "tip_total_cents"),
    totalAmountCents: exactCents(stored.totalAmountCents, "total_amount_cents"),
    promoCode: stored.promoCode || null,
    expenseCode: stored.expenseCode || null,
    projectCode: stored.projectCode || null,
    expenseMemo: stored.expenseMemo || null,
  };
}

/** How far a statement is paid on a day such as "2026-03-31". It can be paid in time until the due day ends. */
export function statementPaymentState(
  { status, dueAt, paidAt }: Pick<BillingStatement, "status" | "dueAt" | "paidAt">,
  today: string,
): StatementPaymentState {
  // The order of these checks matters. These three states win even over a payment date: a void
  // statement with paidAt stays void.
  if (status === "open" || status === "review" || status === "void") return status;
  // A payment date settles every status that gets this far, even one unknown here. It must come
  // before the overdue check, or a statement paid late would stay overdue.
  if (status === "paid" || paidAt) return "paid";
  if (status === "overdue") return "overdue";
  if (status !== "issued" && status !== "due") return "unknown";
  // Days are compared as text, which works because year-month-day sorts by date. In a zone two
  // hours ahead of UTC, a due time of 2026-04-09T22:30Z gives 2026-04-10, which is not less than a
  // today of 2026-04-10, so the statement is still due.
  return dueAt && formatZonedDateKey(new Date(dueAt), DISPLAY_TIME_ZONE) < today ? "overdue" : "due";
}

/** Never below zero: who paid too much owes nothing. */
export const remainingCents = ({ totalAmountCents, amountReceivedCents }: BillingStatement) =>
  Math.max(0, totalAmountCents - amountReceivedCents);
