/*
 * Shows an order one last time and sends it on one of three ways: as a fleet's own order, as a
 * booking with a partner, or to the platform. Choices are written to the draft; price, terms and
 * payment methods are worked out from it and decide which cards and which button appear. A press
 * runs checkOrder first, which either allows the order or leads to what is missing. Then the
 * submission or the partner booking takes over, and its state comes back to lock the inputs while
 * the order is sent or a payment is awaited.
 */
import { useEffect, useRef, useState } from "react";
import { hasDispatchChoices } from "#app/orders/favorites";
import {
  type CardForm,
  EXPRESS_WALLETS,
  ExpressCheckoutSlot,
  type ExpressWallet,
  isCardEntryAvailable,
} from "#app/plans-payments/cards";
import {
  formatMoney,
  platformDate,
  useDashboardPlatform,
  useDashboardRouter,
  useIsDesktopBreakpoint,
} from "#app/runtime";
import { useOrNone } from "#app/runtime/reading";
import { useUnsavedChanges } from "#app/runtime/records";
import { useLocale, useTranslations } from "#ui/environment";
import { Button } from "#ui/foundation";
import { nextFocusRef } from "#ui/overlays";
import { LoadFailure } from "#ui/tables";
import { toast } from "#ui/toast";
import { ReviewCard } from "../components/frame/review-card";
import { useVehicleExtras } from "../data/use-offered-extras";
import { DispatchChoicePicker, useDispatchChoice } from "../dispatch-choice";
import { FacilitySlotSection } from "../facility-slot";
import { PartnerPriceCard } from "../partner-booking/partner-price-card";
import { PartnerTerms } from "../partner-booking/partner-terms";
import { usePartnerBooking } from "../partner-booking/use-partner-booking";
import { captureMethodFor, useOrderCheckoutMethods } from "../payment/payment-calls";
import { isPaymentOffered } from "../payment/payment-plan";
import { hasReviewAllocationIssues } from "../payment/review-allocations";
import { useOrderSubmission } from "../payment/use-order-submission";
import { usePaymentPlan } from "../payment/use-payment-plan";
import { CARGO_INSURANCE_SECTION_ID } from "../pricing/cargo-insurance-field";
import {
  applyCargoInsuranceRejection,
  type CargoInsuranceState,
  declaredInsuranceValueCents,
} from "../rules/cargo-insurance";
import { isPickupOver, isTariffPriceOver } from "../rules/form-draft";
import { atPickupSlot } from "../rules/pickup-slot";
import { quotedAmountCents } from "../rules/quote";
import { cargoInsuranceRejection } from "../rules/quote-errors";
import { voucherRejection } from "../rules/voucher-rejection";
import { holdDrafts } from "../state/session-drafts";
import { BusinessBillingNotice } from "./business-billing-notice";
import { COST_ALLOCATION_ID } from "./cost-allocation-fields";
import { firstBlockingIssue } from "./first-blocking-issue";
import { InternalPriceCard, internalAmount } from "./internal-price-card";
import { InternalReviewCards } from "./internal-review-cards";
import { PAYMENT_SECTION_ID, PaymentSection } from "./payment-section";
import { PriceCard } from "./price-card";
import { ReviewCosts } from "./review-costs";
import { ReviewFrame } from "./review-frame";
import { GOODS_ALLOCATIONS_ID } from "./review-goods-allocations";
import type { OrderReviewInput } from "./review-input";
import { RouteOverview } from "./route-overview";
import { useReviewedPrice } from "./use-reviewed-price";
import { WaitingForPayment } from "./waiting-for-payment";

/** A second press on the form's button must not send the order. */
const GUARD_MS = 400;

/**
 * Laid over the platform's price, it removes both the ready quote and the latest known amount, so
 * that neither can be shown or sent by mistake.
 */
const OPEN_PRICE = { state: { kind: "loading", isReady: false }, latest: undefined } as const;

/** As high as the button that it replaces. */
const WALLET_BUTTON_HEIGHT = 52;

/** The order as it will be sent, with the last decisions: how it is paid, what it is insured for, who bears the costs. */
export function OrderReviewStep({
  draft,
  idempotencyScope,
  organizationId,
  orderType,
  presentation,
  cargoInsurance,
  onOpenChange,
  onSubmitStateChange,
  onEditStopContact,
  preferredFleetOrganizationId,
  site,
  updateDraftForCurrentContext: updateDraft,
  clearDraftForCurrentContext: clearDraft,
  clearFormForCurrentContext: clearForm,
  ...target
}: OrderReviewInput) {
  const t = useTranslations("dashboardOrderConfirm");
  const tCreate = useTranslations("fleetInternalOrders.create");
  const tFavorites = useTranslations("favoriteProviders");
  const tSeries = useTranslations("series.actions");
  const tPartner = useTranslations("businessCarriers.checkout");
  const locale = useLocale();
  const router = useDashboardRouter();
  const isWide = useIsDesktopBreakpoint("(min-width: 640px)");
  const isInternal = orderType === "internal";
  // Read from the path to which the customer goes after ordering. It decides on partners, cost
  // codes and the link to the favourites.
  const isBusiness = target.postOrderRedirectPath.startsWith("/business");
  // Set on the first render and kept. This clock does not follow changes to the system time, so
  // the guard cannot be stretched or skipped by one.
  const openedAt = useRef(performance.now());
  // Shared by the payment section, the wallet buttons and the submission. Being a ref, it can be
  // filled and read within the same press, without a render in between.
  const card = useRef<CardForm | null>(null);
  const [isCardComplete, setCardComplete] = useState(false);
  const [hasConsent, setConsent] = useState(false);
  const [wallets, setWallets] = useState<readonly ExpressWallet[]>([]);
  // These three marks stay off until a press on the button has found the gap, so nobody is met by
  // errors on opening the review.
  const [showsInsuranceIssue, setShowsInsuranceIssue] = useState(false);
  const [showsMissingCodes, setShowsMissingCodes] = useState(false);
  const [showsSplitIssues, setShowsSplitIssues] = useState(false);
  const [problem, setProblem] = useState<string>();

  const dispatch = useDispatchChoice({
    draft,
    organizationId,
    preferredFleetOrganizationId,
    enabled: !isInternal,
    withPartners: isBusiness,
  });
  const clearDraftAndForm = (orderHref?: string) => {
    // In this order: whatever ends in between, what is ordered next still counts as a press on the same form.
    clearForm();
    clearDraft(orderHref);
  };
  // May find no partner at all; then everything below falls back to the platform or to the fleet's
  // own order.
  const partnerBooking = usePartnerBooking({
    partner: dispatch.partner,
    draft,
    updateDraft,
    // The review closes before the draft is emptied, so it does not have to show an empty order.
    onBooked() {
      onOpenChange(false);
      clearDraftAndForm();
    },
  });
  const { partner } = partnerBooking;
  /** Offered to the carriers of the platform, at its price. */
  const isOnPlatform = !isInternal && !partner;
  // The plan says how this order is paid, the terms what the customer may choose and which codes
  // are required.
  const { plan: payment, terms, isSettled, hasFailed: areTermsUnread, retry: readTerms } = usePaymentPlan(draft);
  // The way of payment goes into the price, so the last argument stays false until the terms are
  // settled. It is false as well for a partner's booking and a fleet's own order, which have
  // prices of their own.
  const platformPrice = useReviewedPrice(draft, payment, isOnPlatform && isSettled);
  // Perhaps the price of a partner counts.
  const price = isBusiness && dispatch.isLoading ? { ...platformPrice, ...OPEN_PRICE } : platformPrice;
  // Only a ready price may be sent as a quote. The amount and the currency below come from the
  // latest price instead, whatever state the current one is in.
  const quote = price.state.isReady ? price.state.quote : undefined;
  // With no price yet this is 0, which keeps the wallet buttons away: they are shown for amounts
  // above 0 only.
  const amountCents = quotedAmountCents(price.latest) ?? 0;
  const currency = price.latest?.currency || "EUR";
  // Depends on the pickup time, the length of the trip and the present moment; without a price the
  // trip counts as 0 minutes long.
  const captureMethod = captureMethodFor(draft.scheduledAt, price.latest?.durationMin ?? 0, platformDate());
  const needsOnlinePayment = isOnPlatform && payment.requiresOnlinePayment;
  // Before one of them is chosen, too: PayPal is not looked for under "Card".
  const offersOnlinePayment = isOnPlatform && isPaymentOffered("online", terms);
  const methods = useOrderCheckoutMethods(idempotencyScope, offersOnlinePayment, draft.createIntentId, {
    amountCents,
    captureMethod,
    locale,
  });
  const online = useOrNone(methods, []);
  const onlineMethods = online.data;
  // The saved choice holds as long as it is still offered, otherwise the first method does. With
  // methods "a" and "b", a saved "b" stays "b" and a saved "c" becomes "a"; with no list or an
  // empty one the result is an empty string.
  const onlineMethod = onlineMethods?.find(({ id }) => id === draft.onlineMethod)?.id ?? onlineMethods?.[0]?.id ?? "";
  // An empty list means that the answer is there and offers no method, so a card is asked for.
  // While the list is undefined, nothing is decided yet.
  const takesCard = needsOnlinePayment && onlineMethods?.length === 0;
  const opensCardForm = takesCard && isCardEntryAvailable();
  // The draft keeps a wallet in the same field as an online method. It counts only if the device
  // has reported that wallet as available, so a choice saved elsewhere falls back to the card.
  const wallet = opensCardForm ? wallets.find((offered) => offered === draft.onlineMethod) : undefined;

  const submission = useOrderSubmission({
    ...target,
    draft: isInternal ? draft : { ...draft, dispatchChoice: dispatch.value },
    scope: idempotencyScope,
    organizationId,
    isInternal,
    payment,
    quote,
    checkoutMethod: onlineMethod,
    postDeliveryChargesConsent: hasConsent,
    card,
    updateDraft,
    clearDraftAndForm,
    // The parent would otherwise keep the last busy state that it was told.
    onLeft: () => onSubmitStateChange?.("idle"),
    refreshQuote: price.refresh,
    onError: setProblem,
    // A refusal on sending is handled by the same function as one that comes with the price
    // further down.
    onCargoInsuranceRejected: (rejection, valueCents) => rejectInsurance(rejection, valueCents),
  });
  const { submit } = submission;
  // Just one of the two ways is in use at a time, and a chosen partner decides which one.
  const state = partner ? partnerBooking.state : submission.state;
  // Busy is narrower than locked. During the wait for a payment the inputs stay locked, since the
  // order is already on its way, but the frame is not busy.
  const isBusy = state === "submitting" || state === "redirecting";
  useUnsavedChanges(false, state === "submitting");
  const isLocked = isBusy || state === "waiting";
  // What holdDrafts returns is handed to React as the cleanup, so it runs as soon as the lock ends
  // or the review goes away.
  useEffect(() => (isLocked ? holdDrafts() : undefined), [isLocked]);

  useEffect(() => {
    // For the parent, waiting for a payment is not sending, so it is told "idle"; the other states
    // are passed on as they are.
    onSubmitStateChange?.(state === "waiting" ? "idle" : state);
  }, [state, onSubmitStateChange]);
  useCheckOnReturn(state === "waiting", () => submission.checkPayment());

  // The insurance lives in two places: as the field's own state, and in cents in the draft. Both
  // must change together, or the field would show one value while the order carries another.
  // Change it through this function, not through either of them alone.
  function changeInsurance(insurance: CargoInsuranceState): void {
    cargoInsurance.onChange(insurance);
    updateDraft({ cargoInsuranceValueCents: declaredInsuranceValueCents(insurance) });
  }
  function rejectInsurance(rejection: "invalid" | "not_offered", valueCents: number): void {
    // Works out the new field state from the present one, the reason and the refused amount, and
    // then updates the draft along with it.
    changeInsurance(applyCargoInsuranceRejection(cargoInsurance.state, rejection, valueCents));
  }

  // The price is refused for the sake of the insurance alone: the field says so, and the price comes without it.
  const refusal = price.state.kind === "error" ? cargoInsuranceRejection(price.error) : undefined;
  // No declared value counts as 0, and the effect below does nothing for 0.
  const refusedCents = draft.cargoInsuranceValueCents ?? 0;
  // The function is a new one on each render. Kept in a ref, the latest one can be called without
  // being a dependency; as a dependency it would make the effect run after every render.
  const reject = useRef(rejectInsurance);
  reject.current = rejectInsurance;
  // Runs when the reason or the refused amount changes. A "mismatch" is left out, so it does not
  // alter what was declared.
  useEffect(() => {
    if (refusal && refusal !== "mismatch" && refusedCents > 0) reject.current(refusal, refusedCents);
  }, [refusal, refusedCents]);

  // A fleet's own order passes null in place of a vehicle type, as its price card takes no
  // catalogue.
  const catalogExtras = useVehicleExtras(isInternal ? null : draft.vehicleTypeId).data;
  // Goes to the price card and to the voucher field, so both speak of the same refusal.
  const voucher = price.state.kind === "error" ? voucherRejection(price.error) : undefined;
  const isCodeMissing =
    (terms.expenseCodeRequired && !draft.expenseCode?.trim()) ||
    (terms.projectCodeRequired && !draft.projectCode?.trim());

  /** Whether the order can be sent; if not, leads to what is missing. */
  function checkOrder(): boolean {
    // The press is dropped without a word: at 250 ms after opening nothing happens, from 400 ms on
    // the checks begin.
    if (performance.now() - openedAt.current < GUARD_MS) return false;
    // Parts that do not apply are left out, as spreading false adds nothing. Insurance is checked
    // on the platform only, payment only where the card form is open, and a chosen wallet replaces
    // complete card details. A pickup time that has passed counts as not chosen.
    const issue = firstBlockingIssue({
      stops: draft.stops,
      routeResolved: false,
      vehicleChosen: Boolean(draft.vehicleTypeId),
      scheduleChosen: Boolean(draft.scheduledAt) && !isPickupOver(draft, platformDate()),
      ...(isOnPlatform && { insurance: cargoInsurance.state }),
      ...(opensCardForm && {
        payment: { methodChosen: true, detailsComplete: isCardComplete || wallet !== undefined },
      }),
    });
    if (issue === "enterInsuranceValue") {
      // The mark is set along with the jump, so the field says what is wrong once it comes into
      // view.
      setShowsInsuranceIssue(true);
      leadTo(CARGO_INSURANCE_SECTION_ID, "center", "input");
    } else if (issue === "choosePayment" || issue === "completePayment") {
      // Card details may sit in plain inputs or in an embedded frame, so the selector takes
      // whichever comes first.
      const field =
        issue === "choosePayment" ? "[role=radio]:not([data-disabled])" : "[data-card-form] :is(input, iframe)";
      leadTo(PAYMENT_SECTION_ID, "start", field);
    } else if (issue) {
      // What remains here is the route, the vehicle or the time. These are changed in the form and
      // not in the review, so the review closes.
      if (issue === "choosePickupTime") toast.info(t("pickupPassed"));
      onOpenChange(false);
    } else if (isInternal && isTariffPriceOver(draft, platformDate())) {
      // The form asks for the new one.
      toast.info(t("quoteExpired"));
      // The tariff price of a fleet's own order is tied to time; once it is over, it has to be
      // fetched again in the form.
      onOpenChange(false);
    } else if (isInternal && hasReviewAllocationIssues(draft)) {
      // Stays set until the goods are shared out anew, see onSplit.
      setShowsSplitIssues(true);
      leadTo(GOODS_ALLOCATIONS_ID, "start", "fieldset input:enabled, [role=combobox]:enabled");
    } else if (isOnPlatform && isCodeMissing) {
      // Focus goes to the first required input that still shows its placeholder, so the code
      // fields must keep a placeholder to be found.
      setShowsMissingCodes(true);
      leadTo(COST_ALLOCATION_ID, "center", "input:required:placeholder-shown");
    } else if (takesCard && !opensCardForm) toast.error(t("onlinePaymentUnavailable"));
    else if (isOnPlatform && !quote)
      toast.error(t(price.state.kind === "expired" ? "quoteExpired" : "quoteUnavailable"));
    else return true;
    // Reached by every branch that found something; only an order without a gap has returned true
    // before.
    return false;
  }

  // A fleet's own order has its price in the draft. Otherwise a ready quote is needed, and without
  // one there is no amount for the label either.
  const total = isInternal ? internalAmount(draft) : quote && { cents: quotedAmountCents(quote) ?? 0, currency };
  const amount = total && formatMoney(total.cents, total.currency, locale);
  // The first match wins: a partner's name, then a new series, then the amount, then a plain
  // label. A series therefore shows no amount on the button, even if it has a price.
  const submitLabel = () => {
    if (partner) return tPartner("submit", { fleet: partner.fleetName || tPartner("unnamedFleet") });
    if (isInternal && draft.series) return tSeries("create");
    if (amount) return t(isInternal ? "internalSubmitFor" : "submitFor", { amount });
    return isInternal ? tCreate("submit") : t("submit");
  };
  // While a payment is awaited, the waiting notice takes the button's place, so the order cannot
  // be sent a second time from here.
  const nextStep = submission.waiting ? (
    <WaitingForPayment {...submission.waiting} onWish={submission.checkPayment} onChange={submission.stopWaiting} />
  ) : (
    <Button
      className="w-full"
      // Until the provider has said how it can be paid, nobody knows whether a card is needed; the same goes for favourites.
      disabled={
        isBusy ||
        (needsOnlinePayment && (methods.isLoading || online.hasFailed)) ||
        dispatch.isLoading ||
        dispatch.hasFailed ||
        partnerBooking.isPricing
      }
      onClick={() => checkOrder() && (partner ? partnerBooking.book(submission) : submit())}
    >
      {submitLabel()}
    </Button>
  );

  return (
    <ReviewFrame
      title={t(isInternal ? "internalReviewHeading" : "reviewHeading")}
      presentation={presentation}
      isBusy={isBusy}
      onBack={() => onOpenChange(false)}
      price={
        isInternal ? (
          <InternalPriceCard draft={draft} />
        ) : partner ? (
          <PartnerPriceCard booking={partnerBooking} />
        ) : (
          <PriceCard price={price} catalogExtras={catalogExtras} voucher={voucher} />
        )
      }
      foot={
        <>
          {problem && (
            <p role="alert" className="text-destructive text-sm">
              {problem}
            </p>
          )}
          {/* The next step takes the place of the one that was pressed. */}
          <div ref={nextFocusRef} className="relative">
            {opensCardForm && amountCents > 0 && (
              <ExpressCheckoutSlot
                shown={wallet}
                buttonHeight={WALLET_BUTTON_HEIGHT}
                amountCents={amountCents}
                currency={currency}
                captureMethod={captureMethod}
                onAvailability={(offered) => setWallets(EXPRESS_WALLETS.filter((name) => offered[name]))}
                onPress={checkOrder}
                onConfirm={(form) => {
                  // The form must be in the ref before submit runs, because the submission was
                  // given the ref and not a form. The wallet's press has gone through checkOrder
                  // beforehand, just like the ordinary button.
                  card.current = form;
                  return submit();
                }}
              />
            )}
            {!wallet && nextStep}
          </div>
        </>
      }
    >
      <RouteOverview
        draft={draft}
        withNotices={isInternal || (isBusiness && !partner)}
        onEdit={() => onOpenChange(false)}
        onStopSelect={onEditStopContact}
        disabled={isLocked}
      />
      {site && !partner && (
        <FacilitySlotSection
          organizationId={organizationId}
          site={site}
          stops={draft.stops}
          scheduledDate={new Date(draft.scheduledAt)}
          value={draft.facilityBookingIntents?.[0]}
          onChange={(slot) => {
            // The draft keeps a list, but the review handles one slot: a choice gives a list of
            // one, taking it back gives an empty list.
            const facilityBookingIntents = slot ? [slot] : [];
            // The present pickup time goes in with the slot, so that atPickupSlot can settle both
            // in a single patch.
            updateDraft(atPickupSlot({ facilityBookingIntents, scheduledAt: draft.scheduledAt }));
          }}
          disabled={isLocked}
        />
      )}
      {isInternal ? (
        <InternalReviewCards
          draft={draft}
          organizationId={organizationId}
          updateDraft={updateDraft}
          showsSplitIssues={showsSplitIssues}
          onSplit={() => setShowsSplitIssues(false)}
          disabled={isLocked}
        />
      ) : (
        <>
          {dispatch.hasFailed && (
            <ReviewCard>
              <LoadFailure inline message={tFavorites("loadFailed")} onRetry={dispatch.retry} />
            </ReviewCard>
          )}
          {hasDispatchChoices(dispatch.options) && (
            <ReviewCard>
              <DispatchChoicePicker
                options={dispatch.options}
                value={dispatch.value}
                onChange={(dispatchChoice) =>
                  updateDraft({ dispatchChoice, dispatchChoiceFor: preferredFleetOrganizationId ?? "" })
                }
                presentation={isWide ? "popover" : "sheet"}
                favoritesHref={isBusiness ? "/business/favorites" : "/favorites"}
                onNavigate={(href) => router.push(href)}
                disabled={isLocked}
              />
            </ReviewCard>
          )}
          {partner && <PartnerTerms partner={partner} draft={draft} />}
        </>
      )}
      {isOnPlatform && (
        <>
          <PaymentSection
            draft={draft}
            payment={payment}
            terms={terms}
            onTermsRetry={areTermsUnread ? readTerms : undefined}
            organizationId={organizationId}
            amountCents={amountCents}
            currency={currency}
            waiting={price.latest}
            captureMethod={captureMethod}
            onlineMethods={onlineMethods}
            onMethodsRetry={online.hasFailed ? online.refetch : undefined}
            onlineMethod={onlineMethod}
            wallets={wallets}
            wallet={wallet}
            onOnlineMethodChange={(onlineMethod) => updateDraft({ onlineMethod })}
            onChange={updateDraft}
            onCardCompleteChange={setCardComplete}
            card={card}
            consent={hasConsent}
            onConsentChange={setConsent}
            disabled={isLocked}
          />
          <BusinessBillingNotice organizationId={organizationId} />
          <ReviewCosts
            draft={draft}
            updateDraft={updateDraft}
            insurance={cargoInsurance.state}
            onInsuranceChange={changeInsurance}
            showsInsuranceIssue={showsInsuranceIssue}
            voucher={voucher}
            codes={isBusiness ? terms : undefined}
            showsMissingCodes={showsMissingCodes}
            disabled={isLocked}
          />
        </>
      )}
    </ReviewFrame>
  );
}

/** Brings a part of the review into view and puts the focus where something is missing. */
function leadTo(sectionId: string, block: ScrollLogicalPosition, field: string): void {
  // A section that is not on the page is passed over quietly; nothing scrolls and no focus moves.
  const section = document.getElementById(sectionId);
  section?.scrollIntoView({ behavior: "smooth", block });
  // Without preventScroll the browser would jump to the field at once and cut the smooth scrolling
  // short.
  section?.querySelector<HTMLElement>(field)?.focus({ preventScroll: true });
}

/** Who comes back from the payment page wants to see that it worked. */
function useCheckOnReturn(isWaiting: boolean, check: () => void): void {
  const { lifecycle } = useDashboardPlatform();
  // Holds the newest check, so a return to the app runs it with current values while the
  // subscription itself stays in place between renders.
  const latest = useRef(check);
  latest.current = check;
  // Listens only while a payment is awaited. The value returned by onForeground serves as the
  // cleanup when the wait ends or the review is closed.
  useEffect(() => (isWaiting ? lifecycle.onForeground(() => latest.current()) : undefined), [isWaiting, lifecycle]);
}
