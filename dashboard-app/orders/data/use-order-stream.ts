import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent, useMemo, useState } from "react";
import { type ResyncEvent, whenPainted } from "#app/runtime";
import type { LiveOrder } from "../rules/order-live-event";
import type { OrderStreamMemory } from "./follow-orders";

export type OrderStreamOptions = {
  enabled?: boolean;
  organizationId?: string;
  /** Orders of other organizations, by their ids. */
  orderOrganizationIds?: Readonly<Record<string, string | undefined>>;
  onError?(error: unknown): void;
  /** From now on, changes are heard. What was read before may be old: a list reads itself once, not each of its rows. */
  onListening?(): unknown;
  onEvent?(latest: LiveOrder, previous: LiveOrder | undefined): void;
  /** Events may have been missed; the orders' queries have been read anew. */
  onResync?(orderIds: string[], event: ResyncEvent): void;
};

/** What the gateway reports of these orders, as it happens. */
export function useOrderStream(
  orderIds: readonly (string | null | undefined)[],
  { enabled = true, organizationId, orderOrganizationIds, ...listeners }: OrderStreamOptions = {},
): { events: Readonly<Record<string, LiveOrder>>; connected: boolean } {
  const queryClient = useQueryClient();
  const [memory] = useState<OrderStreamMemory>(() => new Map());
  const [, setHeard] = useState(0);
  const [connected, setConnected] = useState(false);

  // The same orders in another order, or in a new list, are the same stream.
  const idsKey = JSON.stringify([...new Set(enabled ? orderIds.filter(Boolean) : [])].sort());
  const organizationsKey = JSON.stringify(orderOrganizationIds ?? {});
  const ids: string[] = useMemo(() => JSON.parse(idsKey), [idsKey]);

  const onEvent = useEffectEvent((latest: LiveOrder, previous: LiveOrder | undefined) => {
    setHeard((count) => count + 1);
    listeners.onEvent?.(latest, previous);
  });
  const onError = useEffectEvent((error: unknown) => listeners.onError?.(error));
  const onListening = useEffectEvent(() => listeners.onListening?.());
  const onResync = useEffectEvent((affected: string[], event: ResyncEvent) => listeners.onResync?.(affected, event));

  useEffect(() => {
    if (ids.length === 0) return;
    const ended = new AbortController();
    const follow = async () => {
      // The orders show before the code for live updates loads.
      await whenPainted();
      const { followOrders } = await import("./follow-orders");
      if (ended.signal.aborted) return;
      const stop = followOrders({
        orderIds: ids,
        queryClient,
        memory,
        organizationId,
        orderOrganizationIds: JSON.parse(organizationsKey),
        onConnected: () => setConnected(true),
        onListening,
        onEvent,
        onError,
        onResync,
      });
      ended.signal.addEventListener("abort", stop);
    };
    follow().catch(onError);
    return () => {
      ended.abort();
      setConnected(false);
    };
  }, [ids, queryClient, memory, organizationId, organizationsKey]);

  const heard = ids.flatMap((id) => {
    const latest = memory.get(id)?.latest;
    return latest ? [[id, latest] as const] : [];
  });
  return { events: Object.fromEntries(heard), connected };
}
