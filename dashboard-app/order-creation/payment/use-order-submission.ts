import { useQueryClient } from "@tanstack/react-query";
import { type RefObject, useRef, useState } from "react";
import { flushSync } from "react-dom";
import { scheduleOrderMutationSync, tellOrderPlaced } from "#app/orders";
import type { CardForm } from "#app/plans-payments/cards";
import { retireCreateOrderRecovery, useDashboardPlatform, useDashboardRouter, useIdlePreload } from "#app/runtime";
import { useChange } from "#app/runtime/changes";
import { useWhatsAppDeliveryEnabled } from "#app/session/notification-preferences";
import type { Series } from "#sdk/gen/orders/v1/series_pb";
import { useLocale, useTranslations } from "#ui/environment";
import { type ToastOptions, toast } from "#ui/toast";
import { useCustomerShortName } from "../customer/crm-directory";
import { PRICE_ESTIMATE_KEY } from "../data/use-price-estimate";
import { findPartnerBooking } from "../partner-booking/find-partner-booking";
import { newCreateOrderIntentId } from "../rules/create-order-intent";
import { draftCarrier } from "../rules/draft-assignee";
import type { SeriesAttempt } from "../rules/order-draft";
import { quotedAmountCents } from "../rules/quote";
import { enteredOrderDigest } from "../state/entered-order";
import { useOrderDraftStore } from "../state/order-draft-store";
import { usePlaceOrderFormStore } from "../state/place-order-form-store";
import { internalOrderRequest } from "./internal-order-request";
import { replaceOrder, resumeOrder, type SubmissionResult, submitOrder } from "./order-submission";
import { type OrderInReview, orderDestination, orderIdentity, reviewedOrder } from "./reviewed-order";
import { SubmissionError } from "./submission-error";
import { paymentCheckFailure } from "./submission-failure";
import { type SubmissionServices, useSubmissionServices } from "./submission-services";
import type { SeriesRequest } from "./submit-series";
import { type FailureReportOptions, useFailureReport } from "./use-failure-report";

/** What a payer asks for who waits for his payment: whether it has arrived, or the page on which he pays. */
export type PaymentWish = "news" | "page";

export type SubmissionState = "idle" | "submitting" | "waiting" | "redirecting";

type SubmissionOptions = OrderInReview &
  FailureReportOptions & {
    postDeliveryChargesConsent: boolean;
    card: RefObject<CardForm | null>;
    clearDraftAndForm: (orderHref: string) => void;
    /** The way to the order's page has ended, there or where it began. */
    onLeft: () => void;
    onOrderCreated?: ((orderId: string) => void) | undefined;
  };

/** Long enough to read two sentences on a page that has just opened. */
const EXPLANATION_MS = 12_000;

const CANCELLED_TOAST = "earlier-order-cancelled";

/** Few orders repeat. */
const loadSeries = () => import("./submit-series");

/** Creates the reviewed order and has it paid, once, whatever happens on the way. */
export function useOrderSubmission(options: SubmissionOptions) {
  const t = useTranslations("dashboardOrderConfirm");
  const tForm = useTranslations("dashboardPlaceOrder");
  const tSeries = useTranslations("series.order");
  const locale = useLocale();
  const router = useDashboardRouter();
  const queryClient = useQueryClient();
  const { openExternal } = useDashboardPlatform();
  const openServices = useSubmissionServices();
  const reportFailure = useFailureReport(options);
  const [state, setState] = useState<SubmissionState>("idle");
  const [paymentNews, setPaymentNews] = useState<string>();
  const [paymentWish, setPaymentWish] = useState<PaymentWish>();
  const isRunning = useRef(false);
  const latestWish = useRef<PaymentWish>(undefined);
  const { draft, isInternal } = options;
  const wasEarlierCancelled = useRef(false);
  /** Also while a press goes on with a new one. */
  const intent = useRef("");
  intent.current = draft.createIntentId;
  // A browser never asks again for code that it could not fetch once, as while the line is down.
  useIdlePreload(loadSeries, isInternal && draft.series !== undefined);
  const { mutateAsync: createSeries } = useChange({
    send: async ({ request }: { request: SeriesRequest; attempt: SeriesAttempt }) =>
      (await loadSeries()).createSeries(request),
    ifUnanswered: async ({ attempt }) => (await loadSeries()).findSeries(attempt),
  });
  const whatsappEnabled = useWhatsAppDeliveryEnabled(isInternal && draft.internalPodUploadInvite?.enabled === true);

  const hasTour = isInternal && draft.externalTmsReference !== undefined;
  const customerShortName = useCustomerShortName(
    options.organizationId,
    hasTour ? draft.crmContext?.crmAccountId : undefined,
  );

  const servicesFor = ({ draft: { scheduledAt }, quote, ...terms }: SubmissionOptions) =>
    openServices({ ...terms, scheduledAt, durationMin: quote?.durationMin ?? 0 });
  const reviewed = (order: OrderInReview) => reviewedOrder(order, { locale, whatsappEnabled, customerShortName });

  const destinationOf = orderDestination(locale, options.postOrderRedirectPath);
  const identity = () => orderIdentity({ ...options, draft: { ...draft, createIntentId: intent.current } });

  /** Lets the next order count as another one. */
  function renewIntent(): void {
    intent.current = newCreateOrderIntentId();
    options.updateDraft({ createIntentId: intent.current });
  }

  /** What was begun under the old intent is over. */
  async function supersede({ isCancelled }: { isCancelled: boolean }): Promise<void> {
    if (isCancelled) toast.info(t("earlierCancelled"), { id: CANCELLED_TOAST, duration: EXPLANATION_MS });
    wasEarlierCancelled.current ||= isCancelled;
    const earlier = identity();
    renewIntent();
    await retireCreateOrderRecovery(earlier).catch(() => {});
  }

  async function send(order: OrderInReview, services: SubmissionServices): Promise<SubmissionResult> {
    options.updateDraft({ sentDigest: await enteredOrderDigest(options.scope) });
    return submitOrder(reviewed(order), services);
  }

  /** Submits under a new intent when an earlier attempt was for another order. */
  async function run(): Promise<SubmissionResult> {
    const booked = isInternal ? undefined : await findPartnerBooking(draft);
    if (booked) {
      return { kind: "placed", isSame: false, orderId: booked.id, destinationHref: destinationOf(booked.id) };
    }
    const services = await servicesFor(options);
    const result = await send(options, services);
    if (result.kind !== "superseded") return result;
    await supersede(result);
    // The earlier order has spent its price.
    const quote = isInternal ? options.quote : await options.refreshQuote();
    if (quotedAmountCents(quote) !== quotedAmountCents(options.quote)) throw new SubmissionError("quoteUnavailable");
    return send({ ...options, quote, draft: { ...draft, createIntentId: intent.current } }, services);
  }

  /** What became of an order that was begun before stands with it, where a toast of its own would be covered. */
  function reportSuccess(message: string, more: ToastOptions = {}): void {
    const earlier = { id: CANCELLED_TOAST, description: t("earlierCancelled"), duration: EXPLANATION_MS };
    toast.success(message, wasEarlierCancelled.current ? { ...earlier, ...more } : more);
    wasEarlierCancelled.current = false;
  }

  /** Where it does not open by itself, its button does. */
  const openPage = (url: string) => void openExternal(new URL(url)).catch(() => {});

  /** Answers whether the order is on its way. */
  async function submit(): Promise<boolean> {
    if (isRunning.current) return false;
    isRunning.current = true;
    options.onError(undefined);
    setPaymentNews(undefined);
    setState("submitting");
    try {
      const arrived = await findArrivedSeries();
      if (isInternal && draft.series) return await submitSeries(arrived);
      if (arrived) {
        await showEarlierSeries(arrived);
        return false;
      }
      const result = await run();
      await show(result);
      if (result.kind === "hosted") openPage(result.url);
      return result.kind !== "superseded";
    } catch (error) {
      await fail(error);
      return false;
    } finally {
      isRunning.current = false;
    }
  }

  /**
   * Goes on once the payer has paid on the provider's page. Who asks himself also hears that nothing has arrived, or gets to
   * the page: a new one, when he has cancelled on the last.
   */
  async function checkPayment(wish?: PaymentWish): Promise<void> {
    if (wish) {
      latestWish.current = wish;
      setPaymentWish(wish);
    }
    // Whoever comes back with a press on the button has begun to ask by coming back.
    if (isRunning.current) return;
    isRunning.current = true;
    setPaymentNews(undefined);
    try {
      const result = await resumeOrder(identity(), await servicesFor(options));
      await show(result);
      if (result.kind !== "hosted") return;
      if (latestWish.current === "news") setPaymentNews(t("payment.notReceived"));
      if (latestWish.current === "page") openPage(result.url);
    } catch (error) {
      const unclear = paymentCheckFailure(error);
      if (!unclear) await fail(error);
      else if (latestWish.current) setPaymentNews(t(unclear));
    } finally {
      isRunning.current = false;
      latestWish.current = undefined;
      setPaymentWish(undefined);
    }
  }

  function successText(): string {
    if (!isInternal) return t("submitSuccess");
    const partner = draftCarrier(draft);
    return partner ? t("internalSubmitPartnerOffer", { name: partner.name }) : t("internalSubmitSuccess");
  }

  async function show(result: SubmissionResult): Promise<void> {
    switch (result.kind) {
      case "hosted":
        setState("waiting");
        // It can also be paid from there.
        scheduleOrderMutationSync({ queryClient, orderId: result.orderId });
        return;
      case "done":
        reportSuccess(successText());
        return finish(result);
      case "placed":
        return showPlaced(result);
      case "superseded":
        setState("idle");
    }
  }

  async function finish({ orderId, destinationHref, response }: SubmissionResult & { kind: "done" | "placed" }) {
    if (draft.internalPodUploadInvite?.enabled && response?.proofOfDeliveryUploadInvites.length) {
      toast.success(tForm("internalPodInviteCreateSuccess"));
    }
    options.onOrderCreated?.(orderId);
    tellOrderPlaced(intent.current, orderId);
    scheduleOrderMutationSync({ queryClient, orderId });
    await leaveFor(destinationHref, { isFormDone: true });
  }

  async function showPlaced(result: SubmissionResult & { kind: "placed" }): Promise<void> {
    if (!result.isSame) return showEarlier(result.destinationHref);
    toast.info(t("alreadyPlaced"), { duration: EXPLANATION_MS });
    return finish(result);
  }

  /** The order that was placed before opens. Another one stays in the form, for whoever needs both. */
  async function showEarlier(href: string | undefined, title = t("earlierPlaced")): Promise<void> {
    toast.info(title, { description: t("earlierPlacedHint"), duration: EXPLANATION_MS });
    renewIntent();
    // Where another tab has placed it, that one has also removed the stored form.
    usePlaceOrderFormStore.setState({});
    if (href) await leaveFor(href);
  }

  async function leaveFor(href: string, { isFormDone = false } = {}): Promise<void> {
    // The review disappears with its draft: the page has to know before that something else follows.
    flushSync(() => setState("redirecting"));
    // Before the page changes: a window that ends on the way must not come back with an order that is placed.
    if (isFormDone) options.clearDraftAndForm(href);
    // The price is spent.
    queryClient.removeQueries({ queryKey: PRICE_ESTIMATE_KEY });
    await router.push(href);
    if (isFormDone) useOrderDraftStore.getState().noteOrderOpened(options.scope);
    // Whoever turned back on the way sees the form again.
    setState("idle");
    options.onLeft();
  }

  /**
   * Settles what was begun here as an order, before it is sent in another way, or it would be driven twice. Answers with the
   * intent to go on with; nothing when that order stands, which then opens.
   */
  async function makeWay(): Promise<string | undefined> {
    const earlier = await replaceOrder(reviewed(options), await servicesFor(options));
    if (earlier?.kind === "superseded") await supersede(earlier);
    else if (earlier) {
      await show(earlier);
      return undefined;
    }
    return intent.current;
  }

  /** A series that went out from this form, and whose answer was lost. */
  async function findArrivedSeries(): Promise<Series | undefined> {
    const { seriesAttempt: attempt } = draft;
    if (!isInternal || attempt?.createIntentId !== draft.createIntentId) return undefined;
    return (await loadSeries()).findSeries(attempt);
  }

  async function showEarlierSeries(arrived: Series): Promise<void> {
    const { showSeries } = await loadSeries();
    await showEarlier(showSeries(arrived, queryClient), t("earlierSeries"));
  }

  async function submitSeries(arrived: Series | undefined): Promise<boolean> {
    const { organizationId, sourceConversationId } = options;
    const order = internalOrderRequest(draft, { organizationId, locale, sourceConversationId });
    const series = await loadSeries();
    series.assertRepeatable(order);
    const createIntentId = await makeWay();
    if (!createIntentId) return false;
    const request = series.seriesRequest({ ...draft, createIntentId }, order);
    const attempt = await series.seriesAttempt({ ...draft, createIntentId }, request);
    if (arrived && attempt !== draft.seriesAttempt) {
      await showEarlierSeries(arrived);
      return false;
    }
    options.updateDraft({ seriesAttempt: attempt });
    const created = arrived ?? (await createSeries({ request, attempt }));
    const href = series.showSeries(created, queryClient);
    reportSuccess(tSeries("created"));
    await leaveFor(href, { isFormDone: true });
    return true;
  }

  async function fail(error: unknown): Promise<void> {
    setState("idle");
    await reportFailure(error, identity());
  }

  return {
    state,
    submit,
    makeWay,
    reportSuccess,
    openPlaced: (orderId: string) => leaveFor(destinationOf(orderId), { isFormDone: true }),
    showEarlier: (orderId: string | undefined) => showEarlier(orderId && destinationOf(orderId)),
    /** The order exists, and its payment is under way on the provider's page. */
    waiting: state === "waiting" ? { news: paymentNews, wish: paymentWish } : undefined,
    checkPayment,
    stopWaiting: () => setState("idle"),
  };
}
