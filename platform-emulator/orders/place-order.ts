/*
 * Turns a customer's request into a stored order at the price of its quote. placeOrder drafts the
 * order, checks the billing mode, spends the quote, fills in the remaining fields, books the
 * facility slots and then adds the order. One that is paid online and costs something is returned
 * unpublished; any other goes through publishToCarriers at once. The steps that can refuse the
 * request come before addOrder, so a refused order is not stored.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  BookingProduct,
  type CreateOrderRequest,
  DirectedRequestPhase,
  DirectedRequestSchema,
  type Order,
  OrderOrigin,
  OrderSchema,
  OrderTrackingStage,
  OrderVisibility,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { bookFacilitySlots } from "../facilities/slots";
import { spendQuote, WAITING_TERMS } from "../pricing/order-quote";
import { refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { bookingParties, draftOrder } from "./new-order";
import { addOrder, byCaller, changeOrder } from "./order-changes";
import { isPaidOnline } from "./order-money";
import { findWaypoint } from "./order-route";

/** How long the customer's favourites have an order for themselves. */
export const FAVORITE_SECONDS = { one: 600, all: 300 };

/** Places a customer's order at the reviewed price. One that is paid online is searched for only once it is paid. */
export function placeOrder(backend: Backend, caller: Caller, request: CreateOrderRequest): Order {
  // The id is made first because both the draft and the spent quote need it.
  const id = randomUUID();
  const order = draftOrder(backend, request, id);
  const billing = backend.store.billingConfigs.get(caller.organizationId);
  // The check applies when the request names a mode and the organization has a billing
  // configuration; otherwise the request passes. It stands before spendQuote, so a refusal here
  // leaves the quote unspent.
  if (request.billingMode && billing && !billing.allowedBillingModes.includes(request.billingMode)) {
    throw refusal(Code.FailedPrecondition, "BILLING_MODE_NOT_ALLOWED", "this way of paying is not agreed");
  }
  const quote = spendQuote(backend, caller, request, id);

  // A monthly invoice overrides the requested payment method: with "cash" requested as well, the
  // method becomes "invoice" and no cash collection is set up.
  const paymentMethod = request.billingMode === "monthly_invoice" ? "invoice" : request.paymentMethod;
  const isCash = paymentMethod === "cash";
  const money = (amountCents: bigint) => ({ amountCents, currency: quote.currency });
  // The draft's fields are spread first, so the values below win wherever both set the same field.
  const filled = create(OrderSchema, {
    ...fieldsOf(order),
    organizationId: caller.organizationId,
    userId: caller.userId,
    status: OrderStatus.PENDING,
    trackingStage: OrderTrackingStage.FINDING_DRIVER,
    origin: OrderOrigin.MARKETPLACE,
    bookingProduct: BookingProduct.STANDARD,
    billingMode: request.billingMode || "pay_per_order",
    paymentMethod,
    vehicleSelectionSource: request.vehicleSelectionSource,
    scheduledTime: request.scheduledTime,
    estimatedDurationMin: Math.round(quote.durationMin),
    contact: request.contact,
    bookerContact: request.bookerContact,
    notes: request.notes,
    expenseCode: request.expenseCode,
    projectCode: request.projectCode,
    expenseMemo: request.expenseMemo,
    extras: quote.extraLines,
    extrasTotalCents: quote.extrasTotalCents,
    cargoInsurance: quote.cargoInsurance,
    fareTotal: money(quote.fareTotalCents),
    pricingSnapshot: {
      quoteId: quote.quoteId,
      vehicleTypeId: request.vehicleTypeId,
      customerFee: money(quote.customerFeeCents),
      discountTotal: quote.discountTotalCents > 0n ? money(quote.discountTotalCents) : undefined,
      discountKind: quote.discountKind,
      waitingTerms: WAITING_TERMS,
    },
    payment: { status: PaymentStatus.PENDING, paymentMethodType: paymentMethod },
    cashCollection: isCash
      ? {
          required: true,
          waypoint: findWaypoint(order, request.cashCollectionWaypoint) ?? order.routeWaypoints[0],
          payer: request.cashPayer,
          expectedAmount: money(quote.fareTotalCents),
        }
      : undefined,
    priorityFeeSettings: { presetBps: [400, 800, 1200], maxFeeCents: 50_000n },
    parties: bookingParties(caller),
    customerParty: { displayName: caller.name, badge: badgeOf(caller) },
    directedRequest: directedRequest(backend, caller, request),
  });
  // If the booking throws, addOrder is not reached.
  bookFacilitySlots(backend, caller, filled, request.facilityBookingIntents);
  const placed = addOrder(backend, filled, { kind: DispatchEventType.CREATED, actor: byCaller(caller) });
  // An order over 0 cents has no payment to wait for, so it is published right away even if its
  // method is an online one.
  return isPaidOnline(placed) && quote.fareTotalCents > 0n ? placed : publishToCarriers(backend, placed);
}

/**
 * Personal accounts get no badge; others show the name of their organization.
 */
const badgeOf = (caller: Caller) =>
  caller.organizationType === "personal" ? undefined : { displayName: caller.organizationName };

function directedRequest({ store, clock }: Backend, caller: Caller, { dispatchPreference }: CreateOrderRequest) {
  const target = dispatchPreference?.target;
  // Without a chosen target there is no directed request, and the order is held for nobody.
  if (!target?.case) return undefined;
  const isSingle = target.case === "favoriteOrganizationId";
  // An order placed at 12:00:00 is held until 12:10:00 for a single favourite and until 12:05:00
  // for all of them.
  const seconds = isSingle ? FAVORITE_SECONDS.one : FAVORITE_SECONDS.all;
  // Favourites without a company id drop out, because flatMap flattens the empty list away. The
  // list is read when the order is placed, and it is used when the target is not a single
  // organization.
  const favorites = store.favorites.list(caller.organizationId).flatMap(({ company }) => company?.id ?? []);
  return create(DirectedRequestSchema, {
    requested: true,
    phase: DirectedRequestPhase.HOLDING,
    holdExpiresAt: timestampFromDate(new Date(clock.now().getTime() + seconds * 1000)),
    singleFavorite: isSingle,
    preferredTransportOrganizationIds: isSingle ? [target.value] : favorites,
  });
}

/** Begins the search for a carrier. */
export const publishToCarriers = (backend: Backend, order: Order): Order =>
  changeOrder(backend, order, "", (draft) => {
    // The callback returns no happening, unlike the one in raisePriorityFee, which returns an
    // event.
    draft.visibility = OrderVisibility.MARKETPLACE;
  });
