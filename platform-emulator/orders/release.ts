/*
 * Works out what it costs a fleet to hand back an order it had taken, and books that cost.
 * releaseConsequence only reads the order, the clock and the late mark. acceptRelease computes the
 * consequence again, compares it with the one the fleet has seen, and only then files the release,
 * debits a fee and sets the late mark. returnToMarketplace clears the claim, from which the other
 * two take the organization and the claim time, so they need the order as it was before.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  CancellationFeeOutcome,
  CancellationFeeReason,
  type Order,
  OrderTrackingStage,
  type ReleaseConsequence,
  ReleaseConsequenceSchema,
  ReleaseFeeBasis,
} from "#sdk/gen/orders/v1/order_pb";
import { EarningsEntryType } from "#sdk/gen/payments/v1/payments_common_pb";
import type { Backend } from "../backend";
import { recordActivity } from "../payments/carrier-earnings";
import { refusal } from "../rpc/refusal";
import { settlementOf } from "./settlement";

/** So long before the pickup a fleet gives an order back for nothing. */
const FREE_MS = 4 * 3_600_000;
/** And so long after it took it. */
const REGRET_MS = 3 * 60_000;
/**
 * The fee is held between these two bounds, so even an order with zero earnings costs the minimum
 * once a fee is charged.
 */
const MINIMUM_CENTS = 500n;
const MAXIMUM_CENTS = 10_000n;

/** An accepted order that a fleet has given back. */
export type Release = {
  orderId: string;
  driverId: string;
  driverName: string;
  releasedAt: string;
  /**
   * Zero for a free release and for one that only earned a warning.
   */
  feeCents: number;
  isNoShow?: boolean;
};

export const releasesKey = (organizationId: string) => `releases/${organizationId}`;

/**
 * Only the presence of this key counts, not its value. Nothing here removes it, so the one warning
 * is used up for good.
 */
const lateReleasesKey = (organizationId: string) => `late-releases/${organizationId}`;

/** Others can have an order that a fleet had taken. */
export function returnToMarketplace(draft: Order): void {
  draft.status = OrderStatus.PENDING;
  draft.trackingStage = OrderTrackingStage.FINDING_DRIVER;
  draft.marketplaceClaim = undefined;
}

/** What giving an order back costs its fleet now. Being late is forgiven once. */
export function releaseConsequence({ store, clock }: Backend, order: Order): ReleaseConsequence {
  const { FREE, CHARGED, WARNING } = CancellationFeeOutcome;
  const { JUST_ACCEPTED, BEFORE_WINDOW, SHORT_NOTICE, AT_PICKUP } = CancellationFeeReason;
  const now = clock.now().getTime();
  const answer = (consequence: MessageInitShape<typeof ReleaseConsequenceSchema>) =>
    create(ReleaseConsequenceSchema, consequence);
  const at = (ms: number) => timestampFromDate(new Date(ms));

  // An order without a stored settlement gets one computed here, so the fee has a basis in both
  // cases.
  const { summary, currency } = order.settlement ?? settlementOf(order);
  const earnings = summary?.netCents ?? 0n;
  const money = (amountCents: bigint) => ({ amountCents, currency });
  // The bigint division drops fractions of a cent: 2,000 bps of 12,347 cents give 2,469. Of 2,000
  // cents they give 400, which is raised to 500.
  const feeOf = (bps: number) => {
    const share = (earnings * BigInt(bps)) / 10_000n;
    return money(share < MINIMUM_CENTS ? MINIMUM_CENTS : share > MAXIMUM_CENTS ? MAXIMUM_CENTS : share);
  };
  const charged = (reason: CancellationFeeReason, feeBps: number) =>
    answer({
      outcome: CHARGED,
      reason,
      fee: feeOf(feeBps),
      feeBps,
      feeBasis: money(earnings),
      feeBasisKind: ReleaseFeeBasis.CARRIER_PRICE,
      minimumFee: money(MINIMUM_CENTS),
      maximumFee: money(MAXIMUM_CENTS),
    });

  // Tested before the free cases, so a driver at the pickup costs half the earnings even within
  // the three minutes after the claim. Earnings of 30,000 cents give 15,000, cut to 10,000.
  if (order.trackingStage === OrderTrackingStage.AT_PICKUP) return charged(AT_PICKUP, 5_000);
  const claimedAt = order.marketplaceClaim?.claimedAt;
  // Without a claim time this is 0, which lies in the past, and the next rule decides.
  const regretUntil = claimedAt ? timestampMs(claimedAt) + REGRET_MS : 0;
  if (regretUntil > now) return answer({ outcome: FREE, reason: JUST_ACCEPTED, freeUntil: at(regretUntil) });
  // A pickup at 14:00 is free to give back until 10:00. At 10:00 sharp the comparison fails and
  // short notice begins.
  const freeUntil = Date.parse(order.scheduledTime) - FREE_MS;
  if (freeUntil > now) {
    return answer({ outcome: FREE, reason: BEFORE_WINDOW, freeUntil: at(freeUntil), feeFrom: at(freeUntil) });
  }
  // The first short notice brings a warning whose price stands in nextTimeFee, not in fee, so
  // acceptRelease debits nothing for it.
  const wasLateBefore = store.values.has(lateReleasesKey(order.marketplaceClaim?.organizationId ?? ""));
  if (wasLateBefore) return charged(SHORT_NOTICE, 2_000);
  return answer({ outcome: WARNING, reason: SHORT_NOTICE, nextTimeFee: feeOf(2_000) });
}

/** A fleet gives an order back only for what it has seen. */
export function acceptRelease(backend: Backend, order: Order, accepted: ReleaseConsequence | undefined): void {
  const current = releaseConsequence(backend, order);
  // A missing fee counts as zero. The outcome is compared as well, because free and warning both
  // cost nothing: whoever saw "free" at 09:59 is refused at 10:00, when it has become a warning.
  // Without a seen consequence, only a release that costs nothing now goes through.
  const isAccepted =
    (accepted?.fee?.amountCents ?? 0n) === (current.fee?.amountCents ?? 0n) &&
    (!accepted || accepted.outcome === current.outcome);
  if (!isAccepted) {
    throw refusal(Code.FailedPrecondition, "RELEASE_CONSEQUENCE_CHANGED", "the release has other consequences now");
  }
  const { store, clock } = backend;
  const organizationId = order.marketplaceClaim?.organizationId ?? "";
  const at = clock.now();
  const feeCents = current.fee?.amountCents ?? 0n;
  const release: Release = {
    orderId: order.id,
    driverId: order.assignment?.driverUserId ?? "",
    driverName: order.assignment?.snapshotName ?? "",
    releasedAt: at.toISOString(),
    feeCents: Number(feeCents),
  };
  const releases = (store.values.get(releasesKey(organizationId)) as Release[] | undefined) ?? [];
  store.values.set(releasesKey(organizationId), [...releases, release]);
  if (feeCents > 0n) {
    recordActivity(store, organizationId, {
      id: `release-fee-${order.id}-${at.getTime()}`,
      kind: EarningsEntryType.CANCELLATION_FEE,
      amountCents: feeCents,
      direction: "debit",
      purpose: "reliability_cancellation_fee",
      at,
      orderId: order.id,
    });
  }
  // A warning sets the mark just as a charge does; that is what makes the next short notice cost
  // money.
  if (current.outcome !== CancellationFeeOutcome.FREE) {
    store.values.set(lateReleasesKey(organizationId), true);
  }
}
