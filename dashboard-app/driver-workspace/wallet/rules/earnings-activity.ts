/*
 * Turns a wallet activity into what the screen shows: a title, a status text and the rows that
 * explain an order's earnings, and names the weekday of a weekly payout. The functions are pure
 * and independent of each other. For titles, statuses and rows they return catalog keys and
 * amounts instead of finished text, so translation is left to the caller. Only the weekday is put
 * into words here, by Intl.
 */
import { parseEarningsBreakdown, referenceCode } from "#app/orders";
import { EarningsEntryType as Kind } from "#sdk/gen/payments/v1/payments_common_pb";
import type { EarningsActivity } from "#sdk/gen/payments/v1/wallet_pb";

/** A text in `earningsScreen`, and what is shown where the catalog lacks it. */
export type ActivityLabel = { key: ActivityLabelKey; fallback: string; reference?: string };

/**
 * The constant assertion keeps the keys as literal types, from which the union below is derived.
 * The unspecified entry also serves kinds that are not in this table.
 */
const labels = {
  [Kind.ORDER_EARNINGS]: ["activityOrderEarnings", "Order earnings"],
  [Kind.PAYOUT]: ["activityPayout", "Payout"],
  [Kind.INSTANT_PAYOUT_FEE]: ["activityInstantPayoutFee", "Instant payout fee"],
  [Kind.DEBT_PAYMENT]: ["activityDebtPayment", "Payment to Trovela"],
  [Kind.CANCELLATION_FEE]: ["activityCancellationFee", "Cancellation fee"],
  [Kind.CANCELLATION_FEE_REFUND]: ["activityCancellationFeeRefund", "Cancellation fee refunded"],
  [Kind.REPLACEMENT_BONUS]: ["activityReplacementBonus", "Bonus for stepping in"],
  [Kind.CASH_COLLECTION]: ["activityCashCollection", "Platform fee for cash order"],
  [Kind.ADJUSTMENT]: ["activityAdjustment", "Correction"],
  [Kind.UNSPECIFIED]: ["activityAdjustment", "Correction"],
} as const;

/**
 * The two added keys are not in the table because they depend on more than the kind of the entry.
 */
type ActivityLabelKey = (typeof labels)[Kind][0] | "activityInstantPayout" | "activityCancellationFeeOrder";

const isInstant = (method: string) => method.trim().toLowerCase() === "instant";

export function earningsActivityLabel({
  kind,
  payoutMethod,
  orderId,
}: Pick<EarningsActivity, "kind" | "payoutMethod" | "orderId">): ActivityLabel {
  if (kind === Kind.PAYOUT && isInstant(payoutMethod)) {
    return { key: "activityInstantPayout", fallback: "Instant payout" };
  }
  // Only cancellation fees ask for a reference. Without one they get the plain title from the
  // table.
  const reference = kind === Kind.CANCELLATION_FEE ? referenceCode(orderId) : undefined;
  if (reference) {
    return { key: "activityCancellationFeeOrder", fallback: `Cancellation fee #${reference}`, reference };
  }
  // A newer server can send an enum number that the generated code does not know. It then reads as
  // a correction instead of failing.
  const [key, fallback] = labels[kind] ?? labels[Kind.UNSPECIFIED];
  return { key, fallback };
}

/** The text in `earningsScreen` that says where the money is; nothing for states without one. */
export function activityStatusKey({
  manualBankPaymentStatus,
  effectiveStatus,
  status,
}: Pick<EarningsActivity, "manualBankPaymentStatus" | "effectiveStatus" | "status">) {
  // These two bank states go before the general status; any other value there is passed over.
  if (manualBankPaymentStatus === "paid") return "statusBankPaid";
  if (manualBankPaymentStatus === "awaiting_bank_payment") return "statusBankPending";
  // An empty effective status falls back to the plain one, which is why this tests for emptiness
  // and not just for null.
  switch ((effectiveStatus || status).toLowerCase()) {
    case "settled":
      return "statusAvailable";
    case "pending":
    case "reserved":
      return "statusPending";
    case "voided":
      return "statusVoid";
    default:
      return undefined;
  }
}

export type EarningsBreakdownRow = {
  key:
    | "breakdownGrossPaid"
    | "breakdownTip"
    | "breakdownCommission"
    | "breakdownNetEarnings"
    | "breakdownCustomerServiceFee";
  /**
   * Signed: the commission is negative, so the rows can be added up as they stand.
   */
  cents: bigint;
  /** Not part of the sum. */
  isInformational?: boolean;
};

/** How the price of an order became these earnings. A breakdown that does not add up says nothing. */
export function earningsBreakdownRows({
  kind,
  breakdown,
}: Pick<EarningsActivity, "kind" | "breakdown">): EarningsBreakdownRow[] {
  // Only orders and cash orders are explained; every other kind yields no rows.
  const parts =
    kind === Kind.ORDER_EARNINGS || kind === Kind.CASH_COLLECTION ? parseEarningsBreakdown(breakdown) : null;
  if (!parts) return [];
  const { transportCents, tipCents, commissionCents, earningsCents, customerFeeCents } = parts;
  // The order here is the order on screen. For example 7900 paid, no tip and a commission of 948
  // give 7900, -948 and 6952. Net earnings are shown even when they are zero.
  const rows: (EarningsBreakdownRow & { isShown: boolean })[] = [
    { key: "breakdownGrossPaid", cents: transportCents, isShown: transportCents > 0n },
    { key: "breakdownTip", cents: tipCents, isShown: tipCents > 0n },
    { key: "breakdownCommission", cents: -commissionCents, isShown: commissionCents > 0n },
    { key: "breakdownNetEarnings", cents: earningsCents, isShown: true },
    {
      key: "breakdownCustomerServiceFee",
      cents: customerFeeCents,
      isInformational: true,
      isShown: kind === Kind.CASH_COLLECTION && customerFeeCents > 0n,
    },
  ];
  // The flag only serves the filter and is taken off again, so callers get plain rows.
  return rows.filter(({ isShown }) => isShown).map(({ isShown: _, ...row }) => row);
}

/**
 * Has to begin with Sunday, because the index is added as days to the date below.
 */
const WEEKDAYS = ["sunday", "monday", "tuesday", "wednesday", "thursday", "friday", "saturday"];
const A_SUNDAY = Date.UTC(2026, 0, 4);
const DAY_MS = 86_400_000;

/** On which day of the week a driver is paid, in words; nothing when it is no day of the week. */
export function payoutWeekdayLabel(interval: string, weeklyDay: string, locale: string): string | undefined {
  const index = WEEKDAYS.indexOf(weeklyDay.trim().toLowerCase());
  if (interval.trim().toLowerCase() !== "weekly" || index < 0) return undefined;
  try {
    // Monday has index 1, which gives 5 January 2026 and in German "Montag". Without UTC, a device
    // west of Greenwich would name the day before.
    return new Intl.DateTimeFormat(locale, { weekday: "long", timeZone: "UTC" }).format(A_SUNDAY + index * DAY_MS);
  } catch {
    // Intl throws on a malformed locale; the label is then left out.
    return undefined;
  }
}
