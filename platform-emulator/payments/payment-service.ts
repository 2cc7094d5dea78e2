/*
 * Answers customers' calls about paying for orders, tipping, vouchers and the cards that an
 * organization keeps for its deliveries. Calls that read or pay for an order mostly go through
 * payableOrder, which ties the order to its caller, and then work on the payments stored under the
 * order's id. Saved cards take another path: a setup is begun, its card is confirmed elsewhere,
 * and instrumentOf turns it into a stored instrument when a later call asks for it. Whether an
 * organization can be billed is worked out anew from its default instrument each time.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import {
  type DeliveryBillingReadinessStatus,
  type PaymentService,
  DeliveryBillingReadinessStatus as Readiness,
} from "#sdk/gen/payments/v1/checkout_pb";
import { PaymentInstrumentSchema, PaymentMethodSetupStatus } from "#sdk/gen/payments/v1/payment_method_setup_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { isOwnOrder } from "../orders/order-access";
import { changeOrder, findOrder } from "../orders/order-changes";
import { settlementOf } from "../orders/settlement";
import { findVoucher, voucherDiscount, voucherProblem } from "../pricing/vouchers";
import { callerIn, callerOf } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { beginCardSetup, savedCard } from "./card-setups";
import { bookTip } from "./carrier-earnings";
import { OPEN_STATUSES, purposeOf } from "./open-payments";
import { beginPayment, settlePayment, takesCardsInside } from "./payment-intents";

/**
 * The ids come back as the checkout method of a payment. settlePayment records "creditcard" as
 * "card" and keeps the other ids as they are. A locale such as "de-AT" gets the German label too.
 */
const checkoutMethods = (locale: string) => [
  { id: "creditcard", description: locale.startsWith("de") ? "Karte" : "Card" },
  { id: "paypal", description: "PayPal" },
  { id: "klarna", description: "Klarna" },
];

/**
 * A default card is accepted only together with this version, so raising it turns away callers
 * that still show the former text.
 */
const AGREEMENT = {
  version: "2026-01",
  displayText: "Trovela may charge this payment method for every delivery order of this organization.",
  termsUrl: "https://www.trovela.example/terms",
  termsVersion: "2026-01",
};

/** Customers' payments for orders, and the payment methods that they keep. */
export function paymentMethods(backend: Backend): Partial<ServiceImpl<typeof PaymentService>> {
  const { store, clock } = backend;

  function payableOrder(context: HandlerContext, id: string): [Caller, Order] {
    const caller = callerOf(context);
    const order = findOrder(backend, caller, id);
    // An order that is found but belongs to somebody else is answered as not found, so the answer
    // does not reveal that it exists.
    if (!isOwnOrder(order, caller)) throw notFound("order");
    return [caller, order];
  }

  // Adds to payableOrder that the order is not cancelled. Calls that begin or resume a checkout
  // use it; reading metadata or refunds must keep working after a cancellation.
  function openOrder(context: HandlerContext, id: string): Order {
    const [, order] = payableOrder(context, id);
    if (order.status !== OrderStatus.CANCELLED) return order;
    throw refusal(Code.FailedPrecondition, "ORDER_ALREADY_CANCELLED", "nobody pays for a cancelled order");
  }

  const defaultMethod = (organizationId: string) =>
    store.paymentInstruments.list(organizationId).find(({ isDefault }) => isDefault);

  // A missing card is reported before an expired one, and ready is true only when neither applies.
  // Without a card, paymentMethod stays undefined.
  function readinessOf(organizationId: string) {
    const method = defaultMethod(organizationId);
    const now = clock.now();
    // A card is good through the last day of its month. Date counts months from zero, so 12/2029
    // gives 1 January 2030, the first moment at which the card counts as expired.
    const isExpired = !!method && new Date(method.expYear, method.expMonth, 1) <= now;
    const reason: DeliveryBillingReadinessStatus = !method
      ? Readiness.PAYMENT_METHOD_MISSING
      : isExpired
        ? Readiness.CARD_EXPIRED
        : Readiness.READY;
    const { id, brand, last4, expMonth, expYear } = method ?? {};
    return {
      ready: reason === Readiness.READY,
      reason,
      paymentMethod: method && { id, brand, last4, expMonth, expYear },
    };
  }

  return {
    previewVoucher: ({ code, amount }, context) => {
      const voucher = findVoucher(backend, code);
      const amountCents = amount?.amountCents ?? 0n;
      const problem = voucherProblem(voucher, { caller: callerOf(context), now: clock.now(), amountCents });
      // A voucher that is not found has no discount to work out, so it leaves here even if
      // voucherProblem had nothing to say, with "not_found" as the reason.
      if (problem || !voucher) return { voucher, unavailableReason: problem?.reason ?? "not_found" };
      return { voucher, discount: { amountCents: voucherDiscount(voucher, amountCents), currency: "EUR" } };
    },

    getOrderPaymentMetadata: ({ orderId }, context) => {
      const { payment, status, settlement } = payableOrder(context, orderId)[1];
      // A tip of zero counts as none, so the order can still take one. The offer below is also
      // limited to payments recorded as "card".
      const isTippable = status === OrderStatus.COMPLETED && !settlement?.summary?.tipCents;
      return {
        paymentMethodType: payment?.paymentMethodType,
        paymentMethodBrand: payment?.paymentMethodBrand,
        walletType: payment?.walletType,
        postOrderTipAvailable: isTippable && payment?.paymentMethodType === "card",
      };
    },

    // An empty list leaves no choice of method when cards are entered inside the dashboard;
    // createPaymentIntent then does not use the hosted page either.
    getOrderCheckoutConfiguration: ({ locale }) => ({
      methods: takesCardsInside(backend) ? [] : checkoutMethods(locale),
    }),

    createPaymentIntent: (request, context) => {
      const order = openOrder(context, request.orderId);
      // The check applies only when the caller names a quote. It keeps him from paying a price
      // other than the one he was shown.
      if (request.quoteId && request.quoteId !== order.pricingSnapshot?.quoteId) {
        throw refusal(Code.FailedPrecondition, "ORDER_QUOTE_MISMATCH", "the order has another price");
      }
      // A paid payment is found here as well as an open one, so asking again does not charge the
      // order twice. Only after a cancelled payment is a new one begun.
      const open = store.payments.list(order.id).find(({ status }) => status !== "canceled");
      const known = open && purposeOf(store, open.paymentIntentId);
      // The stored purpose is changed in place, since settlePayment reads the method from it
      // later. Amount and return address stay as they were at the first call.
      if (known && request.checkoutMethod) known.method = request.checkoutMethod;
      // Consent can be added by a later call but not withdrawn by leaving it out. The settlement
      // of the delivery reads it before it charges for waiting.
      if (known && request.postDeliveryChargesConsent) known.postDeliveryChargesConsent = true;
      if (open) return open;
      // The tip is part of the one payment: a fare of 5000 cents and a tip of 300 are stored as
      // "5300". A missing fare or tip counts as zero.
      const amountCents = (order.fareTotal?.amountCents ?? 0n) + (request.tipAmount?.amountCents ?? 0n);
      const currency = order.fareTotal?.currency ?? "EUR";
      const purpose = {
        purpose: "order" as const,
        amountCents: String(amountCents),
        currency,
        returnUrl: request.returnUrl,
        method: request.checkoutMethod,
        postDeliveryChargesConsent: request.postDeliveryChargesConsent,
      };
      const isHosted = request.acceptsHostedCheckout && !takesCardsInside(backend);
      return beginPayment(backend, order.id, purpose, isHosted);
    },

    resumeOrderCheckout: ({ orderId }, context) => {
      const order = openOrder(context, orderId);
      // Only the last payment in the list counts. If that one was cancelled there is nothing to
      // resume, even if an earlier one exists.
      const latest = store.payments.list(order.id).at(-1);
      if (!latest || latest.status === "canceled") throw notFound("checkout");
      return latest;
    },

    createCustomerSession: ({ paymentIntentId }) => ({ customerSessionClientSecret: `cuss_${paymentIntentId}_secret` }),

    createCustomerSetupIntent: () => {
      const setupIntentId = `seti_${randomUUID().replaceAll("-", "")}`;
      return {
        setupIntentId,
        clientSecret: `${setupIntentId}_secret`,
        customerSessionClientSecret: `cuss_${setupIntentId}`,
      };
    },

    createPaymentMethodSetup: ({ organizationId }, context) => {
      const clientSecret = beginCardSetup(backend, callerIn(context, organizationId).organizationId);
      // The setup's id is the part of the secret in front of "_secret". The same id later finds
      // the confirmed card and becomes the id of the instrument.
      const [setupIntentId = ""] = clientSecret.split("_secret");
      const status = PaymentMethodSetupStatus.PENDING;
      return {
        setup: { id: setupIntentId, organizationId, setupIntentId, status },
        setupIntentClientSecret: clientSecret,
        customerSessionClientSecret: `cuss_${setupIntentId}`,
      };
    },

    // Success is reported only with a card in hand, since instrumentOf throws while the card is
    // not confirmed. Repeating the call returns the instrument saved before.
    reconcilePaymentMethodSetup: ({ organizationId, setupIntentId }, context) => {
      callerIn(context, organizationId);
      return {
        setup: { id: setupIntentId, organizationId, setupIntentId, status: PaymentMethodSetupStatus.SUCCEEDED },
        instrument: instrumentOf(organizationId, setupIntentId),
      };
    },

    listPaymentInstruments: ({ organizationId }, context) => ({
      instruments: store.paymentInstruments.list(callerIn(context, organizationId).organizationId),
    }),

    getOrganizationDeliveryBillingReadiness: ({ organizationId }, context) => ({
      ...readinessOf(callerIn(context, organizationId).organizationId),
      paymentAgreement: AGREEMENT,
    }),

    setOrganizationDefaultDeliveryPaymentMethod: (request, context) => {
      const caller = callerIn(context, request.organizationId);
      if (request.paymentAgreementVersion !== AGREEMENT.version) throw invalid("the agreement has changed");
      // This may save the card, so it comes after the check of the agreement and before the loop,
      // which must find the new card in the list.
      const chosen = instrumentOf(caller.organizationId, request.setupIntentId);
      for (const instrument of store.paymentInstruments.list(caller.organizationId)) {
        // Each card is set, not just the chosen one, so that exactly one is left as the default.
        instrument.isDefault = instrument.id === chosen.id;
      }
      return readinessOf(caller.organizationId);
    },

    clearOrganizationDefaultDeliveryPaymentMethod: ({ organizationId }, context) => {
      const method = defaultMethod(callerIn(context, organizationId).organizationId);
      // No other card moves up. Readiness reports a missing payment method until a default is
      // chosen or a new card is saved.
      if (method) method.isDefault = false;
      return {};
    },

    getOrganizationDeliveryOrderPaymentAction: ({ organizationId, orderId }, context) => {
      callerIn(context, organizationId);
      const open = store.payments.list(orderId).find(({ status }) => OPEN_STATUSES.includes(status));
      if (!open) return {};
      const { paymentIntentId, clientSecret, checkoutUrl } = open;
      const amount = store.orders.get(orderId)?.fareTotal;
      return { action: { paymentIntentId, clientSecret, checkoutUrl, amount } };
    },

    finalizeOrganizationDeliveryOrderPaymentAction: ({ orderId, paymentIntentId }, context) => {
      payableOrder(context, orderId);
      return { status: store.payments.get(paymentIntentId)?.status };
    },

    addTip: ({ orderId, tipAmount }, context) => {
      const [, order] = payableOrder(context, orderId);
      if (order.status !== OrderStatus.COMPLETED || !tipAmount || tipAmount.amountCents <= 0n) {
        throw invalid("a delivered order takes a tip above zero");
      }
      // A settled tip of zero does not block this; any other amount does, so an order is tipped
      // once.
      if (order.settlement?.summary?.tipCents) {
        throw refusal(Code.FailedPrecondition, "TIP_ALREADY_PAID", "the order has its tip");
      }
      bookTip(backend, order, tipAmount.amountCents);
      changeOrder(backend, order, "", (draft) => {
        // The settlement is worked out again with the tip in it, which is also what makes the next
        // call fail the check above.
        draft.settlement = settlementOf(draft, tipAmount.amountCents);
        return undefined;
      });
      // As a "surcharge" the payment ends as "succeeded". With "order" it would end as
      // "requires_capture" and send the order through securePayment again.
      const purpose = { purpose: "surcharge" as const, amountCents: String(tipAmount.amountCents), returnUrl: "" };
      const payment = beginPayment(backend, orderId, { ...purpose, currency: tipAmount.currency }, false);
      // The tip is paid at once, without a page. The status returned below is read after this
      // step.
      settlePayment(backend, payment.paymentIntentId, true);
      return { paymentIntentId: payment.paymentIntentId, status: payment.status, tipAmount };
    },

    listRefunds: ({ orderId }, context) => ({ refunds: store.refunds.list(payableOrder(context, orderId)[1].id) }),
  };

  /** The card behind a finished setup; saved the first time it is asked for. */
  function instrumentOf(organizationId: string, setupIntentId: string) {
    // The setup's id is the key of the instrument, so a second request gets the same card with its
    // expiry and default flag unchanged.
    const held = store.paymentInstruments.get(setupIntentId);
    if (held) return held;
    const expYear = clock.now().getFullYear() + 3;
    const confirmed = savedCard(backend, organizationId, setupIntentId);
    if (!confirmed) throw invalid("the card is not confirmed");
    const card = { id: setupIntentId, type: "card", ...confirmed, expMonth: 12, expYear };
    // A card becomes the default only if the organization has none at this moment; later cards are
    // kept beside it.
    const instrument = create(PaymentInstrumentSchema, { ...card, isDefault: !defaultMethod(organizationId) });
    return store.paymentInstruments.put(setupIntentId, instrument, organizationId);
  }
}
