/*
 * Gathers the storage, order and payment calls of a submission into one object. The hook hands out
 * an async function that first opens the storage of the current session, then passes the epoch it
 * got there to each server call, so all of them are bound to the session in which the submission
 * began. Two refusals are turned into normal results, an unknown order when reading and an already
 * cancelled one when cancelling; other failures of these two calls are thrown on to the caller.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError, createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import type { RefObject } from "react";
import { orderRefusalReason, scheduleOrderMutationSync } from "#app/orders";
import type { CardForm } from "#app/plans-payments/cards";
import {
  openSessionBoundStorage,
  orderTransport,
  platformDashboardUrl,
  platformDate,
  type StateStorage,
  sessionEpochCallOptions,
  useDashboardLocation,
} from "#app/runtime";
import {
  CancellationReason,
  type CreateInternalOrderRequest,
  type CreateInternalOrderResponse,
  CreateInternalOrderResponseSchema,
  type CreateOrderRequest,
  type Order,
  OrderService,
} from "#sdk/gen/orders/v1/order_pb";
import type { CreatePaymentIntentResponse } from "#sdk/gen/payments/v1/checkout_pb";
import { useCreateInternalOrder, useCreateOrder } from "../data/use-create-order";
import { captureMethodFor, createPaymentIntent, readPayment, reserveBalance } from "./payment-calls";

export type PaymentRequest = {
  orderId: string;
  quoteId: string;
  tipAmountCents: number;
  currency: string;
  /** Whether an earlier attempt may have begun to pay. */
  resume: boolean;
};

/** What a submission needs of the world. Every call belongs to the session in which it began. */
export type SubmissionServices = {
  storage: StateStorage;
  createOrder(request: CreateOrderRequest): Promise<Order | undefined>;
  createInternalOrder(request: CreateInternalOrderRequest): Promise<CreateInternalOrderResponse>;
  /** Nothing when the platform does not know it. */
  readOrder(orderId: string): Promise<Order | undefined>;
  cancelOrder(orderId: string): Promise<void>;
  /** Nothing when none was begun that could go on. */
  readPayment(orderId: string): Promise<CreatePaymentIntentResponse | undefined>;
  beginPayment(request: PaymentRequest): Promise<CreatePaymentIntentResponse>;
  /**
   * A key given by the caller stands here in place of the resume flag.
   */
  reserveBalance(request: Omit<PaymentRequest, "resume"> & { idempotencyKey: string }): Promise<void>;
  cardForm(): CardForm | null;
  returnUrl: string;
};

/** How the payer pays online. */
export type OnlinePaymentTerms = {
  scheduledAt: string;
  durationMin: number;
  /** One of the provider's ways to pay on a page of its own. */
  checkoutMethod: string;
  postDeliveryChargesConsent: boolean;
  card: RefObject<CardForm | null>;
};

/**
 * One client serves all submissions, since the session comes in with the options of each call and
 * not with the client.
 */
const orders = createClient(OrderService, orderTransport);

/** Opens what a submission needs, for the session of that moment. */
export function useSubmissionServices() {
  const { localizedPathname } = useDashboardLocation();
  const queryClient = useQueryClient();
  const { mutateAsync: createOrder } = useCreateOrder();
  const { mutateAsync: createInternalOrder } = useCreateInternalOrder();

  // Epoch, return URL and terms are fixed when the services are opened, so changed terms need a
  // new call. The rest in terms, by its type the checkout method and the consent, goes into every
  // payment request.
  return async ({ scheduledAt, durationMin, card, ...terms }: OnlinePaymentTerms): Promise<SubmissionServices> => {
    const { storage, expectedSessionEpoch } = await openSessionBoundStorage();
    // Throws before the services exist, so no order or payment goes out through them without
    // storage.
    if (!storage) throw new Error("No storage is available for order submission.");
    const call = sessionEpochCallOptions(expectedSessionEpoch);
    const returnUrl = platformDashboardUrl(localizedPathname);
    return {
      storage,
      returnUrl,
      createOrder: async (request) => (await createOrder({ ...request, expectedSessionEpoch })).order,
      // Makes a full message of the answer: fields left unset get their defaults, so a repeated
      // field can be read as an empty list.
      createInternalOrder: async (request) =>
        create(CreateInternalOrderResponseSchema, await createInternalOrder({ ...request, expectedSessionEpoch })),
      async readOrder(id) {
        try {
          return (await orders.getOrder({ id }, call)).order;
        } catch (error) {
          // Only this code means that there is no such order. A lost connection has to stay an
          // error, or the caller would take an existing order for a missing one.
          if (ConnectError.from(error).code === Code.NotFound) return undefined;
          throw error;
        }
      },
      async cancelOrder(id) {
        try {
          const { order } = await orders.cancelOrder({ id, reason: CancellationReason.CHANGE_DETAILS }, call);
          // Runs only when this call has cancelled the order, not when it was cancelled before.
          scheduleOrderMutationSync({ queryClient, order });
        } catch (error) {
          // Makes cancelling repeatable: a second try after a lost answer ends like a successful
          // one.
          if (orderRefusalReason(error) !== "already_cancelled") throw error;
        }
      },
      readPayment: (orderId) => readPayment(orderId, expectedSessionEpoch),
      // The date is read when the payment begins, not when the services are opened, so the capture
      // method fits that moment. The terms are spread after the request and win where both have a
      // field.
      beginPayment: (request) =>
        createPaymentIntent({
          ...request,
          ...terms,
          captureMethod: captureMethodFor(scheduledAt, durationMin, platformDate()),
          returnUrl,
          acceptsHostedCheckout: true,
          expectedSessionEpoch,
        }),
      reserveBalance: (request) => reserveBalance({ ...request, expectedSessionEpoch }),
      // Read anew on each call, because the form may appear or go away after the services were
      // opened.
      cardForm: () => card.current,
    };
  };
}
