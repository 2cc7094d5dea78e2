import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { DISPLAY_TIME_ZONE, formatZonedDateKey, platformDate, refusedFor } from "#app/runtime";
import type { Money } from "#sdk/gen/common/v1/types_pb";
import {
  CancellationFeeOutcome,
  CancellationFeeSettlementStatus,
  type CancellationQuote,
  type OrderCancellation,
  OrderCancellationKind,
  PickupReadinessSignal,
} from "#sdk/gen/orders/v1/order_pb";

/** What the cancel dialog says about the fee; without a text it says its general one. Keys of `orderCancellation`. */
export type CancellationFeeNotice = {
  fee?: Money;
  bodyKey?:
    | "feeOnTheWayBody"
    | "feeAtPickupBody"
    | "feePickupSoonBody"
    | "waivedUnreachableBody"
    | "waivedEvidenceUnavailableBody"
    | "waivedLateBody";
};

export function cancellationFeeNotice(quote: CancellationQuote | null | undefined): CancellationFeeNotice {
  if (quote?.outcome === CancellationFeeOutcome.CHARGED && quote.fee && quote.fee.amountCents > 0n) {
    return { fee: quote.fee, bodyKey: chargedBody(quote.reason) };
  }
  return quote?.outcome === CancellationFeeOutcome.WAIVED ? { bodyKey: waivedBody(quote.reason) } : {};
}

function chargedBody(reason: PickupReadinessSignal) {
  if (reason === PickupReadinessSignal.DRIVER_ON_THE_WAY) return "feeOnTheWayBody";
  return reason === PickupReadinessSignal.DRIVER_AT_PICKUP ? "feeAtPickupBody" : "feePickupSoonBody";
}

function waivedBody(reason: PickupReadinessSignal) {
  if (reason === PickupReadinessSignal.DRIVER_UNREACHABLE) return "waivedUnreachableBody";
  return reason === PickupReadinessSignal.EVIDENCE_UNAVAILABLE ? "waivedEvidenceUnavailableBody" : "waivedLateBody";
}

/**
 * Until when cancelling costs nothing: a time today, or a day and a time. For customers who think about cancelling.
 * @public
 */
export function freeCancellationUntilLabel(
  quote: CancellationQuote | null | undefined,
  locale: string,
  now: Date = platformDate(),
): string | undefined {
  if (quote?.outcome !== CancellationFeeOutcome.FREE || !quote.freeUntil) return undefined;
  const until = timestampDate(quote.freeUntil);
  if (until <= now) return undefined;
  const timeZone = DISPLAY_TIME_ZONE;
  const isToday = formatZonedDateKey(until, timeZone) === formatZonedDateKey(now, timeZone);
  return new Intl.DateTimeFormat(locale, {
    timeZone,
    hour: "2-digit",
    minute: "2-digit",
    hourCycle: "h23",
    ...(!isToday && { day: "2-digit", month: "2-digit" }),
  }).format(until);
}

/** The fee is no longer the one that the user agreed to: he has to see the new one. */
export const isCancellationFeeChangedError = (error: unknown): boolean =>
  ConnectError.from(error).code === Code.Aborted || Boolean(refusedFor(error, "CANCELLATION_FEE_CHANGED"));

export function cancellationFeeSettlementKey(
  status: CancellationFeeSettlementStatus | undefined,
): "feeSettled" | "feeReview" | "feePending" {
  if (status === CancellationFeeSettlementStatus.SETTLED) return "feeSettled";
  return status === CancellationFeeSettlementStatus.MANUAL_ACTION_REQUIRED ? "feeReview" : "feePending";
}

/** The fee that a cancelled order has cost its customer. */
export function settledCancellationFee(cancellation: OrderCancellation | undefined): Money | undefined {
  const { kind, settlementAmount: fee } = cancellation ?? {};
  const isCustomers = kind === OrderCancellationKind.USER_CANCELLED || kind === OrderCancellationKind.CUSTOMER_NO_SHOW;
  return isCustomers && fee && fee.amountCents > 0n ? fee : undefined;
}
