import { fromJsonString } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { exactCents } from "#app/orders";
import type { CardForm } from "#app/plans-payments/cards";
import {
  advanceCreateOrderPayment,
  type CreatedOrderRecord,
  type CreateOrderIdentity,
  type CreateOrderPaymentPlan,
  type CreateOrderRecoveryRecord,
  type CreateOrderSubmissionPlan,
  checkpointCreatedOrder,
  completeCreateOrderRecovery,
  isRecord,
  type PlannedOrderRecord,
  planCreateOrderRecovery,
  readCreateOrderRecovery,
  retireCreateOrderRecovery,
  runCreateOrderWorkflow,
  type StateStorage,
} from "#app/runtime";
import {
  type CreateInternalOrderRequest,
  CreateInternalOrderRequestSchema,
  type CreateInternalOrderResponse,
  type CreateOrderRequest,
  CreateOrderRequestSchema,
  type Order,
} from "#sdk/gen/orders/v1/order_pb";
import type { CreatePaymentIntentResponse } from "#sdk/gen/payments/v1/checkout_pb";
import { classifyOnlinePayment, classifyPaymentIntentStatus } from "./online-payment";

/** A failure with a text of its own in `dashboardOrderConfirm`. */
export type SubmissionTextKey =
  | "submitError"
  | "quoteUnavailable"
  | "paymentProcessing"
  | "paymentCanceled"
  | "paymentFailed"
  | "paymentStatusUnavailable"
  | "paymentActionRequired"
  | "walletPaymentFailed";

export class SubmissionError extends Error {
  override readonly name = "SubmissionError";
  constructor(
    readonly textKey: SubmissionTextKey,
    options?: ErrorOptions,
  ) {
    super(textKey, options);
  }
}

/** The order exists at another price than the one that was reviewed. It was cancelled and nothing was charged. */
export class PricingAuthorityError extends Error {
  override readonly name = "PricingAuthorityError";
  constructor() {
    super("CreateOrder returned an order without the reviewed pricing authority.");
  }
}

/** The order exists and is not paid. `isReleased` tells that it was cancelled, since it never will be. */
export class OrderPaymentError extends Error {
  override readonly name = "OrderPaymentError";
  constructor(
    readonly fallbackKey: SubmissionTextKey,
    readonly isReleased: boolean,
    cause: unknown,
  ) {
    super("The order is not paid", { cause });
  }
}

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
  cancelOrder(orderId: string): Promise<void>;
  beginPayment(request: PaymentRequest): Promise<CreatePaymentIntentResponse>;
  reserveBalance(request: Omit<PaymentRequest, "resume"> & { idempotencyKey: string }): Promise<void>;
  cardForm(): CardForm | null;
  returnUrl: string;
};

export type ReviewedOrder = {
  identity: CreateOrderIdentity;
  requestJson: string;
  submissionPlan: CreateOrderSubmissionPlan;
  /** Where an order opens once it exists. */
  destinationOf: (orderId: string) => string;
};

export type SubmissionResult =
  | { kind: "done"; orderId: string; destinationHref: string; response?: CreateInternalOrderResponse }
  /** The payer has to go to the provider's page; the next attempt goes on from there. */
  | { kind: "hosted"; orderId: string; url: string }
  /** An earlier attempt was for another order and is settled; this one needs an intent of its own. */
  | { kind: "superseded" };

/**
 * Creates an order and has it paid. Each step is noted before the next begins, so that a repeat after a crash, a lost answer
 * or a closed window goes on where it stopped.
 */
export function submitOrder(order: ReviewedOrder, services: SubmissionServices): Promise<SubmissionResult> {
  const { identity, requestJson, submissionPlan } = order;
  const options = { storage: services.storage };
  return runCreateOrderWorkflow(identity, async () => {
    const earlier = await readCreateOrderRecovery(identity, options);
    if (earlier && earlier.stage !== "terminal" && !isSameOrder(earlier, order)) {
      await settleAttempt(earlier, services);
      return { kind: "superseded" };
    }
    const record = await planCreateOrderRecovery(identity, { requestJson, submissionPlan }, options);
    return advanceCreateOrderCheckpoint(record, order, services);
  });
}

/**
 * Takes back an order that may have been begun, before something else takes its place. Answers whether there was one: its
 * intent is then spent.
 */
export function abandonOrder(identity: CreateOrderIdentity, services: SubmissionServices): Promise<boolean> {
  return runCreateOrderWorkflow(identity, async () => {
    const earlier = await readCreateOrderRecovery(identity, { storage: services.storage });
    if (!earlier || earlier.stage === "terminal") return false;
    await settleAttempt(earlier, services);
    return true;
  });
}

/** Whether somebody who sees this order would get the one that was begun, at the price that he sees. */
function isSameOrder(
  earlier: PlannedOrderRecord | CreatedOrderRecord,
  { requestJson, submissionPlan }: ReviewedOrder,
): boolean {
  // A price that is asked anew has another id, and says the same.
  const { reviewedQuoteId: _old, ...oldPlan } = earlier.submissionPlan;
  const { reviewedQuoteId: _new, ...newPlan } = submissionPlan;
  const isSamePlan = Object.entries(newPlan).every(([key, value]) => oldPlan[key as keyof typeof oldPlan] === value);
  return isSamePlan && orderContent(earlier.requestJson) === orderContent(requestJson);
}

function orderContent(requestJson: string): string {
  const request: unknown = JSON.parse(requestJson);
  if (!isRecord(request)) return requestJson;
  const { quoteId, fleetQuoteId, locale, ...content } = request;
  return JSON.stringify(content);
}

/** Undoes what an attempt may have done, as far as it ever reached the platform, and forgets it. */
async function settleAttempt(
  record: PlannedOrderRecord | CreatedOrderRecord,
  services: SubmissionServices,
): Promise<void> {
  await cancelAttempt(record, services);
  await retireCreateOrderRecovery(record, { storage: services.storage });
}

async function cancelAttempt(
  record: PlannedOrderRecord | CreatedOrderRecord,
  services: SubmissionServices,
): Promise<void> {
  if (record.stage === "order_created") return services.cancelOrder(record.orderId);
  try {
    const { order } = await sendRequest(record, services);
    if (order?.id) await services.cancelOrder(order.id);
  } catch (error) {
    // What the platform refuses was never created.
    if (!isRefusal(error)) throw error;
  }
}

const REFUSALS: readonly Code[] = [
  Code.InvalidArgument,
  Code.FailedPrecondition,
  Code.NotFound,
  Code.OutOfRange,
  Code.PermissionDenied,
];

/** Whether the platform has decided, and would decide the same again. */
const isRefusal = (error: unknown): boolean => error instanceof ConnectError && REFUSALS.includes(error.code);

const isInternal = ({ methodName }: CreateOrderIdentity) => methodName === "CreateInternalOrder";

async function sendRequest(
  record: PlannedOrderRecord | CreatedOrderRecord,
  services: SubmissionServices,
): Promise<{ order?: Order | undefined; response?: CreateInternalOrderResponse }> {
  if (!isInternal(record)) {
    return { order: await services.createOrder(fromJsonString(CreateOrderRequestSchema, record.requestJson)) };
  }
  const request = fromJsonString(CreateInternalOrderRequestSchema, record.requestJson);
  const response = await services.createInternalOrder(request);
  return { order: response.order, response };
}

async function advanceCreateOrderCheckpoint(
  record: CreateOrderRecoveryRecord,
  order: ReviewedOrder,
  services: SubmissionServices,
): Promise<SubmissionResult> {
  if (record.stage === "planned") {
    const { order: created, response } = await sendRequest(record, services);
    if (!created?.id) throw new SubmissionError("submitError");
    const price = readPricingAuthority(created);
    if (!isInternal(record) && !isReviewedPrice(price, record.submissionPlan)) {
      await services.cancelOrder(created.id);
      throw new PricingAuthorityError();
    }
    const checkpointed = await checkpointCreatedOrder(
      record,
      {
        orderId: created.id,
        destinationHref: order.destinationOf(created.id),
        paymentPlan: paymentPlanOf(record, price),
      },
      { storage: services.storage },
    );
    return completeOrderPayment(checkpointed, services, response);
  }
  if (record.stage === "order_created" && isInternal(record)) {
    const { response } = await sendRequest(record, services);
    if (response?.order?.id !== record.orderId) {
      throw new Error("CreateInternalOrder replay did not match the durable order checkpoint.");
    }
    return completeOrderPayment(record, services, response);
  }
  return completeOrderPayment(record, services);
}

type PricingAuthority = { quoteId: string; fareCents: number | undefined; currency: string };

const readPricingAuthority = ({ pricingSnapshot, fareTotal }: Order): PricingAuthority => ({
  quoteId: pricingSnapshot?.quoteId.trim() ?? "",
  fareCents: fareTotal && exactCents(fareTotal.amountCents),
  currency: fareTotal?.currency.trim() ?? "",
});

function isReviewedPrice(price: PricingAuthority, plan: CreateOrderSubmissionPlan): boolean {
  return (
    price.quoteId === plan.reviewedQuoteId &&
    price.fareCents === plan.reviewedFareCents &&
    price.currency !== "" &&
    price.currency.toLowerCase() === plan.reviewedCurrency.toLowerCase()
  );
}

function paymentPlanOf(record: PlannedOrderRecord, price: PricingAuthority): CreateOrderPaymentPlan {
  const { billingMode, paymentMethod, tipAmountCents, reviewedCurrency } = record.submissionPlan;
  const fareAmountCents = price.fareCents ?? 0;
  const totalAmountCents = fareAmountCents + tipAmountCents;
  const isFree = totalAmountCents === 0 || paymentMethod === "cash" || billingMode === "monthly_invoice";
  return {
    billingMode,
    paymentMethod,
    currency: (price.currency || reviewedCurrency).toLowerCase(),
    fareAmountCents,
    tipAmountCents,
    totalAmountCents,
    quoteId: price.quoteId,
    stage: isInternal(record) || isFree ? "not_required" : "payment_required",
  };
}

async function completeOrderPayment(
  record: CreateOrderRecoveryRecord,
  services: SubmissionServices,
  response?: CreateInternalOrderResponse,
): Promise<SubmissionResult> {
  if (record.stage === "planned") throw new Error("Create-order recovery did not reach an order checkpoint.");
  if (record.stage === "order_created" && !isInternal(record) && record.paymentPlan.stage !== "not_required") {
    const resume = record.paymentPlan.stage === "payment_pending";
    await advanceCreateOrderPayment(record, "payment_pending", { storage: services.storage });
    const hosted = await payOrder(record, services, resume);
    if (hosted) return hosted;
  }
  const { orderId, destinationHref } = await completeCreateOrderRecovery(record, { storage: services.storage }).then(
    assertCreated,
  );
  return { kind: "done", orderId, destinationHref, ...(response && { response }) };
}

function assertCreated(record: CreateOrderRecoveryRecord) {
  if (record.stage === "planned") throw new Error("Create-order recovery did not reach an order checkpoint.");
  return record;
}

async function payOrder(
  { orderId, paymentPlan }: CreatedOrderRecord,
  services: SubmissionServices,
  resume: boolean,
): Promise<SubmissionResult | undefined> {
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
    // An order that nobody will pay must not wait for its payment. If cancelling fails, the next attempt finds it.
    const isReleased =
      isOver &&
      (await services.cancelOrder(orderId).then(
        () => true,
        () => false,
      ));
    throw new OrderPaymentError(isBalance ? "walletPaymentFailed" : "paymentFailed", isReleased, error);
  }
}

/** Has the payer pay on this page; answers with the provider's page where that is needed. */
async function payOnline(request: PaymentRequest, services: SubmissionServices): Promise<SubmissionResult | undefined> {
  const answer = await services.beginPayment(request);
  const payment = classifyOnlinePayment(answer);
  if (payment.kind === "hosted") return { kind: "hosted", orderId: request.orderId, url: payment.url };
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
