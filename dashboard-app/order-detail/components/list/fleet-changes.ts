import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import { followFleetOrders, invalidateOrderLists, scheduleOrderMutationSync } from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** Reads a fleet's orders anew when they change. It hears of all at once, whichever of them the list shows. */
export function FleetChanges({ organizationId, orders }: { organizationId: string; orders: readonly Order[] }) {
  const queryClient = useQueryClient();
  const onChange = useEffectEvent((orderId: string, version: string | undefined) => {
    const shown = orders.find(({ id }) => id === orderId);
    if (shown && shown.etag !== version) scheduleOrderMutationSync({ queryClient, orderId });
  });
  useEffect(
    () => followFleetOrders({ organizationId, onChange, onMissed: () => invalidateOrderLists(queryClient) }),
    [organizationId, queryClient],
  );
  return null;
}
