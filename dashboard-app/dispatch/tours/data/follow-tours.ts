import type { QueryClient } from "@tanstack/react-query";
import {
  createGatewayConfig,
  type GatewayOptions,
  registerResync,
  subscribeFleetToursDispatcher,
  watchGatewaySubscription,
} from "#app/runtime";
import { invalidateTourQueries } from "./tour-queries";

/** Without the gateway a list still reads itself anew when somebody comes back to it. */
function gatewayOrNone(): GatewayOptions | undefined {
  try {
    return createGatewayConfig();
  } catch {
    return undefined;
  }
}

/** Reads tours anew whenever one of the fleet's has changed. Returns the function that ends it. */
export function followTours(queryClient: QueryClient, organizationId: string): () => void {
  if (!organizationId) return () => {};
  const invalidate = () => invalidateTourQueries(queryClient);
  const stopResync = registerResync("fleet.tours", invalidate);
  const gateway = gatewayOrNone();
  if (!gateway) return stopResync;
  const stopWatching = watchGatewaySubscription(
    () => subscribeFleetToursDispatcher(gateway, organizationId, invalidate),
    () => {},
    // Changes go unheard until the next attempt succeeds.
    { onAttemptFailed: invalidate },
  );
  return () => {
    stopWatching();
    stopResync();
  };
}
