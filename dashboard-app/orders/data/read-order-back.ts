import { type CallOptions, createClient } from "@connectrpc/connect";
import { orderTransport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

const orders = createClient(OrderService, orderTransport);

/** For `ifUnanswered`: the order as the platform has it, if it shows that the change was made. */
export async function readOrderBack(
  id: string,
  isChanged: (order: Order) => boolean,
  options?: CallOptions,
): Promise<{ order: Order } | undefined> {
  const { order } = await orders.getOrder({ id }, options);
  return order && isChanged(order) ? { order } : undefined;
}
