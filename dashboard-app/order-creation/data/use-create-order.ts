import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { INTERNAL_ORDER_QUOTE_KEY, syncOrderAfterMutation } from "#app/orders";
import { orderTransport, platformNow, registerSessionCache, sessionEpochCallOptions } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import {
  type CreateInternalOrderRequest,
  type CreateOrderRequest,
  type Order,
  OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import { findNewOrder, isInternalOrder } from "./find-new-order";

const orders = createClient(OrderService, orderTransport);

type OfSession = {
  /** The session that the order was entered in; the host refuses the request in any other. */
  expectedSessionEpoch?: number | undefined;
};

export type CreateInternalOrderInput = CreateInternalOrderRequest & OfSession;

/** Which attempt got which order: two orders of a customer may be alike, and each is only one of them. */
const attemptOf = new Map<string, string>();
registerSessionCache(() => attemptOf.clear());

/** Creates an order. The request names its attempt, so that a repeat gets the same one; `isIt` knows it when the answer got lost. */
function useCreation<
  Request extends OfSession & { clientIntentId: string },
  Answer extends { order?: Order | undefined },
>(
  send: (request: Request) => Promise<Answer>,
  isIt: (order: Order, request: Request) => boolean,
  onSuccess?: (answer: { order?: Order | undefined }, request: Request) => Promise<void>,
) {
  const sentAtMs = useRef(0);
  return useChange({
    async send(request: Request) {
      sentAtMs.current = platformNow();
      const answer = await send(request);
      if (answer.order) attemptOf.set(answer.order.id, request.clientIntentId);
      return answer;
    },
    async ifUnanswered(request): Promise<{ order: Order } | undefined> {
      const call = sessionEpochCallOptions(request.expectedSessionEpoch);
      const isFree = ({ id }: Order) => (attemptOf.get(id) ?? request.clientIntentId) === request.clientIntentId;
      const order = await findNewOrder(sentAtMs.current, (found) => isFree(found) && isIt(found, request), call);
      if (order) attemptOf.set(order.id, request.clientIntentId);
      return order && { order };
    },
    ...(onSuccess && { onSuccess }),
  });
}

/** Places a customer's order. Its price is spent once, and tells it from all others. */
export const useCreateOrder = () =>
  useCreation(
    ({ expectedSessionEpoch, ...request }: CreateOrderRequest & OfSession) =>
      orders.createOrder(request, sessionEpochCallOptions(expectedSessionEpoch)),
    ({ pricingSnapshot }, { quoteId }) => quoteId !== "" && pricingSnapshot?.quoteId === quoteId,
  );

/** Creates a fleet's own order and shows it on every screen. A tariff price is spent with it. */
export function useCreateInternalOrder() {
  const queryClient = useQueryClient();
  return useCreation(
    ({ expectedSessionEpoch, ...request }: CreateInternalOrderInput) =>
      orders.createInternalOrder(request, sessionEpochCallOptions(expectedSessionEpoch)),
    isInternalOrder,
    async ({ order }, { pricing }) => {
      if (pricing.case === "fleetQuoteId") {
        // Nobody waits for the next price.
        queryClient.invalidateQueries({ queryKey: INTERNAL_ORDER_QUOTE_KEY }).catch(() => {});
      }
      await syncOrderAfterMutation({ queryClient, order });
    },
  );
}
