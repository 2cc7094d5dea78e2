import type { MessageInitShape } from "@bufbuild/protobuf";
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { sessionEpochCallOptions, orderTransport as transport } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type CancellationAlternative,
  type CancelOrderRequestSchema,
  type GetOrderCancellationQuoteResponse,
  type Order,
  OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import { scheduleOrderMutationSync } from "./order-cache";
import { readOrderBack } from "./read-order-back";

const orders = createClient(OrderService, transport);

const ALTERNATIVE_TIMEOUT_MS = 5_000;

export type CancelOrderVariables = MessageInitShape<typeof CancelOrderRequestSchema> & {
  /** Refuses the call when the session has changed since the user was asked. */
  expectedSessionEpoch?: number;
};

/** Cancels an order; every list shows it at once. The dialog shows a failure itself, unless the order is cancelled all the same. */
export function useCancelOrder() {
  const queryClient = useQueryClient();
  return useChange({
    send: ({ expectedSessionEpoch, ...request }: CancelOrderVariables): Promise<{ order?: Order | undefined }> =>
      orders.cancelOrder(request, sessionEpochCallOptions(expectedSessionEpoch)),
    ifUnanswered: ({ id = "", expectedSessionEpoch }) =>
      readOrderBack(
        id,
        ({ status }) => status === OrderStatus.CANCELLED,
        sessionEpochCallOptions(expectedSessionEpoch),
      ),
    onSuccess: ({ order }, { id }) => scheduleOrderMutationSync({ queryClient, order, orderId: id }),
  });
}

const selectQuote = ({ quote }: GetOrderCancellationQuoteResponse) => quote ?? null;

/** What cancelling would cost now. It changes with every minute, so it is never taken from before. */
export function useOrderCancellationTerms(id: string, enabled: boolean) {
  return useQuery(
    OrderService.method.getOrderCancellationQuote,
    { id },
    {
      transport,
      enabled: enabled && id !== "",
      select: selectQuote,
      staleTime: 0,
      gcTime: 0,
      refetchOnMount: "always",
      retry: 1,
      meta: { silent: true },
    },
  );
}

/** Tells the platform what a customer chose instead of cancelling. */
export function recordCancellationAlternative(orderId: string, alternative: CancellationAlternative) {
  return orders.recordCancellationAlternative({ orderId, alternative }, { timeoutMs: ALTERNATIVE_TIMEOUT_MS });
}
