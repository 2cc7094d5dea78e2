/*
 * Defines the payout shapes the dashboard displays and converts provider messages into them. Texts
 * outside the known lists become "unknown", so a new provider value does not break the page,
 * whereas unsuitable amounts and details of another payout throw. toPayoutDetailView checks its
 * answer first and then builds on toPayoutView for the fields both views share.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { GetPayoutDetailsResponse, Payout } from "#sdk/gen/payments/v1/payout_pb";

/** What the list can be narrowed to, in the order of the menu. */
export const PAYOUT_STATUS_FILTERS = [
  "all",
  "pending",
  "in_transit",
  "paid",
  "failed",
  "returned",
  "canceled",
] as const;
export type PayoutStatusFilter = (typeof PAYOUT_STATUS_FILTERS)[number];
export const DEFAULT_PAYOUT_FILTER: PayoutStatusFilter = "all";

/**
 * "returned" is not among them, since toPayoutView derives it from the failure code; a raw status
 * "returned" would come out as "unknown".
 */
const PROVIDER_STATUSES = ["pending", "in_transit", "paid", "failed", "canceled"] as const;
const PAYOUT_METHODS = ["standard", "instant"] as const;
export const PAYOUT_EVENT_KINDS = [
  "recorded",
  "prepared",
  "exported",
  "paid_confirmed",
  "rejected_confirmed",
  "returned_confirmed",
  "status_observed",
] as const;

export type PayoutStatus = (typeof PROVIDER_STATUSES)[number] | "returned" | "unknown";

export type PayoutView = {
  id: string;
  amountCents: number;
  /** In capitals. */
  currency: string;
  createdAt: Date;
  status: PayoutStatus;
};

export type PayoutDetailView = PayoutView & {
  feeCents: number;
  method: (typeof PAYOUT_METHODS)[number] | "unknown";
  /**
   * Null when the answer carries no last4, even if the holder is known.
   */
  destination: { holder: string; mask: string } | null;
  /** The text on the bank statement. */
  remittance: string;
  historyIncomplete: boolean;
  events: { kind: (typeof PAYOUT_EVENT_KINDS)[number] | "unknown"; recordedAt: Date | null }[];
};

/**
 * Matches exactly, including case: "paid" stays "paid", while "Paid" and "on_hold" become
 * "unknown".
 */
const oneOf = <Value extends string>(values: readonly Value[], value: string): Value | "unknown" =>
  values.find((known) => known === value) ?? "unknown";

/**
 * Created is taken as seconds and Date counts milliseconds, hence the factor: 60 becomes 60,000,
 * one minute after the epoch.
 */
export function toPayoutView({ payoutId, amountCents, currency, created, status, failureCode }: Payout): PayoutView {
  // A number holds whole cents exactly only up to 2 to the power of 53, less one. 5_000n passes;
  // anything beyond throws rather than risk showing a rounded sum.
  const amount = Number(amountCents);
  if (!Number.isSafeInteger(amount)) throw new Error("Payout amount exceeds display precision");
  return {
    id: payoutId,
    amountCents: amount,
    currency: currency.toUpperCase(),
    createdAt: new Date(Number(created) * 1000),
    // The provider calls it failed when the bank sends money back.
    status: failureCode === "bank_returned" ? "returned" : oneOf(PROVIDER_STATUSES, status),
  };
}

/** A payout with its way to the bank; fails when the answer is about another one. */
export function toPayoutDetailView(answer: GetPayoutDetailsResponse, payoutId: string): PayoutDetailView {
  const { payout, destination, netApplicationFeeCents, remittance, historyIncomplete, events } = answer;
  if (!payout) throw new Error("Missing payout details");
  if (payout.payoutId !== payoutId) throw new Error("Payout identity mismatch");
  // A fee of zero is valid, -1n is not.
  const feeCents = Number(netApplicationFeeCents);
  if (!Number.isSafeInteger(feeCents) || feeCents < 0) throw new Error("Invalid payout fee");
  // Country "DE" and last4 "1234" give the mask "DE •••• 1234". Spreading toPayoutView also brings
  // in its amount check, so this can still throw.
  return {
    ...toPayoutView(payout),
    feeCents,
    method: oneOf(PAYOUT_METHODS, payout.method),
    destination: destination?.last4
      ? { holder: destination.accountHolderName, mask: `${destination.country} •••• ${destination.last4}` }
      : null,
    remittance,
    historyIncomplete,
    events: events.map(({ kind, recordedAt }) => ({
      kind: oneOf(PAYOUT_EVENT_KINDS, kind),
      recordedAt: recordedAt ? timestampDate(recordedAt) : null,
    })),
  };
}
