/*
 * Works out the missions of one workspace from its completed orders and the campaign table. For
 * each campaign that fits, the period and the joining time decide which orders count, and payment
 * decides which of those qualify. Their number gives the status and the tiers reached, whose
 * rewards are stored on the way. Only the began-at time, the joining times and the rewards are
 * kept; the rest is derived on each call.
 */
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { RewardType } from "#sdk/gen/admin/v1/admin_pb";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import {
  type Mission,
  type MissionReward,
  MissionRewardSchema,
  MissionSchema,
} from "#sdk/gen/promotions/v1/missions_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { dayAt } from "../seed/days";
import { CAMPAIGNS, type RunningCampaign } from "./mission-campaigns";

/** After so long an order on an invoice counts as paid, and a reward in cash is paid out. */
export const SETTLED_MS = 2 * 86_400_000;
const DAY_MS = 86_400_000;

export type Workspace = Pick<Caller, "organizationId" | "organizationType">;

/**
 * Written by joinMission and read by missionOf, so both must build it here.
 */
export const joinKey = (campaignId: string, organizationId: string) => `mission-joined/${organizationId}/${campaignId}`;

/** The missions of a workspace as they stand now. Asking for them grants the rewards that were reached since. */
export function missionsOf({ store, clock }: Pick<Backend, "store" | "clock">, workspace: Workspace): Mission[] {
  // The first call stores the current time, and later calls read it back. All campaign periods are
  // measured from it, so it must not move once set.
  function beganAt(): Date {
    const key = "missions/began-at";
    const held = store.values.get(key);
    if (!held) store.values.set(key, clock.now().toISOString());
    return new Date(String(held ?? clock.now().toISOString()));
  }

  function ordersOf({ organizationId, organizationType }: Workspace): Order[] {
    // Carriers are credited for the orders assigned to them, other workspaces for those they
    // placed themselves.
    const isCarrier = organizationType === "fleet" || organizationType === "driver";
    return store.orders
      .list()
      .filter(
        (order) =>
          order.status === OrderStatus.COMPLETED &&
          (isCarrier ? order.assignment?.organizationId : order.organizationId) === organizationId,
      );
  }

  // An order without a payment counts as paid, since undefined is not PENDING. A pending one
  // counts only on a monthly invoice or inside a fleet, once more than two days have passed since
  // its last update.
  const isPaid = ({ billingMode, origin, payment, updatedAt }: Order) =>
    payment?.status !== PaymentStatus.PENDING ||
    // Invoices are written later; their orders count after a while.
    ((billingMode === "monthly_invoice" || origin === OrderOrigin.FLEET_INTERNAL) &&
      !!updatedAt &&
      clock.now().getTime() - timestampDate(updatedAt).getTime() > SETTLED_MS);

  function missionOf({ campaign, ...running }: RunningCampaign): Mission | undefined {
    const { organizationId } = workspace;
    const now = clock.now();
    const [from, to] = [dayAt(beganAt(), running.fromDay, 0), dayAt(beganAt(), running.toDay, 23, 59)];
    const own = ordersOf(workspace);
    const isWelcome = campaign.welcomePercent > 0;
    // The welcome is for those who have never booked.
    if (isWelcome && own.length > 0) return undefined;

    const joinedAt = store.values.get(joinKey(campaign.id, organizationId));
    // With joining, counting starts at the stored time, and undefined means not joined. Otherwise
    // it starts with the period.
    const since = running.isJoined ? (joinedAt ? new Date(String(joinedAt)) : undefined) : from;
    // The time of the last update stands for the completion. Both ends of the period are included,
    // and an order without a fare counts as 0 cents.
    const counting = own.filter(({ updatedAt, origin, fareTotal }) => {
      const at = updatedAt && timestampDate(updatedAt);
      return (
        at !== undefined &&
        since !== undefined &&
        at >= since &&
        at <= to &&
        campaign.orderOrigins.includes(origin) &&
        (fareTotal?.amountCents ?? 0n) >= campaign.minimumTransportCents
      );
    });
    const qualifiedOrderCount = counting.filter(isPaid).length;
    // Without joining, one counting order is enough, even if it is still unpaid.
    const takesPart = running.isJoined ? since !== undefined : counting.length > 0;
    const isOver = now > to;
    // Compares with the last tier: winter-routes is complete at 25 paid orders. The welcome has no
    // tiers, so the fallback 0 would make it complete at once; hence the first condition.
    const isComplete = !isWelcome && qualifiedOrderCount >= (campaign.tiers.at(-1)?.orderCount ?? 0);
    const openStatus = takesPart ? "active" : running.isFull ? "budget_exhausted" : "available";
    // Completion outranks the end of the period, so a finished mission stays "completed"
    // afterwards. The end in turn outranks "active" and "budget_exhausted".
    const status = takesPart && isComplete ? "completed" : isOver ? "expired" : openStatus;
    return create(MissionSchema, {
      participationId: takesPart ? `${campaign.id}-${organizationId}` : "",
      status,
      qualifiedOrderCount,
      pendingOrderCount: counting.length - qualifiedOrderCount,
      periodEndsAt: timestampFromDate(to),
      canJoin: running.isJoined === true && status === "available",
      rewards: takesPart ? earnRewards(campaign, organizationId, qualifiedOrderCount) : [],
      campaign,
    });
  }

  /** The rewards of a campaign; what has been reached since anybody looked is granted now. */
  function earnRewards(campaign: RunningCampaign["campaign"], organizationId: string, count: number): MissionReward[] {
    const now = clock.now();
    const isCash = campaign.rewardType === RewardType.CASH_PAYOUT;
    // With 12 paid orders in winter-routes these are the tiers of 5 and 10, so a workspace earns
    // each step, not just the highest.
    const reached = campaign.tiers.filter(({ orderCount }) => orderCount <= count);
    return reached.map((tier) => {
      // One id per workspace and tier, which is what prevents a second grant.
      const id = `${organizationId}-${tier.id}`;
      const held = store.missionRewards.get(id);
      // Must come before the time is written, or each look would start the two days until payout
      // again.
      if (held) return held;
      store.values.set(`mission-reward-earned/${id}`, now.toISOString());
      const reward = create(MissionRewardSchema, {
        id,
        tierId: tier.id,
        amountCents: tier.amountCents,
        currency: "EUR",
        rewardType: campaign.rewardType,
        status: isCash ? "funding" : "available",
        minimumBookingCents: campaign.rewardMinimumBookingCents,
        ...(!isCash && {
          expiresAt: timestampFromDate(new Date(now.getTime() + campaign.rewardValidDays * DAY_MS)),
        }),
      });
      // Filed under the organization, by which listRewards finds it.
      return store.missionRewards.put(id, reward, organizationId);
    });
  }

  // An undefined mission becomes an empty array, which flatMap drops.
  return CAMPAIGNS.filter(({ campaign }) => campaign.organizationTypes.includes(workspace.organizationType)).flatMap(
    (running) => missionOf(running) ?? [],
  );
}
