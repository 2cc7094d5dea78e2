import type { QueryClient } from "@tanstack/react-query";
import { invalidateOrderQueries } from "#app/orders";
import {
  findGatewayConfig,
  gathered,
  isRecord,
  registerResync,
  subscribeFleetToursDispatcher,
  type TopicListener,
  watchGatewaySubscription,
} from "#app/runtime";
import { invalidateTourQueries, knownOrderIdsOfTour } from "./tour-queries";

type Following = { followers: number; stop: () => void };
const followed = new WeakMap<QueryClient, Map<string, Following>>();

/**
 * Reads tours anew whenever one of the fleet's has changed. Returns the function that ends it. Several screens show tours at
 * the same time; one of them is enough to ask for all.
 */
export function followTours(queryClient: QueryClient, organizationId: string): () => void {
  if (!organizationId) return () => {};
  const fleets = followed.get(queryClient) ?? new Map<string, Following>();
  followed.set(queryClient, fleets);
  const following = fleets.get(organizationId) ?? { followers: 0, stop: beginToFollow(queryClient, organizationId) };
  fleets.set(organizationId, following);
  following.followers += 1;
  return () => {
    following.followers -= 1;
    if (following.followers > 0) return;
    fleets.delete(organizationId);
    following.stop();
  };
}

function beginToFollow(queryClient: QueryClient, organizationId: string): () => void {
  const orderIds = new Set<string>();
  const invalidate = gathered(() => {
    const changed = [...orderIds];
    orderIds.clear();
    return Promise.all([invalidateTourQueries(queryClient), invalidateOrderQueries(queryClient, changed)]);
  });
  const hear: TopicListener = ({ payload }) => {
    if (isRecord(payload) && typeof payload.tourId === "string") {
      // Its orders change with it. Once it is read anew, it may no longer name those that have left it.
      for (const orderId of knownOrderIdsOfTour(queryClient, payload.tourId)) orderIds.add(orderId);
    }
    invalidate();
  };
  const stopResync = registerResync("fleet.tours", invalidate);
  const gateway = findGatewayConfig();
  if (!gateway) return stopResync;
  const stopWatching = watchGatewaySubscription(
    () => subscribeFleetToursDispatcher(gateway, organizationId, hear),
    // What has changed before is in no event.
    invalidate,
    // Changes go unheard until the next attempt succeeds.
    { onAttemptFailed: invalidate },
  );
  return () => {
    stopWatching();
    stopResync();
  };
}
