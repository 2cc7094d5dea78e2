/*
 * Puts together what submitting a reviewed order takes: the identity of the attempt, the request
 * as text, a plan with the reviewed price and payment, and a function that gives the page of the
 * finished order. The flag isInternal picks both the request and the method name in the identity,
 * so the two agree. The identity rests on the draft's createIntentId, so a new intent makes a new
 * attempt even when the content is the same. Nothing is sent from here.
 */
import type { CreateOrderIdentity } from "#app/runtime";
import type { OrderDraft } from "../rules/order-draft";
import { type QuoteSnapshot, quotedAmountCents } from "../rules/quote";
import { buildCreateOrderRequest, createOrderRequestText, draftTipCents } from "./create-order-request";
import { internalOrderRequest, internalOrderRequestText } from "./internal-order-request";
import type { ReviewedOrder } from "./order-submission";
import type { PaymentPlan } from "./payment-plan";

/** An order as it stands in the review. */
export type OrderInReview = {
  draft: OrderDraft;
  /** Whose order it is. */
  scope: string;
  organizationId: string;
  isInternal: boolean;
  payment: PaymentPlan;
  /** One of the provider's ways to pay on a page of its own. */
  checkoutMethod: string;
  quote: QuoteSnapshot | undefined;
  postOrderRedirectPath: string;
  sourceConversationId?: string | undefined;
};

/**
 * Needs no more than these fields, so a caller can name an attempt without building its request,
 * also for a draft whose intent it has just replaced.
 */
export const orderIdentity = ({
  draft,
  scope,
  isInternal,
}: Pick<OrderInReview, "draft" | "scope" | "isInternal">): CreateOrderIdentity => ({
  clientIntentId: draft.createIntentId,
  methodName: isInternal ? "CreateInternalOrder" : "CreateOrder",
  scope,
});

/** Where an order opens in a workspace's list of orders. */
export const orderDestination = (locale: string, listPath: string) => (orderId: string) =>
  `/${locale}${listPath}?orderId=${encodeURIComponent(orderId)}`;

type Terms = { locale: string; whatsappEnabled: boolean; customerShortName: string };

/** The order exactly as it will be sent, with what its user has agreed to. */
export function reviewedOrder(review: OrderInReview, { locale, ...forInternal }: Terms): ReviewedOrder {
  const { draft, isInternal, organizationId, payment, checkoutMethod, quote, postOrderRedirectPath } = review;
  const { sourceConversationId } = review;
  const { internalQuote } = draft;
  // Here || lets an empty currency fall through to the next source as well, where ?? would keep
  // it.
  const currency = quote?.currency || internalQuote?.currency || "EUR";
  const terms = { organizationId, locale };
  // Both requests carry the organization and the locale; whatsappEnabled and customerShortName go
  // into the internal one only.
  const requestJson = isInternal
    ? internalOrderRequestText(internalOrderRequest(draft, { ...terms, sourceConversationId, ...forInternal }))
    : createOrderRequestText(
        buildCreateOrderRequest(draft, { ...terms, quoteId: quote?.quoteId ?? "", payment, currency }),
      );
  // The fare uses ??, so a quoted 0 stays 0 and does not give way to the internal amount. Without
  // online payment the spread adds nothing, and the plan has no checkoutMethod key at all.
  return {
    identity: orderIdentity(review),
    requestJson,
    submissionPlan: {
      reviewedQuoteId: quote?.quoteId ?? internalQuote?.quoteId ?? "",
      reviewedFareCents: quotedAmountCents(quote) ?? internalQuote?.amountCents ?? 0,
      reviewedCurrency: currency,
      tipAmountCents: isInternal ? 0 : draftTipCents(draft),
      billingMode: payment.billingMode,
      paymentMethod: payment.createPaymentMethod,
      ...(payment.requiresOnlinePayment && { checkoutMethod }),
    },
    destinationOf: orderDestination(locale, postOrderRedirectPath),
  };
}
