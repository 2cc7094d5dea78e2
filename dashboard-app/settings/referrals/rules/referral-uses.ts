/*
 * Derives what the dashboard shows about referral uses and codes from the raw messages: a status,
 * dates, an order, totals and progress. rewardDelivery is the common ground, since status keys,
 * timings and the summary build on it and so agree on when a reward counts as delivered or
 * reversed. Progress towards the conditions is worked out separately, from the metrics alone. The
 * functions keep no state and leave the lists they are given unchanged.
 */
import { type Timestamp, timestampMs } from "@bufbuild/protobuf/wkt";
import {
  ReferralQualificationMetric as Metric,
  type ReferralCode,
  type ReferralCodeStats,
  type ReferralUse,
  ReferralRewardStatus as Reward,
  ReferralUseStatus as Status,
} from "#sdk/gen/referrals/v1/referrals_pb";

/** Where the reward for somebody is. */
export type RewardDelivery = "processing" | "delivered" | "reversed" | "none";

/**
 * Use status and reward status are read together, and the order of the checks matters: each line
 * relies on the cases that the earlier ones have taken out.
 */
export function rewardDelivery({ status, rewardStatus }: Pick<ReferralUse, "status" | "rewardStatus">): RewardDelivery {
  // Before approval, or after a rejection, the reward status has no say, not even PAID.
  if (status !== Status.APPROVED && status !== Status.REWARDED) return "none";
  if (rewardStatus === Reward.PAID) return "delivered";
  // A payment that failed is made again.
  if (rewardStatus === Reward.PENDING || rewardStatus === Reward.FAILED) return "processing";
  // An approved use whose reward is cancelled or unspecified has nothing on its way; its key then
  // comes from the use status, "approved".
  if (status === Status.APPROVED) return "none";
  // Only REWARDED is left here. Without a cancellation it counts as delivered, even if the reward
  // status is unspecified.
  return rewardStatus === Reward.CANCELLED ? "reversed" : "delivered";
}

export type ReferralUseStatusKey =
  "pending" | "registered" | "qualified" | "approved" | "rewarded" | "rejected" | "reversed";

/**
 * A status that is not listed, such as UNSPECIFIED, ends as "pending".
 */
const statusKeys = new Map<Status, ReferralUseStatusKey>([
  [Status.REGISTERED, "registered"],
  [Status.QUALIFIED, "qualified"],
  [Status.APPROVED, "approved"],
  [Status.REWARDED, "rewarded"],
  [Status.REJECTED, "rejected"],
]);

/**
 * The undefined for "none" is needed: it lets the lookup below go on to the use status.
 */
const deliveryKeys = { processing: "approved", delivered: "rewarded", reversed: "reversed", none: undefined } as const;

export const referralUseStatusKey = (use: ReferralUse | undefined): ReferralUseStatusKey =>
  use ? (deliveryKeys[rewardDelivery(use)] ?? statusKeys.get(use.status) ?? "pending") : "pending";

/** When somebody came as far as he is. */
export function referralUseChangedAt(use: ReferralUse): Timestamp | undefined {
  // A date may be missing, so each case walks back to the one before it. A REWARDED use with only
  // approvedAt and createdAt gives approvedAt.
  const { createdAt, registeredAt, qualifiedAt, approvedAt, rewardedAt, rejectedAt } = use;
  switch (use.status) {
    case Status.REWARDED:
      return rewardedAt ?? approvedAt ?? qualifiedAt ?? registeredAt ?? createdAt;
    case Status.APPROVED:
      return approvedAt ?? qualifiedAt ?? registeredAt ?? createdAt;
    case Status.QUALIFIED:
      return qualifiedAt ?? registeredAt ?? createdAt;
    // Skips the dates of registration and approval: without rejectedAt, only createdAt is left.
    case Status.REJECTED:
      return rejectedAt ?? createdAt;
    case Status.REGISTERED:
      return registeredAt ?? createdAt;
    default:
      return createdAt;
  }
}

/**
 * A missing time counts as 0, which puts its entry last in the newest-first orders below.
 */
const timeOf = (time: Timestamp | undefined) => (time ? timestampMs(time) : 0);

/** Who has moved last comes first. */
export const sortReferralUses = (uses: readonly ReferralUse[]): ReferralUse[] =>
  [...uses].sort((one, other) => timeOf(referralUseChangedAt(other)) - timeOf(referralUseChangedAt(one)));

/** The code that is shown and shared. */
export const latestReferralCode = (codes: readonly ReferralCode[]): ReferralCode | undefined =>
  [...codes].sort((one, other) => timeOf(other.createdAt) - timeOf(one.createdAt))[0];

export type ReferralTimingKind = "rewardExpected" | "rewardReversed" | "qualificationDeadline" | "trialEnds";

/** What happens when, for one who was invited. */
export function referralUseTimings(use: ReferralUse): { kind: ReferralTimingKind; at: Timestamp }[] {
  const delivery = rewardDelivery(use);
  // Gives a list of one entry or none, so that the spreads below leave out what does not apply.
  // The trial's end passes no condition and needs only its date.
  const timing = (kind: ReferralTimingKind, at: Timestamp | undefined, applies = true) =>
    at && applies ? [{ kind, at }] : [];
  return [
    ...timing("rewardExpected", use.expectedRewardDeliveryAt, delivery === "processing"),
    ...timing("rewardReversed", use.rewardCompensatedAt, delivery === "reversed"),
    ...timing("qualificationDeadline", use.qualificationDeadlineAt, use.status === Status.REGISTERED),
    ...timing("trialEnds", use.trialEndsAt),
  ];
}

type SummaryInput = {
  uses: readonly ReferralUse[];
  /**
   * Undefined as long as the platform's figures are not loaded; the listed uses are then counted
   * instead.
   */
  stats: ReferralCodeStats | undefined;
  code: Pick<ReferralCode, "usageCount"> | undefined;
  rewardCents: bigint;
};

/** How many came by a code, how far they are, and what it has earned. */
export function referralSummary({ uses, stats, code, rewardCents }: SummaryInput) {
  // Sees only the uses it is given, which may be fewer than there are.
  const count = (status: Status) => uses.filter((use) => use.status === status).length;
  // With ?? a 0 from the platform stands; only missing stats lead to counting.
  const registered = stats?.registeredUses ?? count(Status.REGISTERED);
  const qualifiedInvitees = stats?.qualifiedUses ?? count(Status.QUALIFIED);
  // Counts by delivery, not by status: a REWARDED use with a cancelled reward is left out, while
  // an APPROVED one that is already paid is included.
  const rewardedInvitees = stats?.rewardedUses ?? uses.filter((use) => rewardDelivery(use) === "delivered").length;
  return {
    invitees: Math.max(stats?.totalUses ?? 0, code?.usageCount ?? 0, uses.length),
    inProgressInvitees: registered + qualifiedInvitees,
    qualifiedInvitees,
    approvedInvitees: stats?.approvedUses ?? count(Status.APPROVED),
    rewardedInvitees,
    rejectedInvitees: stats?.rejectedUses ?? count(Status.REJECTED),
    earnedCents: BigInt(rewardedInvitees) * rewardCents,
  };
}

export type ReferralProgressKind = "orders" | "customers" | "orderVolume" | "invoices" | "firstOrder";

/**
 * Metrics that are not listed here are left out of the progress altogether.
 */
const progressKinds = new Map<Metric, ReferralProgressKind>([
  [Metric.PAID_COMPLETED_ORDER_COUNT, "orders"],
  [Metric.DISTINCT_CUSTOMER_COUNT, "customers"],
  [Metric.PAID_COMPLETED_ORDER_VOLUME_CENTS, "orderVolume"],
  [Metric.PAID_SUBSCRIPTION_INVOICE_COUNT, "invoices"],
  [Metric.FIRST_PAID_ORDER_AMOUNT_CENTS, "firstOrder"],
]);

export type ReferralProgressItem = {
  kind: ReferralProgressKind;
  /**
   * Lies between 0n and target, whatever the platform reported.
   */
  current: bigint;
  target: bigint;
  /** Only of amounts. */
  currency: string | undefined;
};

/** Neither less than nothing nor more than all. */
function clamp(value: bigint, highest: bigint): bigint {
  if (value < 0n) return 0n;
  return value > highest ? highest : value;
}

/** How much of the conditions is met; the slowest of them counts. */
export function referralProgressSummary({ progress }: Pick<ReferralUse, "progress">) {
  const items = progress.flatMap(({ kind: metric, currentValue, targetValue: target, currency }) => {
    const kind = progressKinds.get(metric);
    // Dropping targets of zero or less also keeps the division below from dividing by zero.
    if (!kind || target <= 0n) return [];
    // Without the limit, 12 of 10 would count as 120 percent and never equal its target, so
    // complete would stay false.
    const current = clamp(currentValue, target);
    // Only these two metrics are in cents; the others are plain counts and lose their currency.
    const isMoney = kind === "orderVolume" || kind === "firstOrder";
    return [{ kind, current, target, currency: isMoney ? currency.toUpperCase() || "EUR" : undefined }];
  });
  // null says that there is nothing to measure, which is not the same as 0 percent. Math.min
  // without values would give Infinity.
  if (items.length === 0) return null;
  // Division of bigints drops the fraction, 3n / 5n being 0n, hence the conversion. Rounding can
  // show 100 for 999 of 1000, so complete compares the exact values instead.
  const shares = items.map(({ current, target }) => Math.round((Number(current) / Number(target)) * 100));
  return {
    items: items satisfies ReferralProgressItem[],
    percent: Math.min(...shares),
    complete: items.every(({ current, target }) => current === target),
  };
}
