/*
 * Raises an order's priority fee and takes the payment it needs, on this page or at a hosted
 * checkout. The change hands the request, the service call, a confirm step and the customer
 * session factory to the payment loop. When an action names a checkout URL, the input is parked in
 * a ref, so that the hosted payment's callback can send the same change again. A success first
 * ends the hosted payment, then schedules the order sync and last tells the caller.
 */
import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import { currentPriorityFeeCents, readOrderBack, scheduleOrderMutationSync } from "#app/orders";
import { orderTransport, platformDashboardUrl, useDashboardLocation } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { OrderService } from "#sdk/gen/orders/v1/order_pb";
import { createCustomerSession } from "../payments/customer-session";
import { type ConfirmPayment, PriorityFeePaymentError, runPriorityFeePayment } from "../payments/payment-loops";
import { useHostedPayment } from "../payments/use-hosted-payment";

const orders = createClient(OrderService, orderTransport);

/** `amountCents` is the new total of the fee. */
export type PriorityFeeInput = { id: string; amountCents: number; note?: string };

const isOver = (failure: unknown) =>
  failure instanceof PriorityFeePaymentError && ["canceled", "refunded"].includes(failure.outcome);

type Options = {
  /** Takes the card on this page. */
  confirmHere: ConfirmPayment;
  /** The fee is raised, at once or after a payment elsewhere. */
  onSuccess: (fee: PriorityFeeInput) => void;
};

/** Raises the fee of an order. The same wish keeps one payment, however often it is tried. */
export function useAddPriorityFee({ confirmHere, onSuccess }: Options) {
  const queryClient = useQueryClient();
  const { localizedPathname } = useDashboardLocation();
  const paidElsewhere = useRef<PriorityFeeInput | undefined>(undefined);
  // The callback uses `mutation`, which is declared further down, so it must not run before this
  // hook's render has got there.
  const hosted = useHostedPayment(async () => {
    if (paidElsewhere.current && !mutation.isPending) await mutation.mutateAsync(paidElsewhere.current);
  });

  const mutation = useChange({
    send: (input: PriorityFeeInput, paymentOperationId) => {
      const confirm: ConfirmPayment = (action) => {
        if (!action.checkoutUrl) return confirmHere(action);
        // Parked before the customer is sent off, so the callback finds the input whenever it
        // runs.
        paidElsewhere.current = input;
        return hosted.send(action.checkoutUrl);
      };
      const paymentReturnUrl = platformDashboardUrl(localizedPathname);
      // `BigInt` throws on a fraction, so the amount must be whole cents.
      const request = { ...input, amountCents: BigInt(input.amountCents), paymentOperationId, paymentReturnUrl };
      const send = (call: Parameters<typeof orders.addPriorityFee>[0]) => orders.addPriorityFee(call);
      return runPriorityFeePayment(request, send, confirm, createCustomerSession);
    },
    // Compares totals, not steps: after a raise from 300 to 500, an order that reads 500 has it.
    ifUnanswered: ({ id, amountCents }) => readOrderBack(id, (order) => currentPriorityFeeCents(order) === amountCents),
    keptAs: "priority-fee",
    isStored: true,
    goesOnAfter: (failure) => !isOver(failure),
    onSuccess: ({ order }, fee) => {
      hosted.end();
      scheduleOrderMutationSync({ queryClient, orderId: fee.id, ...(order && { order }) });
      onSuccess(fee);
    },
  });
  return mutation;
}
