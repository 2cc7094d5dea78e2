import { createClient } from "@connectrpc/connect";
import { useMutation, useQueryClient } from "@tanstack/react-query";
import { scheduleOrderMutationSync } from "#app/orders";
import { orderTransport } from "#app/runtime";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

export const orderClient = createClient(OrderService, orderTransport);

/**
 * Changes an order that is already placed. What the platform answers shows everywhere at once; the screen that asked says
 * itself what went wrong.
 */
export function useOrderChange<Request>(send: (request: Request) => Promise<{ order?: Order | undefined }>) {
  const queryClient = useQueryClient();
  return useMutation({
    mutationFn: async (request: Request) => (await send(request)).order,
    meta: { silent: true },
    onSuccess: (order) => scheduleOrderMutationSync({ queryClient, ...(order && { order }) }),
  });
}
