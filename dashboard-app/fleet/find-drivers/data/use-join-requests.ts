/*
 * Reads and changes join requests through the query cache. One query holds the list and one the
 * messages of each request; a gateway subscription marks the list stale when something happens
 * elsewhere. Changes do not write to the cache: they send, show a toast, and leave the reload to
 * an invalidation, which for offers and releases is the caller's task through the refresh hook.
 */
import { useQuery, useQueryClient } from "@tanstack/react-query";
import { useEffect } from "react";
import {
  acceptFleetJoinRequest,
  type DriverJoinOffer,
  type JoinRequestMessage,
  listFleetJoinRequestMessages,
  listFleetJoinRequests,
  releaseFleetJoinRequest,
  sendFleetJoinRequestMessage,
} from "#app/fleet/people/join-requests";
import { createGatewayConfig, DashboardApiError, watchGatewayInvalidations } from "#app/runtime";
import { shows, useChange } from "#app/runtime/changes";
import { fleetGettingStartedQueryKey } from "#app/runtime/queries";
import { buildFleetJoinTopic } from "#sdk/gateway";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

const joinRequestsKey = (organizationId: string) => ["fleet-driver-join-requests", organizationId] as const;
/**
 * Begins with the list's key, and invalidation matches by prefix: marking the list stale also
 * marks its conversations stale, but not the other way round.
 */
const messagesKey = (organizationId: string, id: string) =>
  [...joinRequestsKey(organizationId), id, "messages"] as const;

/** The drivers who look for a fleet. What others do with them shows by itself. */
export function useDriverJoinRequests(organizationId: string) {
  const queryClient = useQueryClient();
  useEffect(() => {
    // No organization is known yet, so there is no topic to watch; the query below is switched off
    // for the same reason.
    if (!organizationId) return;
    const reload = () => queryClient.invalidateQueries({ queryKey: joinRequestsKey(organizationId) });
    try {
      // React keeps the returned value as cleanup, so the old watch ends before one for another
      // organization begins.
      return watchGatewayInvalidations(createGatewayConfig(), buildFleetJoinTopic(organizationId), reload);
    } catch {
      // Without live updates the list is read when it is opened, and after each own step.
      return undefined;
    }
  }, [organizationId, queryClient]);
  return useQuery({
    queryKey: joinRequestsKey(organizationId),
    // The call carries no organization id; only the key keeps the lists of two organizations
    // apart. The signal lets the query cancel a read that is no longer wanted.
    queryFn: ({ signal }) => listFleetJoinRequests(signal),
    enabled: organizationId !== "",
    meta: { silent: true },
  });
}

/**
 * Marks two things stale, the list and the getting-started data of the fleet. The promise settles
 * when both are through; callers here do not wait for it.
 */
export function useRefreshJoinRequests(organizationId: string) {
  const queryClient = useQueryClient();
  return () =>
    Promise.all(
      [joinRequestsKey(organizationId), fleetGettingStartedQueryKey(organizationId)].map((queryKey) =>
        queryClient.invalidateQueries({ queryKey }),
      ),
    );
}

/**
 * Asks the server and not the cache, because it is used to learn whether a change has arrived.
 * Gives undefined when the request is no longer in the list.
 */
async function readJoinRequest(id: string) {
  return (await listFleetJoinRequests()).joinRequests.find((request) => request.id === id);
}

/** Another fleet was quicker, or the driver looks no longer. */
export const isOfferRefused = (error: unknown) => error instanceof DashboardApiError && error.status === 409;

// The list follows the platform: whoever was pressed may have left it before his answer comes. So the changes tell it themselves.

export function useSendOffer(id: string) {
  const t = useTranslations("fleetDrivers.joinRequests.toast");
  return useChange({
    send: (offer: DriverJoinOffer) => acceptFleetJoinRequest(id, offer),
    // Compares the offer now on the server with the one that was sent. A match returns the request
    // as proof; a missing request or another offer returns undefined.
    ifUnanswered: async (offer) => {
      const request = await readJoinRequest(id);
      return shows(request?.offer, offer) ? request : undefined;
    },
    onSuccess: () => void toast.success(t("offerSent")),
    onError: (error) => void toast.error(t(isOfferRefused(error) ? "offerConflict" : "offerError")),
  });
}

export function useReleaseDriver(id: string) {
  const t = useTranslations("fleetDrivers.joinRequests.toast");
  return useChange({
    // The argument is not sent. It is there so that onSuccess can tell a withdrawn offer from a
    // plain release.
    send: (_: { hasOffer: boolean }) => releaseFleetJoinRequest(id),
    ifUnanswered: async () => {
      const request = await readJoinRequest(id);
      // A released driver is recognised by the status dismissed, and only that counts as proof.
      return request?.status === "dismissed" ? request : undefined;
    },
    onSuccess: (_, { hasOffer }) => void toast.success(t(hasOffer ? "offerWithdrawn" : "releaseSuccess")),
    onError: (error) => void toast.error(t(isOfferRefused(error) ? "offerConflict" : "releaseError")),
  });
}

/** What fleet and driver have written to each other. */
export function useJoinRequestMessages(organizationId: string, id: string, enabled: boolean) {
  return useQuery({
    queryKey: messagesKey(organizationId, id),
    queryFn: ({ signal }) => listFleetJoinRequestMessages(id, signal),
    enabled,
    meta: { silent: true },
  });
}

export function useWriteToDriver(organizationId: string, id: string) {
  const queryClient = useQueryClient();
  const t = useTranslations("fleetDrivers.joinRequests.toast");
  return useChange({
    send: (text: string) => sendFleetJoinRequestMessage(id, text),
    ifUnanswered: {
      // Fresh messages from the server stand beside those in the cache. A match needs the fleet as
      // author and exactly the same text, which an earlier message of the same words would also
      // fit.
      newIn: () => listFleetJoinRequestMessages(id),
      held: () => queryClient.getQueryData<JoinRequestMessage[]>(messagesKey(organizationId, id)),
      isIt: ({ message, author }, text) => author === "fleet" && message === text,
    },
    onSuccess() {
      toast.success(t("joinMessageSent"));
      // Only this conversation is read again; the longer key does not reach the list.
      return queryClient.invalidateQueries({ queryKey: messagesKey(organizationId, id) });
    },
    onError: (error) => void toast.error(t(isOfferRefused(error) ? "offerConflict" : "joinMessageError")),
  });
}
