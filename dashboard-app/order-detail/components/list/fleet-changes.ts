import { useQueryClient } from "@tanstack/react-query";
import { useEffect, useEffectEvent } from "react";
import {
  applyStreamOverlay,
  type FollowFleetOrdersOptions,
  followFleetOrders,
  invalidateOrderLists,
  scheduleOrderMutationSync,
  writeOrderToLists,
} from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** Shows how a fleet's orders change. It hears of all at once, whichever of them the list shows. */
export function FleetChanges({ organizationId, orders }: { organizationId: string; orders: readonly Order[] }) {
  const queryClient = useQueryClient();
  const onChange = useEffectEvent<FollowFleetOrdersOptions["onChange"]>(({ orderId, version, live }) => {
    const shown = orders.find(({ id }) => id === orderId);
    if (!shown || shown.etag === version) return;
    // The row shows the new state at once; driver, price and times come with the next reading.
    writeOrderToLists(queryClient, applyStreamOverlay(shown, live));
    scheduleOrderMutationSync({ queryClient, orderId });
  });
  useEffect(
    () => followFleetOrders({ organizationId, onChange, onMissed: () => invalidateOrderLists(queryClient) }),
    [organizationId, queryClient],
  );
  return null;
}
