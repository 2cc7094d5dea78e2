/*
 * Works out from an order's payment record and cash report how it is paid, what the badge says and
 * what became of the money after a cancellation. orderPaymentPresentation joins these: it reads
 * the method from free text, settles the status once for the badge, and lets orderPaymentState
 * judge the refund. cardBrandDisplay goes its own way and first picks the text that names the
 * payment best. Labels leave here as keys of texts, not as finished wording.
 */
import { CashCollectionOutcome, type Order, OrderOrigin } from "#sdk/gen/orders/v1/order_pb";
import { orderStatusKey } from "./order-status";
import {
  normalizePaymentStatus,
  type PaymentMethodKey,
  type PaymentStatusKey,
  paymentMethodFromText,
} from "./payment-method";

type PaidOrder = Pick<Order, "status" | "origin" | "paymentMethod" | "payment" | "cashCollection">;

/** Keys of the `orderLifecycle` texts. */
export type PaymentMethodLabelKey = `payment.method.${PaymentMethodKey | "fleetInternal"}`;

/** What the badge beside the price says. */
export type PaymentDisplayStatus = Exclude<PaymentStatusKey, "unknown"> | "open" | "paid" | "reserved";

export type PaymentRefund =
  | { kind: "none" }
  | { kind: "no_charge"; labelKey: "payment.refund.cash_not_collected" }
  | { kind: "refund_pending"; labelKey: "payment.refund.pending" }
  | { kind: "refund_processed"; labelKey: "payment.refund.processed" }
  | { kind: "refund_failed"; labelKey: "payment.refund.failed" }
  | { kind: "fee_kept"; labelKey: "payment.refund.fee_kept" };

export type PaymentPresentation = {
  methodKey: PaymentMethodKey | "fleetInternal";
  methodLabelKey: PaymentMethodLabelKey;
  /**
   * The status before it is worded for the badge; it can be "unknown", which the badge never
   * shows.
   */
  statusKey: PaymentStatusKey;
  /** Nothing where the fleet settles with its customer itself. */
  displayStatusKey?: PaymentDisplayStatus;
  refund: PaymentRefund;
};

/** Cash that the driver has reported counts as paid, whatever the payment record says. */
function effectiveStatus({ paymentMethod, payment, cashCollection }: PaidOrder): PaymentStatusKey {
  const isCash = paymentMethodFromText(paymentMethod) === "cash";
  const isCollected = cashCollection?.outcome === CashCollectionOutcome.COLLECTED_FULL;
  return isCash && isCollected ? "succeeded" : normalizePaymentStatus(payment?.status);
}

/** What happened to the money of a cancelled order. */
export function orderPaymentState(order: PaidOrder): PaymentRefund {
  // Only a cancellation raises the question of a refund, so a running or completed order ends
  // here.
  if (orderStatusKey(order.status) !== "cancelled") return { kind: "none" };
  const method = paymentMethodFromText(order.paymentMethod);
  const status = effectiveStatus(order);
  if (method === "cash") {
    return status === "succeeded"
      ? { kind: "none" }
      : { kind: "no_charge", labelKey: "payment.refund.cash_not_collected" };
  }
  // Without a payment record no fee was kept, and amountCaptured stays undefined, which means not
  // known and is not the same as 0n.
  const { refundStatus, keptFeeCents = 0n, amountCaptured } = order.payment ?? {};
  // A refund that the provider reports goes before a kept fee: with 500 kept and a refund still
  // pending, the answer is refund_pending. There is no default, so a status that says nothing of a
  // refund falls through to the checks below.
  switch (normalizePaymentStatus(refundStatus)) {
    case "succeeded":
      return { kind: "refund_processed", labelKey: "payment.refund.processed" };
    case "failed":
    case "cancelled":
      return { kind: "refund_failed", labelKey: "payment.refund.failed" };
    case "pending":
    case "requiresAction":
      return { kind: "refund_pending", labelKey: "payment.refund.pending" };
  }
  if (keptFeeCents > 0n) return { kind: "fee_kept", labelKey: "payment.refund.fee_kept" };
  // Nobody has reported a refund yet, but money that was taken is owed. A captured amount of 0n
  // means that nothing was taken; an unknown one counts as taken.
  const isOwed = (method === "card" || method === "wallet") && status === "succeeded";
  return isOwed && (amountCaptured === undefined || amountCaptured > 0n)
    ? { kind: "refund_pending", labelKey: "payment.refund.pending" }
    : { kind: "none" };
}

export function orderPaymentPresentation(order: PaidOrder): PaymentPresentation {
  const methodKey = paymentMethodFromText(order.paymentMethod);
  // Cash keeps its own method because the driver collects it, and a payment id shows that there is
  // a payment to report on. What is left has no badge and no refund, even when it is cancelled.
  if (order.origin === OrderOrigin.FLEET_INTERNAL && methodKey !== "cash" && !order.payment?.paymentId) {
    return {
      methodKey: "fleetInternal",
      methodLabelKey: "payment.method.fleetInternal",
      statusKey: "pending",
      refund: { kind: "none" },
    };
  }
  const statusKey = effectiveStatus(order);
  return {
    methodKey,
    methodLabelKey: `payment.method.${methodKey}`,
    statusKey,
    displayStatusKey: displayStatus(order, methodKey, statusKey),
    refund: orderPaymentState(order),
  };
}

function displayStatus(order: PaidOrder, method: PaymentMethodKey, status: PaymentStatusKey): PaymentDisplayStatus {
  // Cancellation matters twice: it turns a hold of 0n from "reserved" into "paid", and a payment
  // still waiting into "cancelled".
  const isCancelled = orderStatusKey(order.status) === "cancelled";
  if (status === "succeeded") {
    // The provider holds the money until the transport is done.
    const isHeld = !isCancelled && order.payment?.amountCaptured === 0n;
    return isHeld ? "reserved" : "paid";
  }
  // "failed", "cancelled" and "requiresAction" are already words of the badge; the two others need
  // the order's state and method to be told apart.
  if (status !== "pending" && status !== "unknown") return status;
  if (isCancelled) return "cancelled";
  // Nobody waits for a provider here: the customer pays later.
  return method === "cash" || method === "invoice" ? "open" : "pending";
}

const DIRECT_METHODS: readonly PaymentMethodKey[] = ["wallet", "paypal", "klarna", "invoice"];
const DEVICE_WALLETS: readonly PaymentMethodKey[] = ["applePay", "googlePay", "link", "samsungPay"];
const CARD_BRANDS: readonly PaymentMethodKey[] = ["visa", "mastercard", "amex", "discover"];

/** The text that names the way to pay best: a device's wallet before the card in it. */
export function paymentSourceText({ paymentMethod, payment }: Pick<Order, "paymentMethod" | "payment">): string {
  const isOneOf = (text: string | undefined, ...methods: PaymentMethodKey[]) =>
    methods.includes(paymentMethodFromText(text));
  const { walletType = "", paymentMethodType = "", paymentMethodBrand = "", cardBrand = "" } = payment ?? {};
  // The order matters, as the first match ends the search. With "stripe" as method, "apple_pay" as
  // wallet and "visa" as brand, the first text reads only as a card, so the wallet's is returned.
  // The text goes back as it was written, not as a key.
  if (isOneOf(paymentMethod, "cash", ...DIRECT_METHODS, ...DEVICE_WALLETS)) return paymentMethod;
  if (isOneOf(walletType, ...DEVICE_WALLETS)) return walletType;
  if (isOneOf(paymentMethodType, ...DIRECT_METHODS, ...DEVICE_WALLETS)) return paymentMethodType;
  return paymentMethodBrand || cardBrand || paymentMethod;
}

export type CardDisplay = {
  source: string;
  methodLabelKey: PaymentMethodLabelKey;
  /** The card inside a wallet, where both are known. */
  cardLabelKey?: PaymentMethodLabelKey;
  cardLast4?: string;
};

/** "Apple Pay · Visa 4242": how the customer knows the way he paid. */
export function cardBrandDisplay(order: Pick<Order, "paymentMethod" | "payment">): CardDisplay {
  const source = paymentSourceText(order);
  const method = paymentMethodFromText(source);
  const methodLabelKey = `payment.method.${method}` as const;
  // A wallet account, PayPal or an invoice has no card to name, so brand and digits are left out.
  if (method !== "card" && !CARD_BRANDS.includes(method) && !DEVICE_WALLETS.includes(method)) {
    return { source, methodLabelKey };
  }
  const { paymentMethodBrand, cardBrand, cardLast4 = "" } = order.payment ?? {};
  // The brand is named only beside something else: Apple Pay with a Visa gives both labels, while
  // a source that already reads as Visa gets no second one.
  const brand = paymentMethodFromText(paymentMethodBrand || cardBrand);
  return {
    source,
    methodLabelKey,
    cardLabelKey: CARD_BRANDS.includes(brand) && brand !== method ? `payment.method.${brand}` : undefined,
    cardLast4: /^\d{4}$/.test(cardLast4) ? cardLast4 : undefined,
  };
}
