import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useState } from "react";
import { invalidateOrderQueries } from "#app/orders";
import { createGatewayConfig, registerResync, watchGatewayInvalidations } from "#app/runtime";
import { buildFleetInternalOrdersTopic } from "#sdk/gateway";

/** Reads a fleet's own orders anew whenever one of them changes. `live` tells whether changes are being heard. */
export function useFleetInternalOrderInvalidations(organizationId: string | null | undefined): { live: boolean } {
  const queryClient = useQueryClient();
  const [live, setLive] = useState(false);
  const organization = organizationId?.trim();

  useEffect(() => {
    if (!organization) return;
    const topic = buildFleetInternalOrdersTopic(organization);
    const reload = () => invalidateOrderQueries(queryClient);
    const stopResync = registerResync(topic, reload);
    const stopWatching = watch(topic, reload, setLive);
    return () => {
      stopResync();
      stopWatching();
      setLive(false);
    };
  }, [organization, queryClient]);

  return { live };
}

function watch(topic: string, reload: () => Promise<void>, onLiveChange: (live: boolean) => void): () => void {
  try {
    return watchGatewayInvalidations(createGatewayConfig(), topic, reload, {
      onStateChange: (state) => onLiveChange(state === "live"),
    });
  } catch {
    // Without a gateway the lists still load; they only do not follow.
    return () => {};
  }
}
