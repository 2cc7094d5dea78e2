/*
 * The table of reward campaigns that the emulator offers, each with a period counted in days.
 * missionsOf picks the entries whose organizationTypes hold the workspace's type, turns the days
 * into dates and sets the workspace's completed orders against the tiers. Nothing here depends on
 * a workspace or on the clock: the list is built once, when the module loads, and progress is
 * worked out elsewhere.
 */
import { create } from "@bufbuild/protobuf";
import { RewardType } from "#sdk/gen/admin/v1/admin_pb";
import { OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { type MissionCampaign, MissionCampaignSchema } from "#sdk/gen/promotions/v1/missions_pb";

/** A campaign with its time, in days from the day on which the platform began. */
export type RunningCampaign = {
  campaign: MissionCampaign;
  /**
   * May be negative. With -30, orders from the thirty days before the platform began can count as
   * well.
   */
  fromDay: number;
  /**
   * The last day belongs to the period: missionOf passes 23 and 59 along with it, where fromDay
   * gets 0. With -31 a campaign is over from the start.
   */
  toDay: number;
  /** Workspaces take part when somebody says so; otherwise with their first order that counts. */
  isJoined?: boolean;
  /** Nobody new can take part. */
  isFull?: boolean;
};

const { MARKETPLACE, FLEET_INTERNAL } = OrderOrigin;
const { CASH_PAYOUT, DISCOUNT_AMOUNT, DISCOUNT_PERCENT } = RewardType;

/**
 * Turns pairs into tiers: [5, 40] of "winter-routes" becomes id "winter-routes-5" with 4000n
 * cents. Order counts must differ within a campaign, because the id becomes part of the reward's
 * id. The product must be a whole number, or BigInt throws: 1.1 * 100 is slightly more than 110.
 */
const tiers = (campaignId: string, steps: readonly (readonly [orderCount: number, euros: number])[]) =>
  steps.map(([orderCount, euros]) => ({
    id: `${campaignId}-${orderCount}`,
    orderCount,
    amountCents: BigInt(euros * 100),
  }));

/**
 * Missions are listed in this order. Tiers must rise, since the last one decides when a mission is
 * complete. Ids must be unique and stay as they are: the keys for joining and for rewards contain
 * them.
 */
export const CAMPAIGNS: readonly RunningCampaign[] = [
  {
    fromDay: -30,
    toDay: 17,
    campaign: create(MissionCampaignSchema, {
      id: "winter-routes",
      titleEn: "Winter on the road",
      titleDe: "Winter auf der Straße",
      organizationTypes: ["driver"],
      rewardType: CASH_PAYOUT,
      tiers: tiers("winter-routes", [
        [5, 40],
        [10, 60],
        [25, 120],
      ]),
      minimumTransportCents: 3000n,
      orderOrigins: [MARKETPLACE],
    }),
  },
  {
    fromDay: -2,
    toDay: 12,
    isJoined: true,
    campaign: create(MissionCampaignSchema, {
      id: "early-bird",
      titleEn: "Five in two weeks",
      titleDe: "Fünf in zwei Wochen",
      organizationTypes: ["driver"],
      rewardType: CASH_PAYOUT,
      tiers: tiers("early-bird", [[5, 25]]),
      minimumTransportCents: 3000n,
      orderOrigins: [MARKETPLACE],
    }),
  },
  {
    fromDay: -30,
    toDay: 45,
    campaign: create(MissionCampaignSchema, {
      id: "team-goal",
      titleEn: "Team goal of the quarter",
      titleDe: "Teamziel des Quartals",
      organizationTypes: ["fleet"],
      rewardType: CASH_PAYOUT,
      tiers: tiers("team-goal", [
        [25, 100],
        [100, 250],
        [200, 600],
      ]),
      minimumTransportCents: 4000n,
      orderOrigins: [MARKETPLACE, FLEET_INTERNAL],
    }),
  },
  {
    fromDay: -60,
    toDay: 30,
    campaign: create(MissionCampaignSchema, {
      id: "regular-customer",
      titleEn: "Book more, pay less",
      titleDe: "Mehr buchen, weniger zahlen",
      organizationTypes: ["personal", "business"],
      rewardType: DISCOUNT_AMOUNT,
      tiers: tiers("regular-customer", [
        [3, 10],
        [10, 25],
        [60, 80],
      ]),
      minimumTransportCents: 4000n,
      rewardMinimumBookingCents: 8000n,
      rewardValidDays: 60,
      orderOrigins: [MARKETPLACE],
    }),
  },
  {
    fromDay: -60,
    toDay: 60,
    campaign: create(MissionCampaignSchema, {
      id: "welcome",
      titleEn: "20% off your first transport",
      titleDe: "20 % auf deinen ersten Transport",
      organizationTypes: ["personal", "business"],
      rewardType: DISCOUNT_PERCENT,
      welcomePercent: 20,
      welcomeMaximumDiscountCents: 2500n,
      minimumTransportCents: 5000n,
      orderOrigins: [MARKETPLACE],
    }),
  },
  {
    fromDay: -90,
    toDay: -31,
    isFull: true,
    campaign: create(MissionCampaignSchema, {
      id: "autumn-routes",
      titleEn: "Autumn on the road",
      titleDe: "Herbst auf der Straße",
      organizationTypes: ["driver", "fleet"],
      rewardType: CASH_PAYOUT,
      tiers: tiers("autumn-routes", [[10, 50]]),
      minimumTransportCents: 3000n,
      orderOrigins: [MARKETPLACE],
    }),
  },
];
