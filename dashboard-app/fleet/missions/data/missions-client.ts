/*
 * Wraps the mission service in four small calls and describes the three reads as query options.
 * The keys all begin with the organization and the person, so one invalidation of the scope
 * reaches list, detail and rewards together. No read starts before both ids are known.
 */
import { createClient, type Transport } from "@connectrpc/connect";
import { queryOptions } from "@tanstack/react-query";
import { MissionService } from "#sdk/gen/promotions/v1/missions_pb";

/**
 * Applies to ordinary staleness only: mounting, focus and reconnecting refetch even within these
 * 15 seconds.
 */
const STALE_MS = 15_000;

export type MissionsClient = ReturnType<typeof createMissionsClient>;

export function createMissionsClient(transport: Transport) {
  const service = createClient(MissionService, transport);
  return {
    list: async (signal?: AbortSignal) => (await service.listMissions({}, { signal })).missions,
    // A missing mission becomes null because a query function must not resolve to undefined. The
    // signal lets a cancelled query abort its request.
    get: async (campaignId: string, participationId: string, signal?: AbortSignal) =>
      (await service.getMission({ campaignId, participationId }, { signal })).mission ?? null,
    join: async (campaignId: string) => (await service.joinMission({ campaignId })).mission,
    rewards: async (signal?: AbortSignal) => (await service.listRewards({}, { signal })).rewards,
  };
}

/** Whose missions are shown: those of a workspace, as one of its members sees them. */
export type MissionScope = { organizationId: string; actorSubject: string; organizationType: string };

type Owner = Pick<MissionScope, "organizationId" | "actorSubject">;
/**
 * The organization type is left out: it is not sent to the service and only affects how a mission
 * is presented.
 */
const scopeKey = ({ organizationId, actorSubject }: Owner) => ["missions", organizationId, actorSubject] as const;

export const missionQueryKeys = {
  scope: scopeKey,
  list: (owner: Owner) => [...scopeKey(owner), "list"] as const,
  // An empty participation is keyed as "current", though the request still sends the empty string.
  detail: (owner: Owner, campaignId: string, participationId: string) =>
    [...scopeKey(owner), "detail", campaignId, participationId || "current"] as const,
  rewards: (owner: Owner) => [...scopeKey(owner), "rewards"] as const,
};

/** Progress follows orders that others complete too, so it is read whenever somebody looks. */
const liveOptions = ({ organizationId, actorSubject }: Owner) => ({
  enabled: Boolean(organizationId && actorSubject),
  staleTime: STALE_MS,
  refetchOnMount: "always" as const,
  refetchOnWindowFocus: "always" as const,
  refetchOnReconnect: "always" as const,
  meta: { silent: true },
});

export const missionListOptions = (client: MissionsClient, scope: MissionScope) =>
  queryOptions({
    ...liveOptions(scope),
    queryKey: missionQueryKeys.list(scope),
    queryFn: ({ signal }) => client.list(signal),
  });

export const missionDetailOptions = (
  client: MissionsClient,
  scope: MissionScope,
  { campaignId, participationId }: { campaignId: string; participationId: string },
) => {
  // The detail also needs a campaign, so it stays idle while the whole list is shown.
  const live = liveOptions(scope);
  return queryOptions({
    ...live,
    enabled: live.enabled && campaignId !== "",
    queryKey: missionQueryKeys.detail(scope, campaignId, participationId),
    queryFn: ({ signal }) => client.get(campaignId, participationId, signal),
  });
};

export const missionRewardsOptions = (client: MissionsClient, scope: MissionScope) =>
  queryOptions({
    ...liveOptions(scope),
    queryKey: missionQueryKeys.rewards(scope),
    queryFn: ({ signal }) => client.rewards(signal),
  });
