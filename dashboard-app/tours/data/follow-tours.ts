import type { QueryClient } from "@tanstack/react-query";
import { invalidateOrderQueries } from "#app/orders";
import {
  findGatewayConfig,
  followedOnce,
  gathered,
  isRecord,
  registerResync,
  subscribeFleetToursDispatcher,
  type TopicListener,
  watchGatewaySubscription,
} from "#app/runtime";
import { invalidateTourQueries, knownOrderIdsOfTour } from "./tour-queries";

/** Reads tours anew whenever one of the fleet's has changed. Returns the function that ends it. */
export const { follow: followTours } = followedOnce(beginToFollow);

function beginToFollow(queryClient: QueryClient, organizationId: string) {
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
  if (!gateway) return { stop: stopResync };
  const stopWatching = watchGatewaySubscription(
    () => subscribeFleetToursDispatcher(gateway, organizationId, hear),
    // What has changed before is in no event.
    invalidate,
    // Changes go unheard until the next attempt succeeds.
    { onAttemptFailed: invalidate },
  );
  return {
    stop() {
      stopWatching();
      stopResync();
    },
  };
}
