import { createClient } from "@connectrpc/connect";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { orderTransport } from "../transports/service-transports";

/** What the gateway wants to see before it tells a browser of an order. */
export async function issueOrderStreamToken(orderId: string): Promise<string> {
  return (await createClient(OrderService, orderTransport).issueOrderStreamToken({ orderId })).token;
}
