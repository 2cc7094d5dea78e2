import { fromJsonString } from "@bufbuild/protobuf";
import { exactCents, isOrderAwaitingOnlinePayment, orderOfAttempt } from "#app/orders";
import {
  advanceCreateOrderPayment,
  type CreatedOrderRecord,
  type CreateOrderIdentity,
  type CreateOrderPaymentPlan,
  type CreateOrderRecoveryRecord,
  type CreateOrderSubmissionPlan,
  checkpointCreatedOrder,
  completeCreateOrderRecovery,
  type PlannedOrderRecord,
  planCreateOrderRecovery,
  platformDate,
  readCreateOrderRecovery,
  runCreateOrderWorkflow,
} from "#app/runtime";
import {
  CreateInternalOrderRequestSchema,
  type CreateInternalOrderResponse,
  CreateOrderRequestSchema,
  type Order,
} from "#sdk/gen/orders/v1/order_pb";
import { isOrderPaid, payOrder, readStandingOrder } from "./order-payment";
import { hasSameTerms, isSameOrder, orderDigest } from "./ordered-content";
import { isRefusal, PricingAuthorityError, SubmissionError } from "./submission-error";
import type { SubmissionServices } from "./submission-services";

/** One attempt to place an order. */
export type OrderAttempt = {
  identity: CreateOrderIdentity;
  /** Where an order opens once it exists. */
  destinationOf: (orderId: string) => string;
};

export type ReviewedOrder = OrderAttempt & { requestJson: string; submissionPlan: CreateOrderSubmissionPlan };

type PlacedOrder = { orderId: string; destinationHref: string; response?: CreateInternalOrderResponse | undefined };

export type SubmissionResult =
  | ({ kind: "done" } & PlacedOrder)
  /** The payer has to go to the provider's page; `resumeOrder` goes on from there. */
  | { kind: "hosted"; orderId: string; url: string }
  /** An order was placed under this intent before: this one, or another. Nothing was sent. */
  | ({ kind: "placed"; isSame: boolean } & PlacedOrder)
  /** What was begun under this intent is over, cancelled just now or already. The next order needs an intent of its own. */
  | { kind: "superseded"; isCancelled: boolean };

/**
 * Creates an order and has it paid. Each step is noted before the next begins, so that a repeat after a crash, a lost answer
 * or a closed window goes on where it stopped.
 */
export function submitOrder(
  order: ReviewedOrder,
  services: SubmissionServices,
  now = platformDate(),
): Promise<SubmissionResult> {
  const { identity, requestJson, submissionPlan } = order;
  const { storage } = services;
  const submission = runCreateOrderWorkflow(identity, async (): Promise<SubmissionResult> => {
    const earlier = await readCreateOrderRecovery(identity, { storage });
    if (earlier) {
      const isSame = await isSameOrder(earlier, requestJson, now);
      const isSameDeal = isSame && earlier.stage !== "terminal" && hasSameTerms(earlier, order);
      return settleEarlierOrder(earlier, { isSame, isSameDeal }, order, services);
    }
    const plan = { requestJson, submissionPlan, orderDigest: await orderDigest(requestJson, now) };
    const record = await planCreateOrderRecovery(identity, plan, { storage });
    if (record.stage !== "planned") throw new Error("This order was planned by somebody else.");
    return advanceCreateOrderCheckpoint(record, order, services);
  });
  return submission.catch(async (error) => {
    // The platform knows an order under this intent of which no record is left here.
    const orderId = orderOfAttempt(error);
    if (!orderId || (await readStandingOrder(orderId, services))) throw error;
    return { kind: "superseded", isCancelled: false };
  });
}

/** Goes on with the order whose payer comes back, as it was noted. What a screen shows by now makes no difference. */
export function resumeOrder(identity: CreateOrderIdentity, services: SubmissionServices): Promise<SubmissionResult> {
  return runCreateOrderWorkflow(identity, async () => {
    const record = await readCreateOrderRecovery(identity, { storage: services.storage });
    if (!record) throw new Error("Create-order recovery plan is missing.");
    return completeOrderPayment(record, services);
  });
}

/** How orders are looked up, which sends and changes nothing. */
export type OrderLookup = Pick<SubmissionServices, "storage" | "readOrder"> & {
  findOrderSince(sinceMs: number, isIt: (order: Order) => boolean): Promise<Order | undefined>;
};

/**
 * The order that was begun, if it is placed by now: its answer was lost, or it was paid from another page. Whoever presses
 * meanwhile doesn't wait for it.
 */
export async function findPlacedOrder(attempt: OrderAttempt, lookup: OrderLookup): Promise<PlacedOrder | undefined> {
  const { storage } = lookup;
  const record = await readCreateOrderRecovery(attempt.identity, { storage });
  const order = record && (await readBegunOrder(record, lookup));
  if (!order || isOrderAwaitingOnlinePayment(order)) return undefined;
  return runCreateOrderWorkflow(attempt.identity, async () => {
    const latest = await readCreateOrderRecovery(attempt.identity, { storage });
    if (latest?.stage !== record.stage) return undefined;
    if (record.stage === "planned") await noteOrder(record, { order }, attempt, lookup);
    return assertCreated(await completeCreateOrderRecovery(record, { storage }));
  });
}

async function readBegunOrder(record: CreateOrderRecoveryRecord, lookup: OrderLookup): Promise<Order | undefined> {
  if (record.stage !== "planned") return readStandingOrder(record.orderId, lookup);
  // Nothing but its price tells an order from others, and a fleet's own have none.
  if (isInternal(record)) return undefined;
  const found = await lookup.findOrderSince(record.createdAtMs, (order) => hasReviewedPrice({ order }, record));
  return found && readStandingOrder(found.id, lookup);
}

/** Makes way for something that is no order, such as a series. Nothing is answered when nothing was begun. */
export function replaceOrder(
  attempt: OrderAttempt,
  services: SubmissionServices,
): Promise<SubmissionResult | undefined> {
  return runCreateOrderWorkflow(attempt.identity, async () => {
    const earlier = await readCreateOrderRecovery(attempt.identity, { storage: services.storage });
    return earlier ? settleEarlierOrder(earlier, { isSame: false, isSameDeal: false }, attempt, services) : undefined;
  });
}

type Likeness = {
  /** The same is ordered. */
  isSame: boolean;
  /** It also costs the same and is paid in the same way. */
  isSameDeal: boolean;
};

/**
 * Goes on with an order that was begun under the same intent. One that is placed stands, whatever is wanted now; one that
 * still waits gives way to another.
 */
async function settleEarlierOrder(
  earlier: CreateOrderRecoveryRecord,
  { isSame, isSameDeal }: Likeness,
  attempt: OrderAttempt,
  services: SubmissionServices,
): Promise<SubmissionResult> {
  let record = earlier;
  let isWanted = isSameDeal;
  let response: CreateInternalOrderResponse | undefined;
  if (record.stage === "planned") {
    // Whether it ever reached the platform, only a repeat can tell. What is refused was never created.
    const answer = await sendRequest(record, services).catch((error) => {
      if (!isRefusal(error)) throw error;
    });
    if (!answer) return { kind: "superseded", isCancelled: false };
    isWanted &&= hasReviewedPrice(answer, record);
    record = await noteOrder(record, answer, attempt, services);
    response = answer.response;
  }
  const order = await readStandingOrder(record.orderId, services);
  if (!order) return { kind: "superseded", isCancelled: false };

  const isFinished = earlier.stage === "terminal" || (earlier.stage === "order_created" && !isPayable(earlier));
  if (!isFinished) {
    if (isWanted) return completeOrderPayment(record, services, response);
    const isPaid = isPayable(record) && (await isOrderPaid(order, record, services));
    if (!isPaid && (await tryToCancel(record.orderId, services))) return { kind: "superseded", isCancelled: true };
  }
  if (isSame && record.stage === "order_created" && isInternal(record)) {
    response ??= await repeatRequest(record, services);
  }
  const { orderId, destinationHref } = await completeCreateOrderRecovery(record, { storage: services.storage }).then(
    assertCreated,
  );
  return { kind: "placed", isSame, orderId, destinationHref, response };
}

/** Answers whether it worked. What the platform does not take back stands, such as an order with a driver on his way. */
async function tryToCancel(orderId: string, services: SubmissionServices): Promise<boolean> {
  try {
    await services.cancelOrder(orderId);
    return true;
  } catch (error) {
    if (isRefusal(error)) return false;
    throw error;
  }
}

const isInternal = ({ methodName }: CreateOrderIdentity) => methodName === "CreateInternalOrder";
const isPayable = (record: CreateOrderRecoveryRecord): record is CreatedOrderRecord =>
  record.stage === "order_created" && record.paymentPlan.stage !== "not_required";

type CreateAnswer = { order?: Order | undefined; response?: CreateInternalOrderResponse };

async function sendRequest(
  record: PlannedOrderRecord | CreatedOrderRecord,
  services: SubmissionServices,
): Promise<CreateAnswer> {
  if (!isInternal(record)) {
    return { order: await services.createOrder(fromJsonString(CreateOrderRequestSchema, record.requestJson)) };
  }
  const request = fromJsonString(CreateInternalOrderRequestSchema, record.requestJson);
  const response = await services.createInternalOrder(request);
  return { order: response.order, response };
}

/** Only the answer to its creation names what else came with a fleet's own order. */
async function repeatRequest(record: CreatedOrderRecord, services: SubmissionServices) {
  const { response } = await sendRequest(record, services);
  if (response?.order?.id === record.orderId) return response;
  throw new Error("CreateInternalOrder replay did not match the durable order checkpoint.");
}

/** Creates what was planned. An order that costs something else than was reviewed is cancelled at once. */
async function advanceCreateOrderCheckpoint(
  record: PlannedOrderRecord,
  attempt: OrderAttempt,
  services: SubmissionServices,
): Promise<SubmissionResult> {
  const answer = await sendRequest(record, services);
  if (answer.order?.id && !hasReviewedPrice(answer, record)) {
    await services.cancelOrder(answer.order.id);
    throw new PricingAuthorityError();
  }
  return completeOrderPayment(await noteOrder(record, answer, attempt, services), services, answer.response);
}

async function noteOrder(
  record: PlannedOrderRecord,
  { order }: CreateAnswer,
  { destinationOf }: OrderAttempt,
  { storage }: Pick<SubmissionServices, "storage">,
): Promise<CreatedOrderRecord> {
  if (!order?.id) throw new SubmissionError("submitError");
  const checkpoint = {
    orderId: order.id,
    destinationHref: destinationOf(order.id),
    paymentPlan: paymentPlanOf(record, readPricingAuthority(order)),
  };
  const noted = await checkpointCreatedOrder(record, checkpoint, { storage });
  if (noted.stage !== "order_created")
    throw new Error("Create-order checkpoint conflicts with durable recovery state.");
  return noted;
}

type PricingAuthority = { quoteId: string; fareCents: number | undefined; currency: string };

const readPricingAuthority = ({ pricingSnapshot, fareTotal }: Order): PricingAuthority => ({
  quoteId: pricingSnapshot?.quoteId.trim() ?? "",
  fareCents: fareTotal && exactCents(fareTotal.amountCents),
  currency: fareTotal?.currency.trim() ?? "",
});

/** Whether an order costs what its customer has reviewed. A fleet's own orders have no price to keep to. */
function hasReviewedPrice({ order }: CreateAnswer, record: PlannedOrderRecord): boolean {
  if (isInternal(record) || !order) return true;
  const { reviewedQuoteId, reviewedFareCents, reviewedCurrency } = record.submissionPlan;
  const { quoteId, fareCents, currency } = readPricingAuthority(order);
  return (
    quoteId === reviewedQuoteId &&
    fareCents === reviewedFareCents &&
    currency !== "" &&
    currency.toLowerCase() === reviewedCurrency.toLowerCase()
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
  const { storage } = services;
  if (record.stage === "order_created" && isPayable(record)) {
    const resume = record.paymentPlan.stage === "payment_pending";
    await advanceCreateOrderPayment(record, "payment_pending", { storage });
    const hosted = await payOrder(record, services, resume);
    if (hosted) return { kind: "hosted", orderId: record.orderId, url: hosted.checkoutUrl };
  }
  const { orderId, destinationHref } = assertCreated(await completeCreateOrderRecovery(record, { storage }));
  return { kind: "done", orderId, destinationHref, response };
}

function assertCreated(record: CreateOrderRecoveryRecord) {
  if (record.stage === "planned") throw new Error("Create-order recovery did not reach an order checkpoint.");
  return record;
}
