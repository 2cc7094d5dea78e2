import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { orderTransport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { type Order, OrderService } from "#sdk/gen/orders/v1/order_pb";

export const orderClient = createClient(OrderService, orderTransport);

type OrderChange<Request> = {
  /** Gets a request id as well, for the calls that take one. */
  send: (request: Request, attempt: string) => Promise<{ order?: Order | undefined }>;
  /** Whether an order is as the change would have it: it decides when the answer gets lost. */
  isMade: (order: Order, request: Request) => boolean;
};

/**
 * Changes an order that is already placed. What the platform answers shows everywhere at once; the screen that asked says
 * itself what went wrong.
 */
export function useOrderChange<Request>(orderId: string, { send, isMade }: OrderChange<Request>) {
  const queryClient = useQueryClient();
  return useChange({
    send: async (request: Request, attempt) => (await send(request, attempt)).order,
    ifUnanswered: async (request) => (await readOrderBack(orderId, (order) => isMade(order, request)))?.order,
    onSuccess: (order) => scheduleOrderMutationSync({ queryClient, orderId, ...(order && { order }) }),
  });
}
