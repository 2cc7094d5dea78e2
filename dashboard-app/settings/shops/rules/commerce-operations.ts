/*
 * Defines what a page of shop orders looks like and how such pages are requested, joined and read.
 * The schemas check an answer, and the exported types are derived from them, so the two cannot
 * drift apart. Filters and a cursor become the query of one page, and further pages are merged by
 * a key of provider and id. The remaining functions choose the time to show for a payment and tell
 * payment issues from others.
 */
import { z } from "zod";

/**
 * The keys are the values used in answers and filters; the names beside them are for display.
 */
export const SHOP_PROVIDERS = { shopify: "Shopify", woocommerce: "WooCommerce", shopware: "Shopware" } as const;
export type ShopProvider = keyof typeof SHOP_PROVIDERS;
export const OPERATION_STATES = ["attention", "in_progress", "active", "cancelled"] as const;
export type OperationState = (typeof OPERATION_STATES)[number];

const text = z.string().min(1);
/**
 * Counts and cents are whole numbers of at least 0, so a refund is a positive amount of its own
 * and not a negative one.
 */
const count = z.int().min(0);
/**
 * A time is only checked to be non-empty text or null, not to be a valid date.
 */
const time = text.nullable();
const money = z.object({ amountCents: count, currency: z.string().regex(/^[A-Z]{3}$/) });

/**
 * Both state lists are closed: one unlisted value makes the whole page fail its check. A new state
 * also needs a text wherever states are mapped to translations.
 */
const paymentSchema = z.object({
  orderId: text,
  authorizationState: z.enum([
    "not_started",
    "processing",
    "action_required",
    "payment_method_required",
    "declined",
    "authorized",
    "terminal",
  ]),
  settlementState: z.enum([
    "not_started",
    "authorization_held",
    "capture_pending",
    "captured",
    "release_pending",
    "released",
    "refund_pending",
    "partially_refunded",
    "refunded",
  ]),
  amountAuthorized: money,
  amountCaptured: money,
  amountRefunded: money,
  authorizationUpdatedAt: time,
  holdExpiresAt: time,
  captureRequestedAt: time,
  capturedAt: time,
  releaseRequestedAt: time,
  releasedAt: time,
  updatedAt: text,
  recoveryAction: z.enum(["none", "authenticate_payment", "update_payment_method", "contact_support"]),
  authorizationAttemptCount: count,
});

/**
 * The cast on the provider is needed because Object.keys is typed as plain strings, while the enum
 * wants a non-empty tuple. The import and activation statuses are open text, so new values pass
 * there, unlike a new operation state.
 */
const operationSchema = z.object({
  id: text,
  provider: z.enum(Object.keys(SHOP_PROVIDERS) as [ShopProvider, ...ShopProvider[]]),
  externalOrderId: text,
  externalOrderNumber: text,
  trovelaOrderId: text.nullable(),
  storeLabel: text,
  sourceAdminUrl: z.url({ protocol: /^https?$/ }).nullable(),
  importStatus: text,
  activationId: text.nullable(),
  activationStatus: text.nullable(),
  activationAttemptCount: count,
  operationState: z.enum(OPERATION_STATES),
  issueCode: text.nullable(),
  issueMessage: text.nullable(),
  financialStatus: z.string().nullable(),
  fulfillmentStatus: z.string().nullable(),
  createdAt: text,
  updatedAt: text,
  payment: paymentSchema.nullable(),
});

export const commerceOperationsPageSchema = z.object({
  success: z.literal(true),
  items: z.array(operationSchema),
  summary: z.object({ total: count, attention: count, inProgress: count, active: count, cancelled: count }).nullable(),
  nextCursor: text.nullable(),
});

/** How the delivery of a shop's order is paid. */
export type CommerceOperationPayment = z.output<typeof paymentSchema>;
/** A shop's order on its way to a delivery. */
export type CommerceOperation = z.output<typeof operationSchema>;
export type CommerceOperationsPage = z.output<typeof commerceOperationsPageSchema>;

export type CommerceFilters = { provider: ShopProvider | "all"; state: OperationState | "all"; search: string };

/** The query of one page, in the order that the platform's caches know. */
export function commerceOperationsQuery({ provider, state, search }: CommerceFilters, cursor?: string | null): string {
  // For shopify, all states and the search " 1042 " this gives
  // provider=shopify&state=all&limit=25&search=1042. A search of spaces only is left out.
  const query = new URLSearchParams({ provider, state, limit: "25" });
  if (search.trim()) query.set("search", search.trim());
  // A null cursor is left out, which asks for the first page, so a null nextCursor must not be
  // used to fetch more.
  if (cursor) query.set("cursor", cursor);
  return query.toString();
}

/**
 * The provider is part of the key so that equal ids from two providers stay separate rows.
 */
export const commerceOperationKey = ({ provider, id }: CommerceOperation): string => `${provider}/${id}`;

/** Rows with further ones. One that comes again takes its old place. */
export const mergeCommerceOperations = (
  rows: readonly CommerceOperation[],
  newRows: readonly CommerceOperation[],
): CommerceOperation[] => [
  ...new Map([...rows, ...newRows].map((operation) => [commerceOperationKey(operation), operation])).values(),
];

/** When the money of an order last moved. */
export function commerceSettlementActivityAt(payment: CommerceOperationPayment | null): string | null {
  // A missing payment gives undefined here and ends in the default, as do not_started and
  // authorization_held.
  switch (payment?.settlementState) {
    case "capture_pending":
      return payment.captureRequestedAt;
    case "captured":
      return payment.capturedAt;
    case "release_pending":
    case "refund_pending":
      // A pending refund shares this field with a pending release, as the payment has no request
      // time for refunds.
      return payment.releaseRequestedAt;
    case "released":
    case "partially_refunded":
    case "refunded":
      // Without a release time the capture time is used; if both are null, so is the result.
      return payment.releasedAt ?? payment.capturedAt;
    default:
      return null;
  }
}

/** Whether an issue is about the payment, and so stands there. */
export const isPaymentIssue = (issueCode: string | null): boolean =>
  issueCode === "activation_syncing" || issueCode?.startsWith("payment_") === true;
