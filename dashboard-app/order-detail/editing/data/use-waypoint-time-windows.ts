import { useQuery } from "@tanstack/react-query";
import { orderQueryKeys } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { hasWindow, type WaypointWindowUpdate } from "../rules/stop-windows";
import { orderClient, useOrderChange } from "./use-order-change";

const updateMask = { paths: ["time_window", "window_type"] };

type WindowChange = { order: Pick<Order, "id" | "etag">; update: WaypointWindowUpdate };

/** Changes when one stop is served, for the state of the order that the user has seen. */
export const useUpdateWaypointWindow = (orderId: string) =>
  useOrderChange(orderId, {
    send: ({ order: { id, etag }, update }: WindowChange) =>
      orderClient.updateWaypointTimeWindow({ ...update, orderId: id, etag, updateMask }),
    isMade: (order, { update }) => hasWindow(order, update),
  });

/**
 * Changes when several stops are served, one after the other: each change makes a new state of the order, which the next one
 * names. The first that fails ends it; what was stored before stays.
 */
export function useApplyWaypointTimeWindows(orderId: string) {
  const { mutateAsync } = useUpdateWaypointWindow(orderId);
  return async (order: Order, updates: readonly WaypointWindowUpdate[]): Promise<Order | undefined> => {
    let { etag } = order;
    let changed: Order | undefined;
    for (const [position, update] of updates.entries()) {
      if (position > 0) etag = (await orderClient.getOrder({ id: order.id })).order?.etag ?? etag;
      changed = await mutateAsync({ order: { id: order.id, etag }, update });
    }
    return changed;
  };
}

/** What else decides about the window of a stop, such as a booked slot. */
export function useWaypointConstraints({ id, etag }: Order, waypointId: string, enabled: boolean) {
  return useQuery({
    queryKey: orderQueryKeys.waypointConstraints(id, waypointId, etag),
    queryFn: async ({ signal }) => {
      const { constraints } = await orderClient.getWaypointConstraints({ orderId: id, waypointId }, { signal });
      return { facilityBookingId: constraints?.facilityBookingId ?? "" };
    },
    enabled: enabled && waypointId !== "",
    meta: { silent: true },
  });
}
