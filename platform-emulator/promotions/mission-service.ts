/*
 * Answers the mission calls of a workspace and grants rewards as orders are completed. Each answer
 * is worked out afresh by missionsOf, which also stores newly reached rewards, so reading is what
 * grants them. The order events use the same path, and so a reward can exist before anybody asks.
 * Joining stores just a time, from which missionsOf then counts.
 */
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import type { OrganizationType } from "#auth-config";
import { buildMissionsTopic, parseOrderTopic } from "#sdk/gateway";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Mission, MissionService } from "#sdk/gen/promotions/v1/missions_pb";
import type { Backend } from "../backend";
import { callerOf, callerWith } from "../rpc/caller-context";
import { notFound } from "../rpc/refusal";
import { joinKey, missionsOf, SETTLED_MS, type Workspace } from "./missions";

/** Rewards for completed orders. Progress follows from the orders themselves. */
export function missionMethods(backend: Backend): Partial<ServiceImpl<typeof MissionService>> {
  const { store, clock, events, accounts } = backend;

  // A completed order may earn a voucher for the next one, and whoever looks at his missions sees it.
  events.subscribe(({ topic }) => {
    // For a topic that parseOrderTopic makes nothing of, the fallback object keeps the
    // destructuring from throwing.
    const { organizationId = "", orderId = "" } = parseOrderTopic(topic) ?? {};
    // The status comes from the store, not from the event. Several events for one completed order
    // do no harm, because a reward that is already held is not granted again.
    if (store.orders.get(orderId)?.status === OrderStatus.COMPLETED) {
      const type = accounts.organization.find(({ id }) => id === organizationId)?.type;
      // Called for its side effect, the granting; the list is dropped. For an unknown organization
      // the type is undefined, no campaign names it, and nothing is granted.
      missionsOf(backend, { organizationId, organizationType: type as OrganizationType });
      events.publish(buildMissionsTopic(organizationId), { data: {} });
    }
  });

  function findMission(workspace: Workspace, campaignId: string): Mission {
    // A campaign for other organization types is not in this list, nor is the welcome once an
    // order is completed. Both are refused like an unknown id.
    const mission = missionsOf(backend, workspace).find(({ campaign }) => campaign?.id === campaignId);
    if (!mission) throw notFound("mission");
    return mission;
  }

  return {
    listMissions: (_, context) => ({ missions: missionsOf(backend, callerOf(context)) }),

    getMission: ({ campaignId, participationId }, context) => {
      const mission = findMission(callerOf(context), campaignId);
      // The id is optional. A mission without participation has an empty one, so any id that is
      // sent for it is refused.
      if (participationId && participationId !== mission.participationId) throw notFound("participation");
      return { mission };
    },

    joinMission: ({ campaignId }, context) => {
      const { organizationType } = callerOf(context);
      // A fleet takes part as a whole.
      const caller = organizationType === "fleet" ? callerWith(context, "fleetControl") : callerOf(context);
      const mission = findMission(caller, campaignId);
      // True only for an available campaign that asks for joining, so a second attempt ends here.
      if (!mission.canJoin) throw new ConnectError("the mission cannot be joined", Code.FailedPrecondition);
      // Orders last updated before this time do not count towards the mission.
      store.values.set(joinKey(campaignId, caller.organizationId), clock.now().toISOString());
      // Worked out again, since the mission above still shows the state before joining.
      return { mission: findMission(caller, campaignId) };
    },

    listRewards: (_, context) => {
      const caller = callerOf(context);
      // Looking at the missions grants what they have earned.
      missionsOf(backend, caller);
      const now = clock.now();
      const rewards = store.missionRewards.list(caller.organizationId);
      for (const reward of rewards) {
        // Without a stored time this is NaN, the comparison below is false, and the reward stays
        // in funding.
        const earnedAt = Date.parse(String(store.values.get(`mission-reward-earned/${reward.id}`)));
        // No timer runs; the status moves on when somebody asks. Only cash rewards start in
        // funding, and only vouchers have an expiry.
        if (reward.status === "funding" && now.getTime() - earnedAt > SETTLED_MS) reward.status = "redeemed";
        if (reward.expiresAt && timestampDate(reward.expiresAt) < now) reward.status = "expired";
      }
      return { rewards };
    },
  };
}
