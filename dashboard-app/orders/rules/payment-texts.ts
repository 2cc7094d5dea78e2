/*
 * Chooses the texts and badge tones that describe earnings and payments. Most of it only maps a
 * kind or status to a translation key or tone; settlementPaymentLine also translates and puts the
 * line together.
 */
import type { useTranslations } from "#ui/environment";
import type { OfferEarningsKind } from "./offer-earnings";
import type { PaymentDisplayStatus } from "./order-payment";
import type { SettlementReceipt } from "./settlement-receipt";

/** Keys of the `fleetDispatch.orderCard` texts. */
export function earningsLabelKey(kind: OfferEarningsKind) {
  if (kind === "fleetExpected") return "expectedFleetEarnings";
  if (kind === "fleetEarned") return "fleetEarnings";
  // Kinds not named here count as expected earnings, so a new kind reads as a forecast until it is
  // added.
  return kind === "earned" || kind === "fixed" ? "earnings" : "expectedEarnings";
}

export type PaymentBadgeTone = "positive" | "warning" | "negative" | "neutral";

const badgeTones: Partial<Record<PaymentDisplayStatus, PaymentBadgeTone>> = {
  open: "warning",
  pending: "warning",
  requiresAction: "warning",
  paid: "positive",
  succeeded: "positive",
  failed: "negative",
  cancelled: "negative",
};

/**
 * A missing status and one without an entry in badgeTones both end up neutral.
 */
export const paymentStatusBadgeTone = (status: PaymentDisplayStatus | undefined): PaymentBadgeTone =>
  (status && badgeTones[status]) ?? "neutral";

const cashPointKeys = {
  pickup: "headline.cashAtPickup",
  dropoff: "headline.cashAtDropoff",
  stop: "headline.cashAtStop",
  unknown: "headline.cashCollection",
} as const;

/** How an order is paid, in one line: "Paid with Visa", "Cash at stop 3". */
export function settlementPaymentLine(
  { cash }: Pick<SettlementReceipt, "cash">,
  methodLabel: string,
  t: ReturnType<typeof useTranslations<"orderSettlement">>,
): string {
  // Without cash to collect, the method's label completes the sentence; with cash, the label is
  // not used.
  if (!cash) return `${t("headline.paidWith")} ${methodLabel}`;
  const place = t(cashPointKeys[cash.point]);
  return cash.point === "stop" ? `${place} ${cash.stopNumber}` : place;
}
