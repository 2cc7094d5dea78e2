import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import {
  applyStreamOverlay,
  hasOrderChanged,
  invalidateOrderLists,
  isOpenOrderStatus,
  type LiveOrder,
  scheduleOrderMutationSync,
  useOrderStream,
} from "#app/orders";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

type Listed = { orders: readonly Order[] | undefined; organizationId: string; enabled: boolean };

/** The orders of a list as they stand now. */
export function useLiveOrders({ orders, organizationId, enabled }: Listed): Order[] | undefined {
  const queryClient = useQueryClient();
  // Each topic costs a token of its own, and an order that is over hardly changes.
  const open = orders?.filter(({ status }) => isOpenOrderStatus(status)) ?? [];
  const { events } = useOrderStream(
    open.map(({ id }) => id),
    {
      enabled,
      organizationId,
      orderOrganizationIds: Object.fromEntries(open.map((order) => [order.id, order.organizationId])),
      onListening: () => invalidateOrderLists(queryClient),
      onEvent(latest, previous) {
        const known = orders?.find(({ id }) => id === latest.orderId);
        const hasChanged = previous ? hasOrderChanged(previous, latest) : latest.status !== known?.status;
        // The row shows the new state at once; driver, price and times come with the next reading.
        if (hasChanged) scheduleOrderMutationSync({ queryClient, orderId: latest.orderId });
      },
    },
  );
  // An order stays the same object until something changes it, so that only its own row is drawn again.
  const [shown] = useState(() => new Map<string, { order: Order; event: LiveOrder; now: Order }>());
  return orders?.map((order) => {
    const event = events[order.id];
    if (!event) return order;
    const last = shown.get(order.id);
    if (last?.order === order && last.event === event) return last.now;
    const now = applyStreamOverlay(order, event);
    shown.set(order.id, { order, event, now });
    return now;
  });
}
