/*
 * Creates a fleet's order for its own customer in one pass. Checks that only read run first, then
 * a draft supplies route and goods, and price and extras are worked out before the order message
 * is built. The later steps take that message and add bookings, an assignment, proof and files to
 * it, and only then is it stored together with its happenings. Each refusal is thrown, so the
 * order is not added when a step before the storing fails. The tour check is exported as well and
 * can leave out an order that already carries the tour.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import { MoneySchema, OrderStatus, PaymentStatus } from "#sdk/gen/common/v1/types_pb";
import { ConversationScope, ConversationStatus } from "#sdk/gen/communications/v1/conversations_pb";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import {
  type CreateInternalOrderRequest,
  type Order,
  OrderDocumentAttachmentKind,
  OrderDocumentAttachmentSchema,
  OrderOrigin,
  OrderSchema,
  OrderVisibility,
  type ProofOfDeliveryUploadInvite,
} from "#sdk/gen/orders/v1/order_pb";
import type { FleetFareBreakdown } from "#sdk/gen/pricing/v1/pricing_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { publishToInboxes } from "../chat/chat-events";
import { bookFacilitySlots } from "../facilities/slots";
import { emailFileId, emailFiles } from "../intake/email-attachments";
import { priceExtras, sumOf } from "../pricing/fare";
import { type ExtrasPlace, offeredFleetExtras } from "../pricing/fleet-extras";
import { spendFleetQuote } from "../pricing/fleet-quote";
import { invalid, keyReused, refusal } from "../rpc/refusal";
import { fieldsOf } from "../store/fields-of";
import { assertBelowCeiling, tellOfVolume } from "../tms/volume-ceiling";
import { assignTo, offerToCarrier } from "./assignment";
import { draftOrder } from "./new-order";
import { addOrder, byCaller, type Happening } from "./order-changes";
import { moneyOf } from "./order-money";
import { findWaypoint, routeKey } from "./order-route";
import { createProofInvite, startProof } from "./proof";

/**
 * Missing cents mean that nobody has named a price, which is different from a price of 0.
 */
type Price = { cents?: bigint; source: string; breakdown?: FleetFareBreakdown };

/** Files an order that a fleet carries out for its own customer. */
export function createInternalOrder(
  backend: Backend,
  caller: Caller,
  request: CreateInternalOrderRequest,
  place?: ExtrasPlace,
): { order: Order; proofOfDeliveryUploadInvites: ProofOfDeliveryUploadInvite[] } {
  const { store } = backend;
  assertBelowCeiling(backend, caller.organizationId);
  // This check and the next only read the orders of the fleet, so a duplicate is refused before an
  // id is drawn or a quote is spent.
  assertNewTour(backend, caller.organizationId, request);
  assertNotMadeByColleague(backend, caller, request);
  // The id is drawn this early because the draft, the spent quote and the attached files all refer
  // to it before the order is stored.
  const id = randomUUID();
  const base = draftOrder(backend, request, id);
  const currency = request.currency || "EUR";
  const price = priceOf(backend, caller, request, id);
  const offered = offeredFleetExtras(store, caller.organizationId, request.vehicleTypeId, place);
  const extras = priceExtras(request.extras, offered);
  // An unpriced order gets no fare total at all. An agreed price of 0 still gives a total of 0 in
  // the order's currency.
  const fareTotal = price.cents === undefined ? undefined : { amountCents: price.cents, currency };

  const order = create(OrderSchema, {
    ...fieldsOf(base),
    organizationId: caller.organizationId,
    userId: caller.userId,
    status: OrderStatus.PENDING,
    origin: OrderOrigin.FLEET_INTERNAL,
    visibility: OrderVisibility.FLEET_ONLY,
    billingMode: request.billingMode,
    paymentMethod: request.driverCollectsCash ? "cash" : "",
    vehicleSelectionSource: request.vehicleSelectionSource,
    scheduledTime: request.scheduledTime,
    estimatedDurationMin: request.estimatedDurationMin,
    stopActivities: request.stopActivities.map(({ waypointIndex, activity }) => ({
      waypoint: findWaypoint(base, { index: waypointIndex }),
      activity,
    })),
    contact: request.contact,
    bookerContact: request.bookerContact,
    notes: request.notes,
    internalReference: request.internalReference,
    expenseCode: request.expenseCode,
    projectCode: request.projectCode,
    expenseMemo: request.expenseMemo,
    externalTmsReference: request.externalTmsReference,
    extras,
    extrasTotalCents: sumOf(extras),
    fareTotal,
    pricingSnapshot: {
      quoteId: request.pricing.case === "fleetQuoteId" ? request.pricing.value : "",
      vehicleTypeId: request.vehicleTypeId,
      internalPriceSource: price.source,
      fleetFareBreakdown: price.breakdown,
    },
    payment: { status: PaymentStatus.PENDING },
    cashCollection: request.driverCollectsCash
      ? {
          required: true,
          waypoint: findWaypoint(base, request.cashCollectionWaypoint) ?? base.routeWaypoints[0],
        }
      : undefined,
    goodsAllocations: request.goodsAllocations.map(({ lineIndex, waypointIndex, quantityMilli }) => {
      // The index counts the lines of the draft, whose line ids the allocation must carry. With
      // two lines, 0 and 1 are valid and 2 is refused, as is any index when the draft has no
      // shipment details.
      const line = base.shipmentDetails?.lines[lineIndex];
      if (!line) throw invalid(`there is no goods line ${lineIndex}`);
      return { lineId: line.lineId, waypoint: findWaypoint(base, { index: waypointIndex }), quantityMilli };
    }),
    sourceConversationId: request.sourceConversationId,
    customerTrackingEnabled: true,
  });

  // The amount is worked out by moneyOf from the whole order, so it can be filled in only after
  // the message above exists.
  if (order.cashCollection) {
    order.cashCollection.expectedAmount = create(MoneySchema, { amountCents: moneyOf(order).due, currency });
  }
  bookFacilitySlots(backend, caller, order, request.facilityBookingIntents);
  // The creation stands first, so that what the offer or the assignment adds follows it in the
  // list.
  const happenings: Happening[] = [{ kind: DispatchEventType.CREATED, actor: byCaller(caller) }];
  // An offer to a carrier wins when the request holds both. With neither, the order stays pending
  // and has no driver.
  if (request.carrierOffer) happenings.push(...offerToCarrier(backend, caller, order, request.carrierOffer));
  else if (request.assignment) happenings.push(...assignTo(backend, caller, order, request.assignment));
  startProof(backend, order, request.proofOfDeliveryPolicyOverride);
  attachUploads(backend, order, request.documentAttachmentUploadIds);
  attachEmailFiles(backend, caller, order);
  const invites = request.proofOfDeliveryUploadInvites.map((invite) =>
    createProofInvite(backend, caller, order, { ...fieldsOf(invite), orderId: order.id }),
  );
  // This comes after the steps that can refuse the request. When an upload is unavailable, for
  // example, the review stays open and somebody can try again.
  closeReview(backend, caller, request.sourceConversationId);
  // The caller gets back what addOrder returns, not the message that was built here.
  const added = addOrder(backend, order, ...happenings);
  tellOfVolume(backend, order.organizationId);
  return { order: added, proofOfDeliveryUploadInvites: invites };
}

/** The e-mail that an order was made of waits for nobody any more. */
function closeReview(backend: Backend, { organizationId }: Caller, conversationId: string): void {
  // An id that finds nothing leaves the scope undefined and ends here, just like another kind of
  // conversation or the review of another fleet.
  const review = backend.store.conversations.get(conversationId);
  if (review?.scope !== ConversationScope.EMAIL_ORDER_REVIEW || review.organizationId !== organizationId) return;
  // The state is set before publishing, so the inboxes are given the review as resolved.
  review.state = ConversationStatus.RESOLVED;
  publishToInboxes(backend, review);
}

/** The driver needs the files of the e-mail too; those that did not pass the check are not among them. */
function attachEmailFiles({ store, clock }: Backend, { organizationId }: Caller, order: Order): void {
  // The same condition as in closeReview: only an e-mail review of the caller's own fleet hands
  // over files.
  const review = store.conversations.get(order.sourceConversationId);
  if (review?.scope !== ConversationScope.EMAIL_ORDER_REVIEW || review.organizationId !== organizationId) return;
  for (const [storageKey, fileName] of emailFiles(review)) {
    const attachment = create(OrderDocumentAttachmentSchema, {
      id: emailFileId(storageKey),
      fileName,
      kind: OrderDocumentAttachmentKind.SOURCE_DOCUMENT,
      contentType: "application/pdf",
      createdAt: timestampFromDate(clock.now()),
    });
    // The file is filed under the order, with an id that is derived from its storage key.
    store.orderAttachments.put(attachment.id, attachment, order.id);
  }
}

/** A customer's tour is carried out once. */
export function assertNewTour(
  { store }: Backend,
  organizationId: string,
  { externalTmsReference }: Pick<CreateInternalOrderRequest, "externalTmsReference">,
  ownOrderId = "",
): void {
  // A missing system counts as an empty one, so it can be compared with what is stored.
  const { system = "", tourNumber = "" } = externalTmsReference ?? {};
  // Without a tour number there is nothing that could be carried out twice.
  if (!tourNumber) return;
  // Number and system must both match: tour 4711 of system A and tour 4711 of system B are two
  // tours. A cancelled order frees its tour, and ownOrderId keeps an order from colliding with
  // itself.
  const existing = store.orders.list(organizationId).find((order) => {
    const reference = order.externalTmsReference;
    return (
      reference?.tourNumber === tourNumber &&
      reference.system === system &&
      order.status !== OrderStatus.CANCELLED &&
      order.id !== ownOrderId
    );
  });
  if (existing) {
    // The id of the existing order goes along, so that the client can lead the user to it.
    const metadata = { order_id: existing.id };
    throw refusal(Code.AlreadyExists, "EXTERNAL_TMS_TOUR_EXISTS", "there is an order for this tour", metadata);
  }
}

/** An e-mail that two people have open makes one order. Whoever places a second one himself wants both. */
function assertNotMadeByColleague({ store }: Backend, caller: Caller, request: CreateInternalOrderRequest): void {
  const { sourceConversationId } = request;
  if (!sourceConversationId) return;
  // Two orders are the same transport when route and time agree. Times are compared as instants:
  // 10:00+01:00 equals 09:00Z on the same day. Inside the text an unreadable time becomes "NaN" on
  // both sides and still matches, which NaN as a number would not.
  const transportOf = (order: Pick<Order, "pickup" | "stops" | "dropoff" | "scheduledTime">) =>
    `${routeKey([order.pickup, ...order.stops, order.dropoff])} ${Date.parse(order.scheduledTime)}`;
  // One e-mail may lead to several orders, so the same conversation alone is no reason to refuse.
  // It must be the same transport, placed by somebody else and not cancelled.
  const existing = store.orders
    .list(caller.organizationId)
    .find(
      (order) =>
        order.sourceConversationId === sourceConversationId &&
        order.userId !== caller.userId &&
        order.status !== OrderStatus.CANCELLED &&
        transportOf(order) === transportOf(request),
    );
  if (existing) throw keyReused({ order_id: existing.id });
}

/**
 * A quote comes first, then an agreed price, then the custom price.
 */
function priceOf(backend: Backend, caller: Caller, request: CreateInternalOrderRequest, orderId: string): Price {
  const { pricing, customPriceCents, driverCollectsCash } = request;
  if (pricing.case === "fleetQuoteId") {
    // A quote brings its own amount and breakdown; the price fields of the request are not looked
    // at.
    const quote = spendFleetQuote(backend, caller.organizationId, request, orderId);
    return { cents: quote.amountCents, source: "fleet_tariff", breakdown: quote.fareBreakdown };
  }
  const cents = pricing.case === "agreedPriceCents" ? pricing.value : customPriceCents;
  // A driver who collects cash needs an amount to ask for, so 0 is refused for him and accepted
  // otherwise. A negative price is refused in both cases.
  if (cents < 0n || (driverCollectsCash && cents === 0n)) {
    throw refusal(Code.InvalidArgument, "ORDER_PRICE_INVALID", "the price is not valid");
  }
  // Agreed 0 is a real price, custom 0 means that none was entered. So agreed 0 gives a manual
  // price of 0, and custom 0 gives no cents and an empty source.
  const isPriced = pricing.case === "agreedPriceCents" || cents > 0n;
  return isPriced ? { cents, source: "manual" } : { source: "" };
}

/** Files that were uploaded before the order existed. */
function attachUploads({ store, clock }: Backend, order: Order, uploadIds: readonly string[]): void {
  for (const uploadId of uploadIds) {
    const attachment = store.orderAttachments.get(uploadId);
    // One unknown id refuses the whole request, because this runs before the order is added.
    if (!attachment) {
      const reason = "ORDER_DOCUMENT_ATTACHMENT_UPLOAD_UNAVAILABLE";
      throw refusal(Code.FailedPrecondition, reason, "document attachment upload is unavailable");
    }
    // The file carries the time at which it joined the order, and is then stored again under the
    // same id with the order as its owner.
    attachment.createdAt = timestampFromDate(clock.now());
    store.orderAttachments.put(uploadId, attachment, order.id);
  }
}
