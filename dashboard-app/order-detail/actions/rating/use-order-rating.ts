/*
 * Holds the queries and changes behind rating and tipping. The rating state is read through one
 * query, whose key is rebuilt here so that a new rating, or a changed favourite elsewhere, can
 * invalidate it. Both changes come with a check that reads the server's state when a call got no
 * answer, to find out whether it went through after all.
 */
import { createClient } from "@connectrpc/connect";
import { createConnectQueryKey, useQuery } from "@connectrpc/connect-query";
import { useQueryClient } from "@tanstack/react-query";
import { orderPaymentPresentation, paymentMethodFromText } from "#app/orders";
import { paymentsTransport, orderTransport as transport } from "#app/runtime";
import { callOf, shows, useChange } from "#app/runtime/changes";
import { type Order, OrderService, RatingDirection } from "#sdk/gen/orders/v1/order_pb";
import { PaymentService } from "#sdk/gen/payments/v1/checkout_pb";
import { useTranslations } from "#ui/environment";

const meta = { silent: true };
const direction = RatingDirection.CUSTOMER_TO_DRIVER;
const orders = createClient(OrderService, transport);
const payments = createClient(PaymentService, paymentsTransport);

const submitOrderRating = callOf(OrderService.method.submitOrderRating, transport);

/**
 * Shared by the query, its key and the check after a lost answer, so that all three mean the same
 * rating.
 */
const ratingInput = (orderId: string) => ({ orderId, direction });

/** Whether an order can be rated, and how it was. */
export const useOrderRatingState = (orderId: string, enabled: boolean) =>
  useQuery(OrderService.method.getOrderRatingState, ratingInput(orderId), {
    transport,
    meta,
    enabled,
    select: ({ state }) => state,
  });

/**
 * Must match the query above in method, transport and input, or an invalidation would miss it.
 */
export const ratingStateKey = (orderId: string) =>
  createConnectQueryKey({
    schema: OrderService.method.getOrderRatingState,
    transport,
    input: ratingInput(orderId),
    cardinality: "finite",
  });

export function useSubmitRating(orderId: string) {
  const queryClient = useQueryClient();
  return useChange({
    send: submitOrderRating,
    async ifUnanswered({ stars, comment }) {
      const { state } = await orders.getOrderRatingState(ratingInput(orderId));
      // An order rated 3 before and now sent with 5 still reads 3 if the call was lost, so this
      // gives undefined. Stars and comment both have to match.
      if (!shows(state?.rating, { stars, comment })) return undefined;
      // Rebuilds the one field of the answer that the rating section reads.
      return { favoriteSaved: state?.favoriteTarget?.alreadyFavorite ?? false };
    },
    onSuccess: () => queryClient.invalidateQueries({ queryKey: ratingStateKey(orderId) }),
  });
}

export type TipOffer = { currency: string; methodLabel: string };

/** With what a tip for the driver would be paid; null where none can be given. */
export function useTipOffer(order: Order): TipOffer | null {
  const t = useTranslations("orderLifecycle");
  const hasPayment = Boolean(order.payment?.paymentId);
  const { data } = useQuery(
    PaymentService.method.getOrderPaymentMetadata,
    { orderId: order.id },
    { transport: paymentsTransport, meta, enabled: hasPayment },
  );
  // A disabled query can still hold cached data, so the payment is tested again.
  if (!hasPayment || !data?.postOrderTipAvailable) return null;
  const { walletType, paymentMethodBrand, paymentMethodType } = data;
  // The first word that is not empty wins: the wallet goes before any card brand, and the order's
  // own brand before that of the metadata.
  const words = [walletType, order.payment?.cardBrand, paymentMethodBrand, paymentMethodType].find(Boolean);
  // Without a word the label comes from the order's own payment presentation.
  const methodKey = words ? (`payment.method.${paymentMethodFromText(words)}` as const) : undefined;
  return {
    currency: order.fareTotal?.currency.trim() || "EUR",
    methodLabel: t(methodKey ?? orderPaymentPresentation(order).methodLabelKey),
  };
}

/** Pays the driver a tip. All attempts at the same amount are one payment, also after the page was left. */
export const usePayTip = (order: Order, currency: string) =>
  useChange({
    send: async (amountCents: number, requestId): Promise<unknown> =>
      payments.addTip({
        orderId: order.id,
        paymentIntentId: order.payment?.paymentId,
        tipAmount: { amountCents: BigInt(amountCents), currency },
        requestId,
      }),
    // An order takes one tip. Who has given it doesn't see the settlement that names it.
    ifUnanswered: async () => {
      // Looks at whether a tip can still be given: if not, the tip counts as paid. If it can, the
      // result is undefined rather than false, as in the check for a rating.
      const { postOrderTipAvailable } = await payments.getOrderPaymentMetadata({ orderId: order.id });
      return !postOrderTipAvailable || undefined;
    },
    keptAs: `tip/${order.id}`,
    isStored: true,
  });
