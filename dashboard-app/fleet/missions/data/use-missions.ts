/*
 * Runs the three mission queries and the join for one workspace, and keeps them current. An effect
 * subscribes to resyncs and to the gateway's topic for the organization; either one reloads
 * everything under the scope's key. A successful join invalidates the same key.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import {
  createGatewayConfig,
  promotionsTransport,
  registerResync,
  reloadQueries,
  watchGatewayInvalidations,
} from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { buildMissionsTopic } from "#sdk/gateway";
import {
  createMissionsClient,
  type MissionScope,
  missionDetailOptions,
  missionListOptions,
  missionQueryKeys,
  missionRewardsOptions,
} from "./missions-client";

const client = createMissionsClient(promotionsTransport);

/** The missions and rewards of a workspace, and the one that is chosen. They follow while orders are completed. */
export function useMissions(scope: MissionScope, chosen: { campaignId: string; participationId: string }) {
  const queryClient = useQueryClient();
  const { organizationId, actorSubject } = scope;
  const reload = () => queryClient.invalidateQueries({ queryKey: missionQueryKeys.scope(scope) });

  // Depends on the two ids rather than on `scope`, whose identity can change with each render and
  // would subscribe anew each time.
  useEffect(() => {
    if (!organizationId || !actorSubject) return;
    const queryKey = missionQueryKeys.scope({ organizationId, actorSubject });
    const follow = () => reloadQueries(queryClient, { queryKey });
    // Registered before the gateway is tried, so this one remains, and is still cleaned up, if the
    // gateway throws.
    const stops = [registerResync("missions", follow)];
    try {
      stops.push(watchGatewayInvalidations(createGatewayConfig(), buildMissionsTopic(organizationId), follow));
    } catch {
      // Without a gateway the missions still load; they only do not follow.
    }
    return () => {
      for (const stop of stops) stop();
    };
  }, [organizationId, actorSubject, queryClient]);

  return {
    list: useQuery(missionListOptions(client, scope)),
    detail: useQuery(missionDetailOptions(client, scope, chosen)),
    rewards: useQuery(missionRewardsOptions(client, scope)),
    join: useChange({
      send: (campaignId: string) => client.join(campaignId),
      // Reads the mission back without naming a participation. If it carries a participation id
      // the join is taken as done; otherwise undefined is returned.
      ifUnanswered: async (campaignId) => {
        const mission = await client.get(campaignId, "");
        return mission?.participationId ? mission : undefined;
      },
      onSuccess: reload,
    }),
  };
}
