import { randomBytes, randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { CancellationParty, type Order, OrderCancellationKind } from "#sdk/gen/orders/v1/order_pb";
import { type CreatePaymentIntentResponse, CreatePaymentIntentResponseSchema } from "#sdk/gen/payments/v1/checkout_pb";
import type { Backend } from "../backend";
import { isOfFleet } from "../orders/order-access";
import { markCancelled } from "../orders/order-cancellation";
import { changeOrder } from "../orders/order-changes";
import { publishToCarriers } from "../orders/place-order";
import { confirmBooking } from "../partners/booking-confirmation";
import { bookMovement } from "./ledger";
import { endOpenPayments, OPEN_STATUSES, type PaymentPurpose, purposeOf } from "./open-payments";

/** Set to have orders paid by a card that is entered inside the dashboard, not on the provider's page. */
export const CARDS_INSIDE = "payments/cards-inside";

export const takesCardsInside = ({ store }: Backend): boolean => store.values.get(CARDS_INSIDE) === true;

/**
 * Begins a payment for an order, or for an organization's balance. The payer goes to the provider's own page when the
 * caller can send him there; otherwise the page of the dashboard confirms it with the client secret.
 */
export function beginPayment(
  { store, origin }: Backend,
  ownerId: string,
  purpose: PaymentPurpose,
  isHosted: boolean,
): CreatePaymentIntentResponse {
  const paymentIntentId = `pi_${randomUUID().replaceAll("-", "")}`;
  const intent = create(CreatePaymentIntentResponseSchema, {
    provider: isHosted ? "mollie" : "stripe",
    status: "requires_payment_method",
    paymentIntentId,
    clientSecret: isHosted ? "" : `${paymentIntentId}_secret_${randomBytes(12).toString("hex")}`,
    checkoutUrl: isHosted ? `${origin}/pay/${paymentIntentId}` : "",
  });
  store.values.set(`payment/${paymentIntentId}`, purpose);
  return store.payments.put(paymentIntentId, intent, ownerId);
}

/** The payer has paid or given up. An order that is paid is offered to carriers. */
export function settlePayment(backend: Backend, paymentIntentId: string, isPaid: boolean): void {
  const { store } = backend;
  const intent = store.payments.get(paymentIntentId);
  const ownerId = store.payments.ownerOf(paymentIntentId) ?? "";
  const { purpose, amountCents = "0", method } = purposeOf(store, paymentIntentId) ?? {};
  if (!intent || !purpose || !OPEN_STATUSES.includes(intent.status)) return;
  intent.status = isPaid ? (purpose === "order" ? "requires_capture" : "succeeded") : "canceled";
  const order = store.orders.get(ownerId);
  if (!isPaid) {
    if (order?.bookingChannel !== "public") return;
    const byCustomer = { kind: OrderCancellationKind.USER_CANCELLED, cancelledBy: CancellationParty.CUSTOMER };
    changeOrder(backend, order, "", (draft) => {
      markCancelled(draft, backend.clock.now(), byCustomer);
      return [{ kind: DispatchEventType.CANCELLED }];
    });
    return;
  }
  if (purpose === "order" && order) {
    securePayment(backend, order, paymentIntentId, !method || method === "creditcard" ? "card" : method);
    confirmBooking(backend, order);
  }
  if (purpose === "top_up") {
    const at = backend.clock.now();
    const movement = { direction: "credit", amountCents: BigInt(amountCents), purpose: "ledger_topup", at } as const;
    bookMovement(store, ownerId, { ...movement, id: paymentIntentId });
  }
}

/** The money for an order is held, and the search for a carrier begins. */
export function securePayment(backend: Backend, order: Order, paymentId: string, paymentMethodType: string): Order {
  // Whoever has paid in one way is not to pay in another, too.
  endOpenPayments(backend.store, order.id);
  const isCard = paymentMethodType === "card";
  const paid = changeOrder(backend, order, "", (draft) => {
    draft.payment = {
      ...(draft.payment ?? create(backend.store.orders.schema, { payment: {} }).payment),
      paymentId,
      paymentMethodType,
      status: PaymentStatus.SUCCEEDED,
      ...(isCard ? { cardBrand: "visa", cardLast4: "4242", paymentMethodBrand: "visa" } : {}),
    } as Order["payment"];
    return undefined;
  });
  // A fleet's own customers have found their carrier.
  return isOfFleet(order) ? paid : publishToCarriers(backend, paid);
}
