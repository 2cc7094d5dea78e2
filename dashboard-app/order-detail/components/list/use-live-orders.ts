import { useQueryClient } from "@tanstack/react-query";
import { applyStreamOverlay, isTrackingOnlyChange, scheduleOrderMutationSync, useOrderStream } from "#app/order-detail";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** The orders of a list as they stand now. */
export function useLiveOrders(orders: readonly Order[] | undefined, organizationId: string): Order[] | undefined {
  const queryClient = useQueryClient();
  const { events } = useOrderStream(orders?.map(({ id }) => id) ?? [], {
    organizationId,
    orderOrganizationIds: Object.fromEntries(orders?.map((order) => [order.id, order.organizationId]) ?? []),
    onEvent(latest, previous) {
      const known = orders?.find(({ id }) => id === latest.orderId);
      const hasChanged = previous ? !isTrackingOnlyChange(previous, latest) : latest.status !== known?.status;
      // The row shows the new state at once; driver, price and times come with the next reading.
      if (hasChanged) scheduleOrderMutationSync({ queryClient, orderId: latest.orderId });
    },
  });
  return orders?.map((order) => applyStreamOverlay(order, events[order.id]));
}
