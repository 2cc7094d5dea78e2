/*
 * Turns missions and rewards from the service into plain values for display, with money formatted
 * and timestamps as dates. missionView sorts the tiers and derives target, percentage and reward
 * from them, and the other helpers work on its result. The functions hold no state and leave their
 * input unchanged.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { formatMoney } from "#app/runtime";
import { RewardType } from "#sdk/gen/admin/v1/admin_pb";
import { OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import type { Mission, MissionReward } from "#sdk/gen/promotions/v1/missions_pb";

type Money = { cents: bigint; currency: string; locale: string };
/**
 * An empty currency counts as EUR.
 */
const amountOf = ({ cents, currency, locale }: Money) =>
  formatMoney(cents, currency || "EUR", locale, { digits: "auto" });

export type MissionTierView = {
  id: string;
  orderCount: number;
  amount: string;
  reached: boolean;
  reward: MissionReward | undefined;
};

/** A mission as people read it; none for one without a campaign. */
export function missionView(mission: Mission, locale: string, organizationType?: string) {
  const { campaign, qualifiedOrderCount: qualified } = mission;
  if (!campaign) return undefined;
  const money = (cents: bigint) => amountOf({ cents, currency: campaign.currency, locale });
  // toSorted copies, so the campaign keeps its own order. The ascending order matters below: the
  // first tier beyond the count is the next one, the last is the highest, and tierFills measures
  // from one to the following.
  const tiers = campaign.tiers
    .toSorted((a, b) => a.orderCount - b.orderCount)
    .map(
      ({ id, orderCount, amountCents }): MissionTierView => ({
        id,
        orderCount,
        amount: money(amountCents),
        reached: qualified >= orderCount,
        reward: mission.rewards.find(({ tierId }) => tierId === id),
      }),
    );
  // Strictly greater, the counterpart of `reached`: at exactly 10 orders the tier of 10 is reached
  // and the search moves on. With tiers of 5, 10 and 20, 7 orders give a target of 10 and 70
  // percent; 20 orders find no next tier, so the target stays 20.
  const next = tiers.find(({ orderCount }) => orderCount > qualified);
  const target = (next ?? tiers.at(-1))?.orderCount ?? 0;
  const addressed = campaign.organizationTypes;
  // fleetReward checks the length because `every` is true for an empty list. nextReward falls back
  // to the welcome's maximum discount when no tier is next. A German locale without a German title
  // gets the English one.
  return {
    campaignId: campaign.id,
    title: locale.startsWith("de") && campaign.titleDe ? campaign.titleDe : campaign.titleEn,
    status: mission.status,
    fleetReward: organizationType
      ? organizationType === "fleet" && addressed.includes("fleet")
      : addressed.length > 0 && addressed.every((type) => type === "fleet"),
    cashReward: campaign.rewardType === RewardType.CASH_PAYOUT,
    welcome: campaign.welcomePercent > 0,
    welcomePercent: campaign.welcomePercent,
    tiers,
    target,
    nextReward: next?.amount ?? money(campaign.welcomeMaximumDiscountCents),
    qualified,
    pending: mission.pendingOrderCount,
    percent: target === 0 ? 0 : Math.min(100, Math.max(0, (qualified / target) * 100)),
    endsAt: mission.periodEndsAt && timestampDate(mission.periodEndsAt),
    canJoin: mission.canJoin,
    minimumTransport: money(campaign.minimumTransportCents),
    minimumBooking: money(campaign.rewardMinimumBookingCents),
    validDays: campaign.rewardValidDays,
    origins: campaign.orderOrigins,
  };
}
export type MissionView = NonNullable<ReturnType<typeof missionView>>;

export const isMissionOpen = ({ status }: Pick<MissionView, "status">): boolean =>
  status === "available" || status === "active";

/** It begins by itself, with the next order that counts. */
export const startsAutomatically = ({ status, canJoin }: Pick<MissionView, "status" | "canJoin">): boolean =>
  status === "available" && !canJoin;

/**
 * Only an open welcome ranks 0; one that is over ranks 2 with the rest. Equal ranks keep their
 * order, since the sort is stable.
 */
const rankOf = (view: MissionView) => (isMissionOpen(view) ? (view.welcome ? 0 : 1) : 2);

/** What can still be earned comes first, the welcome before everything. */
export const rankedMissions = (views: readonly MissionView[]): MissionView[] =>
  views.toSorted((a, b) => rankOf(a) - rankOf(b));

/** Which orders count in a fleet, as a key of the missions' texts. */
export function missionOriginRule(origins: readonly OrderOrigin[]) {
  // Other origins are ignored. If neither of these two is present the result is undefined and no
  // rule is named.
  const marketplace = origins.includes(OrderOrigin.MARKETPLACE);
  const internal = origins.includes(OrderOrigin.FLEET_INTERNAL);
  if (marketplace && internal) return "marketplaceAndInternal" as const;
  if (marketplace) return "onlyMarketplace" as const;
  return internal ? ("onlyInternal" as const) : undefined;
}

/** How far each step towards a reward is filled, from 0 to 1. */
export const tierFills = (tiers: readonly Pick<MissionTierView, "orderCount">[], qualified: number): number[] =>
  tiers.map(({ orderCount }, index) => {
    // The first step starts from 0.
    const previous = tiers[index - 1]?.orderCount ?? 0;
    // With tiers at 5 and 10, 7 orders give (7 - 5) / (10 - 5) = 0.4 for the second step.
    const share = (qualified - previous) / (orderCount - previous);
    // Two tiers with the same count divide by zero. Exactly at that count this is 0 / 0, which is
    // NaN and counts as full; below or above it the infinite share is clamped to 0 or 1.
    return Number.isNaN(share) ? 1 : Math.min(1, Math.max(0, share));
  });

/** A reward that was earned, as people read it. */
export function rewardView(reward: MissionReward, locale: string) {
  const { amountCents, minimumBookingCents, currency, rewardType, status, expiresAt } = reward;
  // Only an available discount is spendable; a cash payout is not, whatever its status.
  return {
    id: reward.id,
    amount: amountOf({ cents: amountCents, currency, locale }),
    minimumBooking: amountOf({ cents: minimumBookingCents, currency, locale }),
    cash: rewardType === RewardType.CASH_PAYOUT,
    status,
    expiresAt: expiresAt && timestampDate(expiresAt),
    spendable: status === "available" && rewardType === RewardType.DISCOUNT_AMOUNT,
  };
}
export type RewardView = ReturnType<typeof rewardView>;
