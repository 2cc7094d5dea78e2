import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useRef } from "react";
import { watchPlacedOrders } from "#app/orders";
import { getOptionalDashboardPlatform } from "#app/runtime";
import { useAgentSessionHost } from "#app/session";
import { uploadAgentThreadFile } from "../files/upload-agent-thread-file";
import { invalidateAgentThreadSummaries } from "../threads/use-agent-thread-summary";
import { createDispatchAgentTransport } from "../turns/turn-transport";
import { type AgentSessionRegistry, createAgentSessionRegistry } from "./agent-session-registry";

type Slot = { current: (Pick<AgentSessionRegistry, "dispose" | "handOff"> & { scope?: string }) | null };

/** The chats of this user in this organization: those of the enclosing host, so that they outlast the place that shows them. */
export function useAgentSessionRegistry(scope: string): AgentSessionRegistry {
  const queryClient = useQueryClient();
  const host = useAgentSessionHost();
  const own = useRef<Slot["current"]>(null);
  const slot: Slot = host?.slot ?? own;

  if (slot.current?.scope !== scope) {
    slot.current?.dispose();
    slot.current = createAgentSessionRegistry({
      scope,
      onUnobservedFinish: () => void invalidateAgentThreadSummaries(queryClient),
      createTransport: createDispatchAgentTransport,
      upload: uploadAgentThreadFile,
      watchPlacedOrders,
      isDesktop: () => getOptionalDashboardPlatform()?.surface === "desktop",
    });
  }
  // Without a host, the chats end with the place that shows them.
  useEffect(() => () => own.current?.dispose(), []);
  return slot.current as AgentSessionRegistry;
}
