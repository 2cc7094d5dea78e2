import { createClient } from "@connectrpc/connect";
import { useQueryClient } from "@tanstack/react-query";
import { type RefObject, useRef, useState } from "react";
import { orderRefusalReason, syncOrderAfterMutation } from "#app/orders";
import type { CardForm } from "#app/plans-payments/cards";
import {
  getDashboardPlatform,
  openSessionBoundStorage,
  orderTransport,
  platformDashboardUrl,
  retireCreateOrderRecovery,
  sessionEpochCallOptions,
  useDashboardLocation,
  useDashboardRouter,
} from "#app/runtime";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import { CancellationReason, OrderService } from "#sdk/gen/orders/v1/order_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { useCreateInternalOrder } from "../data/internal-order-quote";
import { PRICE_ESTIMATE_KEY } from "../data/use-price-estimate";
import { newCreateOrderIntentId } from "../rules/create-order-intent";
import { draftAttachmentFields } from "../rules/draft-attachments";
import type { OrderDraft } from "../rules/order-draft";
import { type QuoteSnapshot, quotedAmountCents } from "../rules/quote";
import { buildCreateOrderRequest, createOrderRequestText, draftTipCents } from "./create-order-request";
import { internalOrderRequest, internalOrderRequestText } from "./internal-order-request";
import {
  abandonOrder,
  type ReviewedOrder,
  SubmissionError,
  type SubmissionResult,
  type SubmissionServices,
  submitOrder,
} from "./order-submission";
import { captureMethodFor, createPaymentIntent, reserveBalance } from "./payment-calls";
import type { PaymentPlan } from "./payment-plan";
import { type SubmissionFailure, submissionFailure } from "./submission-failure";

const orders = createClient(OrderService, orderTransport);

export type SubmissionState = "idle" | "submitting" | "waiting" | "redirecting";

type SubmissionOptions = {
  draft: OrderDraft;
  scope: string;
  organizationId: string;
  isInternal: boolean;
  payment: PaymentPlan;
  quote: QuoteSnapshot | undefined;
  /** One of the provider's ways to pay on a page of its own. */
  checkoutMethod: string;
  postDeliveryChargesConsent: boolean;
  card: RefObject<CardForm | null>;
  postOrderRedirectPath: string;
  sourceConversationId?: string | undefined;
  updateDraft: (patch: Partial<OrderDraft>) => void;
  clearDraftAndForm: () => void;
  refreshQuote: () => Promise<QuoteSnapshot | undefined>;
  onError: (message: string | undefined) => void;
  onCargoInsuranceRejected: (rejection: "invalid" | "not_offered", valueCents: number) => void;
  onOrderCreated?: ((orderId: string) => void) | undefined;
};

/** Creates the reviewed order and has it paid, once, whatever happens on the way. */
export function useOrderSubmission(options: SubmissionOptions) {
  const t = useTranslations("dashboardOrderConfirm");
  const tForm = useTranslations("dashboardPlaceOrder");
  const tShipment = useTranslations("transportChoice.shipment");
  const locale = useLocale();
  const router = useDashboardRouter();
  const { localizedPathname } = useDashboardLocation();
  const queryClient = useQueryClient();
  const createInternalOrder = useCreateInternalOrder();
  const tSeries = useTranslations("series.order");
  const [state, setState] = useState<SubmissionState>("idle");
  const [checkoutUrl, setCheckoutUrl] = useState<string>();
  const isRunning = useRef(false);
  const { draft, isInternal } = options;
  const whatsappEnabled = useWhatsAppDeliveryEnabled(isInternal && draft.internalPodUploadInvite?.enabled === true);

  async function openServices(reviewed: SubmissionOptions): Promise<SubmissionServices> {
    const { storage, expectedSessionEpoch } = await openSessionBoundStorage();
    if (!storage) throw new Error("No storage is available for order submission.");
    const call = sessionEpochCallOptions(expectedSessionEpoch);
    const returnUrl = platformDashboardUrl(localizedPathname);
    const { quote, checkoutMethod, postDeliveryChargesConsent, card } = reviewed;
    return {
      storage,
      returnUrl,
      createOrder: async (request) => (await orders.createOrder(request, call)).order,
      createInternalOrder: (request) =>
        createInternalOrder.mutateAsync({
          ...request,
          ...(expectedSessionEpoch !== undefined && { expectedSessionEpoch }),
        }),
      async cancelOrder(id) {
        try {
          const { order } = await orders.cancelOrder({ id, reason: CancellationReason.CHANGE_DETAILS }, call);
          void syncOrderAfterMutation({ queryClient, ...(order && { order }) }).catch(() => {});
        } catch (error) {
          if (orderRefusalReason(error) !== "already_cancelled") throw error;
        }
      },
      beginPayment: (request) =>
        createPaymentIntent({
          ...request,
          captureMethod: captureMethodFor(reviewed.draft.scheduledAt, quote?.durationMin ?? 0, new Date()),
          returnUrl,
          acceptsHostedCheckout: true,
          checkoutMethod,
          postDeliveryChargesConsent,
          expectedSessionEpoch,
        }),
      reserveBalance: (request) => reserveBalance({ ...request, expectedSessionEpoch }),
      cardForm: () => card.current,
    };
  }

  /** The order exactly as it stands in the review. */
  function reviewedOrder(reviewed: SubmissionOptions): ReviewedOrder {
    const { quote, payment, organizationId, sourceConversationId, postOrderRedirectPath } = reviewed;
    const { internalQuote } = reviewed.draft;
    const currency = quote?.currency || internalQuote?.currency || "EUR";
    const terms = { organizationId, locale };
    return {
      identity: identityOf(reviewed),
      requestJson: isInternal
        ? internalOrderRequestText(
            internalOrderRequest(reviewed.draft, { ...terms, sourceConversationId, whatsappEnabled }),
          )
        : createOrderRequestText(
            buildCreateOrderRequest(reviewed.draft, { ...terms, quoteId: quote?.quoteId ?? "", payment, currency }),
          ),
      submissionPlan: {
        reviewedQuoteId: quote?.quoteId ?? internalQuote?.quoteId ?? "",
        reviewedFareCents: quotedAmountCents(quote) ?? internalQuote?.amountCents ?? 0,
        reviewedCurrency: currency,
        tipAmountCents: isInternal ? 0 : draftTipCents(reviewed.draft),
        billingMode: payment.billingMode,
        paymentMethod: payment.createPaymentMethod,
      },
      destinationOf: (orderId) => `/${locale}${postOrderRedirectPath}?orderId=${encodeURIComponent(orderId)}`,
    };
  }

  /** Submits under a new intent when an earlier attempt was for another order. */
  async function run(reviewed: SubmissionOptions): Promise<SubmissionResult> {
    const services = await openServices(reviewed);
    const result = await submitOrder(reviewedOrder(reviewed), services);
    if (result.kind !== "superseded") return result;
    const createIntentId = newCreateOrderIntentId();
    reviewed.updateDraft({ createIntentId });
    // The earlier order has spent its price.
    const quote = isInternal ? reviewed.quote : await reviewed.refreshQuote();
    if (quotedAmountCents(quote) !== quotedAmountCents(reviewed.quote)) throw new SubmissionError("quoteUnavailable");
    return submitOrder(reviewedOrder({ ...reviewed, quote, draft: { ...reviewed.draft, createIntentId } }), services);
  }

  /** Answers whether the order is on its way. */
  async function submit({ opensCheckout = true } = {}): Promise<boolean> {
    if (isRunning.current) return false;
    isRunning.current = true;
    options.onError(undefined);
    if (opensCheckout) setState("submitting");
    try {
      if (isInternal && draft.series) {
        await finishSeries();
        return true;
      }
      const result = await run(options);
      if (result.kind === "hosted") {
        setState("waiting");
        setCheckoutUrl(result.url);
        if (opensCheckout) await getDashboardPlatform().openExternal(new URL(result.url));
      } else if (result.kind === "done") await finish(result);
      return result.kind !== "superseded";
    } catch (error) {
      console.warn("[order-confirm] failed to submit order", {
        error: error instanceof Error ? error.message : String(error),
      });
      setState("idle");
      await handleFailure(submissionFailure(error, { isInternal }));
      return false;
    } finally {
      isRunning.current = false;
    }
  }

  async function finishSeries(): Promise<void> {
    const { organizationId, sourceConversationId } = options;
    const request = internalOrderRequest(draft, { organizationId, locale, sourceConversationId });
    // Few orders repeat.
    const { assertRepeatable, submitSeries } = await import("./submit-series");
    assertRepeatable(request);
    let { createIntentId } = draft;
    // Before it was to repeat, the order may have been sent once without an answer: its first day would be driven twice.
    if (await abandonOrder(identityOf(options), await openServices(options))) {
      createIntentId = newCreateOrderIntentId();
      options.updateDraft({ createIntentId });
    }
    const href = await submitSeries({ ...draft, createIntentId }, request, queryClient);
    toast.success(tSeries("created"));
    setState("redirecting");
    await router.push(href);
    options.clearDraftAndForm();
  }

  async function finish({ orderId, destinationHref, response }: SubmissionResult & { kind: "done" }): Promise<void> {
    if (draft.internalPodUploadInvite?.enabled && response?.proofOfDeliveryUploadInvites.length) {
      toast.success(tForm("internalPodInviteCreateSuccess"));
    }
    toast.success(t(isInternal ? "internalSubmitSuccess" : "submitSuccess"));
    options.onOrderCreated?.(orderId);
    setState("redirecting");
    // The price is spent.
    queryClient.removeQueries({ queryKey: PRICE_ESTIMATE_KEY });
    void syncOrderAfterMutation({ queryClient, orderId }).catch(() => {});
    await router.push(destinationHref);
    options.clearDraftAndForm();
  }

  async function handleFailure(failure: SubmissionFailure): Promise<void> {
    const message = textOf(failure.text);
    if (!failure.isQuiet) {
      const { existingOrderId } = failure;
      const open = existingOrderId && {
        children: t("externalTourExistsOpen"),
        onClick: () =>
          void router.push(`${options.postOrderRedirectPath}?orderId=${encodeURIComponent(existingOrderId)}`),
      };
      toast.error(message, open ? { actionProps: open } : undefined);
    }
    options.onError(message);
    if (failure.insurance) options.onCargoInsuranceRejected(failure.insurance, draft.cargoInsuranceValueCents ?? 0);
    if (failure.followUp !== "keep") await rotateIntent(failure.followUp);
  }

  function textOf(text: SubmissionFailure["text"]): string {
    if ("seriesBlocker" in text) return tSeries(`blockers.${text.seriesBlocker}`);
    if ("own" in text) return text.own || t("submitError");
    switch (text.key) {
      case "transportChoice.shipment.doesNotFit":
        return tShipment("doesNotFit");
      case "internalPricing.expired":
      case "internalFleetVehicleAssignmentError":
        return tForm(text.key);
      default:
        return t(text.key);
    }
  }

  /** Ends an attempt that the platform has refused, so that the next one counts as new. */
  async function rotateIntent(followUp: SubmissionFailure["followUp"]): Promise<void> {
    const warn = (text: string, error: unknown) =>
      console.warn(`[order-confirm] ${text}`, { error: error instanceof Error ? error.message : String(error) });
    const discards = followUp === "discardAttachments";
    try {
      options.updateDraft({
        createIntentId: newCreateOrderIntentId(),
        ...(discards && draftAttachmentFields([])),
      });
    } catch (error) {
      warn(
        discards ? "failed to clear unavailable document attachment" : "failed to rotate rejected create intent",
        error,
      );
      return;
    }
    await retireCreateOrderRecovery(identityOf(options)).catch((error) =>
      warn(`failed to retire ${discards ? "document attachment" : "rejected"} create intent`, error),
    );
    if (followUp !== "rotateAndRequote") return;
    queryClient.removeQueries({ queryKey: PRICE_ESTIMATE_KEY, type: "inactive" });
    await options.refreshQuote().catch((error) => warn("failed to refresh quote after rejected create intent", error));
  }

  return {
    state,
    submit,
    /** The provider's page, while the order waits for its payment there. */
    checkoutUrl: state === "waiting" ? checkoutUrl : undefined,
    stopWaiting: () => setState("idle"),
  };
}

const identityOf = ({ draft, scope, isInternal }: SubmissionOptions) => ({
  clientIntentId: draft.createIntentId,
  methodName: isInternal ? "CreateInternalOrder" : "CreateOrder",
  scope,
});
