import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { orderQueryKeys } from "#app/orders";
import { orderTransport } from "#app/runtime";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";

const LIMIT = 10;
const client = createClient(OrderService, orderTransport);

/** The latest links to an order that went to people without an account, the newest first. */
export const useOrderLinks = (orderId: string, enabled = true) =>
  useQuery({
    queryKey: orderQueryKeys.podInvites(orderId),
    queryFn: async ({ signal }) =>
      (await client.listProofOfDeliveryUploadInvites({ orderId, limit: LIMIT }, { signal })).invites,
    enabled,
    meta: { silent: true },
  });
