/*
 * Runs the two payments that can follow a change to an order: a raised priority fee and a change
 * that costs more. Both send a request, let the payer confirm if the answer holds a payment
 * action, and send again to learn the result. The caller supplies the sending and the confirming,
 * so no page or server is touched here. An outcome short of success is thrown as an error whose
 * outcome field tells the caller what to say.
 */
import {
  type AddPriorityFeeRequest,
  type AddPriorityFeeResponse,
  type ConfirmOrderChangeResponse,
  OrderChangeState,
  type OrderPaymentAction,
} from "#sdk/gen/orders/v1/order_pb";

/** A payment that the payer has to confirm, with what lets him choose one of his cards. */
export type PayableAction = OrderPaymentAction & { customerSession?: string };

export type CardOutcome = "confirmed" | "canceled";
/** `redirected` when the payer was sent to the provider's own page. */
export type ConfirmPayment = (action: PayableAction) => Promise<CardOutcome | "redirected">;
export type CreateCustomerSession = (paymentIntentId: string) => Promise<string>;

/**
 * Callers branch on the outcome, while the message only describes it.
 */
export class PriorityFeePaymentError extends Error {
  override readonly name = "PriorityFeePaymentError";
  constructor(readonly outcome: "pending" | "canceled" | "refunded" | "refund_required") {
    super(`The priority fee is not applied: ${outcome}`);
  }
}

export class OrderChangePaymentError extends Error {
  override readonly name = "OrderChangePaymentError";
  constructor(readonly outcome: "pending" | "canceled" | "refunded" | "closed") {
    super(`The change is not applied: ${outcome}`);
  }
}

async function askPayer(
  action: OrderPaymentAction,
  confirm: ConfirmPayment,
  createCustomerSession?: CreateCustomerSession,
) {
  // Only the form on our own page can use a customer session. With a checkout URL, or without a
  // way to create one, the action goes on as it is.
  if (action.checkoutUrl || !createCustomerSession) return confirm(action);
  return confirm({ ...action, customerSession: await createCustomerSession(action.paymentIntentId) });
}

export type PriorityFeeRequest = Pick<
  AddPriorityFeeRequest,
  "id" | "amountCents" | "paymentOperationId" | "paymentReturnUrl"
> & { note?: string };

type PriorityFeeAnswer = Pick<
  AddPriorityFeeResponse,
  "paymentAction" | "paymentOperationId" | "paymentState" | "order"
>;

/** Asks for a higher fee and has it paid. Only an applied fee is a success. */
export async function runPriorityFeePayment(
  request: PriorityFeeRequest,
  send: (request: PriorityFeeRequest & { cancelPayment?: boolean }) => Promise<PriorityFeeAnswer>,
  confirm: ConfirmPayment,
  createCustomerSession?: CreateCustomerSession,
): Promise<PriorityFeeAnswer> {
  let answer = await send(request);
  if (answer.paymentAction) {
    const outcome = await askPayer(answer.paymentAction, confirm, createCustomerSession);
    // The payer is still on the other page, so nothing can be asked yet and the fee counts as
    // pending.
    if (outcome === "redirected") throw new PriorityFeePaymentError("pending");
    // The second request must name the same operation as the first. The id from the answer comes
    // first, and the caller's own fills in when that is empty.
    const paymentOperationId = answer.paymentOperationId || request.paymentOperationId;
    const cancelPayment = outcome === "canceled";
    answer = await send({ ...request, paymentOperationId, cancelPayment });
    // A cancellation is sent as well, and the answer decides. If the payment went through before
    // it, the state is "applied" and the fee is a success despite the cancellation.
    if (cancelPayment && answer.paymentState !== "applied") {
      throw new PriorityFeePaymentError(answer.paymentState === "refund_required" ? "refund_required" : "canceled");
    }
  }
  const { paymentState, paymentAction } = answer;
  // An answer with neither state nor payment action also counts as success, since nothing is left
  // to pay. An empty state that still holds an action falls through and ends as "pending".
  if (paymentState === "applied" || (!paymentState && !paymentAction)) return answer;
  const isRefunded = paymentState === "refunded" || paymentState === "refund_required";
  throw new PriorityFeePaymentError(isRefunded ? paymentState : "pending");
}

type OrderChangeAnswer = Pick<ConfirmOrderChangeResponse, "paymentAction" | "changeRequest">;

/** Agrees to a change that costs more, and has it paid. */
export async function runOrderChangePayment(
  send: () => Promise<OrderChangeAnswer>,
  confirm: ConfirmPayment,
  createCustomerSession?: CreateCustomerSession,
): Promise<OrderChangeAnswer> {
  let answer = await send();
  if (answer.paymentAction) {
    const outcome = await askPayer(answer.paymentAction, confirm, createCustomerSession);
    // Unlike the fee, a canceled change sends no further request. A redirect is reported as
    // pending.
    if (outcome !== "confirmed") throw new OrderChangePaymentError(outcome === "canceled" ? "canceled" : "pending");
    answer = await send();
  }
  // Judges the first answer if nothing was to be paid, otherwise the second. An answer without a
  // change request has no state and ends as "closed".
  switch (answer.changeRequest?.state) {
    case OrderChangeState.APPLIED:
      return answer;
    case OrderChangeState.REFUNDED:
      throw new OrderChangePaymentError("refunded");
    case OrderChangeState.AWAITING_CUSTOMER:
      throw new OrderChangePaymentError("pending");
    default:
      throw new OrderChangePaymentError("closed");
  }
}
