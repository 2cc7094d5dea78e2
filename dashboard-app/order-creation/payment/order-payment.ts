import type { CreatedOrderRecord } from "#app/runtime";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { classifyOnlinePayment, classifyPaymentIntentStatus } from "./online-payment";
import { isRefusal, OrderPaymentError, SubmissionError } from "./submission-error";
import type { PaymentRequest, SubmissionServices } from "./submission-services";

/** The order, unless it was cancelled since. */
export async function readStandingOrder(
  orderId: string,
  { readOrder }: Pick<SubmissionServices, "readOrder">,
): Promise<Order | undefined> {
  const order = await readOrder(orderId);
  return order?.status === OrderStatus.CANCELLED ? undefined : order;
}

/** Whether money has come in for an order, from whichever screen or page. While that is open, nobody may cancel it. */
export async function isOrderPaid(
  { payment, id }: Order,
  { paymentPlan }: CreatedOrderRecord,
  services: SubmissionServices,
): Promise<boolean> {
  if (payment?.status === PaymentStatus.SUCCEEDED) return true;
  if (paymentPlan.paymentMethod !== "stripe") return false;
  const answer = await services.readPayment(id);
  if (!answer) return false;
  const { kind } = classifyOnlinePayment(answer);
  if (kind === "pending") throw new SubmissionError("paymentProcessing");
  return kind === "secured";
}

/** Has an order paid. Answers with the provider's page when its payer has to go there. */
export async function payOrder(
  record: CreatedOrderRecord,
  services: SubmissionServices,
  resume: boolean,
): Promise<{ checkoutUrl: string } | undefined> {
  const { orderId, paymentPlan } = record;
  const { quoteId, tipAmountCents, currency, paymentMethod } = paymentPlan;
  const request = { orderId, quoteId, tipAmountCents, currency };
  const isBalance = paymentMethod === "ledger";
  if (!isBalance && paymentMethod !== "stripe") throw new Error("Durable order payment recovery state is invalid.");
  try {
    if (!isBalance) return await payOnline({ ...request, resume }, services);
    await services.reserveBalance({ ...request, idempotencyKey: `ledger-reserve-${orderId}` });
    return undefined;
  } catch (error) {
    const isOver = isRefusal(error) || (error instanceof SubmissionError && error.textKey === "paymentCanceled");
    // If it cannot be cancelled, the next attempt finds it.
    const end = isOver ? await endUnpaidOrder(record, services).catch(() => "kept") : "kept";
    if (end === "paid") return undefined;
    throw new OrderPaymentError(isBalance ? "walletPaymentFailed" : "paymentFailed", end === "cancelled", error);
  }
}

/** An order that nobody will pay must not wait for its payment, and one that is paid must not be cancelled. */
async function endUnpaidOrder(record: CreatedOrderRecord, services: SubmissionServices): Promise<"paid" | "cancelled"> {
  const order = await readStandingOrder(record.orderId, services);
  if (order && (await isOrderPaid(order, record, services))) return "paid";
  if (order) await services.cancelOrder(record.orderId);
  return "cancelled";
}

/** Has the payer pay on this page; answers with the provider's page where that is needed. */
async function payOnline(
  request: PaymentRequest,
  services: SubmissionServices,
): Promise<{ checkoutUrl: string } | undefined> {
  const answer = await services.beginPayment(request);
  const payment = classifyOnlinePayment(answer);
  if (payment.kind === "hosted") return { checkoutUrl: payment.url };
  if (payment.kind === "pending") throw new SubmissionError("paymentProcessing");
  if (payment.kind === "failed") throw new SubmissionError("paymentCanceled");
  if (payment.kind === "secured") return undefined;

  const form = services.cardForm();
  if (!form) throw new SubmissionError("paymentFailed");
  await form.submit();
  const isChallenge = payment.confirmation === "next_action";
  const { status } = isChallenge
    ? await form.handleNextAction(payment.clientSecret)
    : await form.confirm(payment.clientSecret, services.returnUrl);
  switch (classifyPaymentIntentStatus(status)) {
    case "success":
      return undefined;
    case "pending":
      throw new SubmissionError("paymentProcessing");
    case "failed":
      throw new SubmissionError("paymentCanceled");
    default:
      throw new SubmissionError(isChallenge ? "paymentActionRequired" : "paymentStatusUnavailable");
  }
}
