import { isRecord } from "./common-values";

const RECORD_VERSION = 1;

/** One attempt to create one order, by one user in one organization. */
export type CreateOrderIdentity = {
  clientIntentId: string;
  /** The call that creates the order: `CreateOrder` or `CreateInternalOrder`. */
  methodName: string;
  /** The scope key of the user and the organization. */
  scope: string;
};

/** What the user has agreed to, from the reviewed quote. */
export type CreateOrderSubmissionPlan = {
  reviewedQuoteId: string;
  reviewedFareCents: number;
  reviewedCurrency: string;
  tipAmountCents: number;
  billingMode: string;
  paymentMethod: string;
  /** With which of the provider's ways to pay, if the provider's page asks for it. */
  checkoutMethod?: string;
};

export const PAYMENT_STAGES = ["not_required", "payment_required", "payment_pending"] as const;
export type CreateOrderPaymentStage = (typeof PAYMENT_STAGES)[number];

export type CreateOrderPaymentPlan = {
  billingMode: string;
  currency: string;
  paymentMethod: string;
  quoteId: string;
  fareAmountCents: number;
  tipAmountCents: number;
  totalAmountCents: number;
  stage: CreateOrderPaymentStage;
};

type RecordBase = CreateOrderIdentity & {
  version: typeof RECORD_VERSION;
  createdAtMs: number;
  updatedAtMs: number;
  /** Tells to the end whether another order is the one that was begun. Records from before it was kept lack it. */
  orderDigest?: string;
};
type Planned = { requestJson: string; submissionPlan: CreateOrderSubmissionPlan };
type Created = Planned & { orderId: string; destinationHref: string; paymentPlan: CreateOrderPaymentPlan };
type Finished = { orderId: string; destinationHref: string; completedAtMs: number };

export type PlannedOrderRecord = RecordBase & { stage: "planned" } & Planned;
export type CreatedOrderRecord = RecordBase & { stage: "order_created" } & Created;
export type TerminalOrderRecord = RecordBase & { stage: "terminal" } & Finished;

/** How far an order is: to be created, created and to be paid, or done. */
export type CreateOrderRecoveryRecord = PlannedOrderRecord | CreatedOrderRecord | TerminalOrderRecord;

const isText = (value: unknown): value is string => typeof value === "string";
const isFilled = (value: unknown) => isText(value) && value !== "";
const isWhole = (value: unknown): value is number => Number.isSafeInteger(value);

export function isCreateOrderSubmissionPlan(value: unknown): value is CreateOrderSubmissionPlan {
  if (!isRecord(value)) return false;
  const { reviewedQuoteId, reviewedCurrency, billingMode, paymentMethod, reviewedFareCents, tipAmountCents } = value;
  return (
    (value.checkoutMethod === undefined || isText(value.checkoutMethod)) &&
    [reviewedQuoteId, reviewedCurrency, billingMode, paymentMethod].every(isText) &&
    isWhole(reviewedFareCents) &&
    isWhole(tipAmountCents)
  );
}

export function isCreateOrderPaymentPlan(value: unknown): value is CreateOrderPaymentPlan {
  if (!isRecord(value)) return false;
  const { billingMode, currency, paymentMethod, quoteId, fareAmountCents, tipAmountCents, totalAmountCents } = value;
  return (
    [billingMode, currency, paymentMethod, quoteId].every(isText) &&
    isWhole(fareAmountCents) &&
    isWhole(tipAmountCents) &&
    isWhole(totalAmountCents) &&
    totalAmountCents === fareAmountCents + tipAmountCents &&
    PAYMENT_STAGES.some((stage) => stage === value.stage)
  );
}

/** Reads a stored record. One that is damaged or belongs to somebody else is an error, never an empty start. */
export function parseCreateOrderRecord(text: string, identity: CreateOrderIdentity): CreateOrderRecoveryRecord {
  let value: unknown;
  try {
    value = JSON.parse(text);
  } catch (cause) {
    throw new Error("Durable create-order recovery state is corrupt.", { cause });
  }
  if (!isRecord(value) || Array.isArray(value)) throw new Error("Durable create-order recovery state is invalid.");
  const isOwn =
    value.version === RECORD_VERSION &&
    value.clientIntentId === identity.clientIntentId &&
    value.methodName === identity.methodName &&
    value.scope === identity.scope &&
    (value.orderDigest === undefined || isText(value.orderDigest));
  if (!isOwn || !isWhole(value.createdAtMs) || !isWhole(value.updatedAtMs)) {
    throw new Error("Durable create-order recovery identity is invalid.");
  }
  const isPlan = isText(value.requestJson) && isCreateOrderSubmissionPlan(value.submissionPlan);
  const hasOrder = isFilled(value.orderId) && isFilled(value.destinationHref);
  if (value.stage === "planned") {
    if (!isPlan) throw new Error("Durable planned create-order state is invalid.");
  } else if (value.stage === "order_created") {
    if (!isPlan || !hasOrder || !isCreateOrderPaymentPlan(value.paymentPlan)) {
      throw new Error("Durable post-create order state is invalid.");
    }
  } else if (value.stage === "terminal") {
    if (!hasOrder || !isWhole(value.completedAtMs)) throw new Error("Durable terminal create-order state is invalid.");
  } else {
    throw new Error("Durable create-order recovery stage is invalid.");
  }
  return value as CreateOrderRecoveryRecord;
}

export type CreateOrderPlan = Planned & Pick<RecordBase, "orderDigest">;

export function createPlannedRecord(
  identity: CreateOrderIdentity,
  { requestJson, submissionPlan, orderDigest }: CreateOrderPlan,
  nowMs: number,
): PlannedOrderRecord {
  const { clientIntentId, methodName, scope } = identity;
  return {
    clientIntentId,
    methodName,
    scope,
    version: RECORD_VERSION,
    createdAtMs: nowMs,
    updatedAtMs: nowMs,
    stage: "planned",
    requestJson,
    submissionPlan,
    ...(orderDigest && { orderDigest }),
  };
}
