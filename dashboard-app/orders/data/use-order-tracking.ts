import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useQuery as usePlainQuery } from "@tanstack/react-query";
import { dispatchTransport, orderTransport as transport, useSession } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { DispatchActorType, DispatchService } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { withReceivedAt } from "../rules/loading-time";
import { mergeRichOrder } from "../rules/merge-rich-order";
import { orderQueryKeys } from "./order-query-keys";

const meta = { silent: true };
const orders = createClient(OrderService, transport);

/** Where an order and its driver were when it was asked; events tell the rest. */
export function useOrderTracking(orderId: string, enabled: boolean) {
  return useQuery(
    OrderService.method.getOrderTrackingSnapshot,
    { orderId },
    { transport, meta, enabled: enabled && orderId !== "", select: ({ snapshot }) => snapshot },
  );
}

/** An order with what the fleet's dispatch knows better. Without that, it stays as it is. */
export function useRichOrder(
  order: Order | undefined,
  organizationId: string,
  dispatcher: boolean,
  enabled: boolean,
): Order | undefined {
  const userId = useSession().data?.user.id;
  const { data } = useQuery(
    DispatchService.method.getRichOrder,
    {
      organizationId,
      orderId: order?.id ?? "",
      viewerContext: dispatcher ? DispatchActorType.DISPATCHER : DispatchActorType.DRIVER,
    },
    {
      transport: dispatchTransport,
      meta,
      retry: false,
      enabled: enabled && order !== undefined && organizationId !== "" && userId !== undefined,
    },
  );
  return order && enabled ? mergeRichOrder(order, data?.richOrder, organizationId) : order;
}

/** The booked loading time of an order, counted on between the answers. */
export function useCustomerLoadingTime(orderId: string, organizationId: string, userId: string) {
  const input = { orderId };
  const { getOrderLoadingTime } = OrderService.method;
  const key = createConnectQueryKey({ schema: getOrderLoadingTime, transport, input, cardinality: "finite" });
  return usePlainQuery({
    queryKey: orderQueryKeys.customerLoadingTime(key, organizationId, userId),
    queryFn: ({ signal }) =>
      withReceivedAt((aborted) => orders.getOrderLoadingTime(input, { signal: aborted }))(signal),
    refetchOnWindowFocus: "always",
    refetchOnReconnect: "always",
    meta,
  });
}

/** Asks for the address under which a customer can follow an order; it is empty while there is nothing to follow. */
export function useTrackingLink() {
  return useChange({
    send: async (orderId: string) => (await orders.createOrderTrackingLink({ orderId })).trackingUrl,
    ifUnanswered: "again",
  });
}
