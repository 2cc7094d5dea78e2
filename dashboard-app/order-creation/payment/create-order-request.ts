/*
 * Turns the draft of an order, together with the terms it is placed on, into the protobuf message
 * that creates it, and that message into JSON text. The draft gives the route, goods, extras and
 * codes, while quote, payment, currency and locale come from the terms. A stop without a position
 * or a booking slot with an invalid window throws, so such a draft yields no request at all. The
 * conversions of booking slots and shipment details are shared with the request for a fleet's own
 * order.
 */
import { create, toJsonString } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { waypointDeliveryDetails } from "#app/orders";
import { directedRequestPreference } from "#app/orders/favorites";
import { toWaypointTimeWindows } from "#app/runtime";
import { ItemSizePreset } from "#sdk/gen/common/v1/types_pb";
import {
  CashPayer,
  type CreateOrderRequest,
  CreateOrderRequestSchema,
  type FacilityBookingIntent,
  FacilityBookingIntentSchema,
} from "#sdk/gen/orders/v1/order_pb";
import { normalizeCashStopIndex } from "../rules/cash-stop";
import { selectedExtraLines } from "../rules/extras-selection";
import type { GoodsLine } from "../rules/goods-lines";
import { buildOrderCrmContext, toOrderCrmContext } from "../rules/order-crm-context";
import type { FacilityBookingDraft, OrderDraft } from "../rules/order-draft";
import type { OrderStop } from "../rules/order-stop";
import { requestContact, requestText } from "../rules/request-texts";
import { toShipmentGoodsLines } from "../rules/shipment-request";
import { waypointRefAt } from "../rules/stored-stops";
import type { PaymentPlan } from "./payment-plan";

type RequestTerms = { organizationId: string; quoteId: string; payment: PaymentPlan; currency: string; locale: string };

/** The request that creates a customer's order, exactly as he reviewed it. */
export function buildCreateOrderRequest(draft: OrderDraft, terms: RequestTerms): CreateOrderRequest {
  // The first stop becomes the pickup, and `pop` takes the last one out of `others`, so it has to
  // run before `others` is sent as the stops between. Stops A, B, C, D give pickup A, dropoff D
  // and stops B, C. A draft with a single stop leaves the dropoff undefined.
  const [pickup, ...others] = draft.stops.map(toLocation);
  const dropoff = others.pop();
  const isCash = terms.payment.choice === "cash";
  // One index decides both where cash is collected and who pays it: 0, the first stop, means the
  // sender, and 2 would mean the recipient. Without cash the spread of `false` below adds neither
  // field.
  const cashStopIndex = normalizeCashStopIndex(draft);
  // `BigInt` throws on a number with a fraction, so the insurance value must already be whole
  // cents. The tip is rounded first: 2.5 euros become 250n, and a negative or unreadable tip
  // becomes 0n.
  return create(CreateOrderRequestSchema, {
    clientIntentId: draft.createIntentId,
    organizationId: terms.organizationId,
    quoteId: terms.quoteId,
    pickup,
    dropoff,
    stops: others,
    stopDependencies: draft.stopDependencies?.map(({ beforeIndex, afterIndex }) => ({
      beforeWaypointIndex: beforeIndex,
      afterWaypointIndex: afterIndex,
    })),
    vehicleTypeId: draft.vehicleTypeId ?? "",
    vehicleSelectionSource: draft.vehicleSelectionSource,
    contact: requestContact(draft.contact),
    bookerContact: requestContact(draft.bookerContact),
    notes: requestText(draft.driverNotes),
    scheduledTime: draft.scheduledAt,
    waypointTimeWindows: toWaypointTimeWindows(draft.stops),
    waypointDetails: waypointDeliveryDetails(draft.stops),
    extras: selectedExtraLines(draft.extras),
    shipmentDetails: toRequestShipmentDetails(draft),
    paymentMethod: terms.payment.createPaymentMethod,
    billingMode: terms.payment.billingMode,
    promoCode: requestText(draft.promoCode),
    expenseCode: requestText(draft.expenseCode),
    projectCode: requestText(draft.projectCode),
    expenseMemo: requestText(draft.expenseMemo),
    ...(isCash && {
      cashCollectionWaypoint: waypointRefAt(cashStopIndex),
      cashPayer: cashStopIndex === 0 ? CashPayer.SENDER : CashPayer.RECIPIENT,
    }),
    cargoInsuranceValueCents: BigInt(draft.cargoInsuranceValueCents ?? 0),
    tipAmountCents: BigInt(draftTipCents(draft)),
    dispatchPreference: directedRequestPreference(draft.dispatchChoice),
    crmContext: toOrderCrmContext(buildOrderCrmContext(draft.crmContext, draft.stops)),
    facilityBookingIntents: toFacilityBookingIntents(draft.facilityBookingIntents),
    currency: terms.currency,
    locale: terms.locale,
  });
}

/** The request as it is kept until the order is done, and sent again word for word. */
export const createOrderRequestText = (request: CreateOrderRequest): string =>
  toJsonString(CreateOrderRequestSchema, request);

/** What the driver gets on top, in cents; the draft holds euros. */
export const draftTipCents = ({ extras }: Pick<OrderDraft, "extras">): number =>
  Math.max(Math.round(extras.tipAmount * 100) || 0, 0);

function toLocation({ address, latitude, longitude }: OrderStop) {
  // Compared with undefined rather than tested for truth, because 0 is a real latitude and
  // longitude.
  if (latitude === undefined || longitude === undefined) throw new Error("Every stop needs a position");
  return { address: address.trim(), latitude, longitude };
}

/** Slots that are wanted at loading sites. One that ends before it begins stops the order. */
export function toFacilityBookingIntents(intents: readonly FacilityBookingDraft[] = []): FacilityBookingIntent[] {
  return intents.map(({ waypointIndex, facilityId, capacityPoolId, requestedStart, requestedEnd }) => {
    const start = new Date(requestedStart);
    const end = new Date(requestedEnd);
    // The comparison is negated on purpose: an unreadable date turns it into a comparison with
    // NaN, which is false, so it throws here too. `end <= start` would let it through. A slot that
    // ends at the moment it begins is refused as well.
    if (!(end > start)) throw new Error("invalid facility booking window");
    return create(FacilityBookingIntentSchema, {
      waypointIndex,
      facilityId,
      capacityPoolId,
      requestedStart: timestampFromDate(start),
      requestedEnd: timestampFromDate(end),
    });
  });
}

/** A line that says in fields, not only in words, how much goods there are. */
const isStructured = ({ sizePreset, quantityMilli, dimensions, unitWeightGrams }: GoodsLine): boolean =>
  sizePreset !== ItemSizePreset.UNSPECIFIED || quantityMilli > 0n || dimensions !== undefined || !!unitWeightGrams;

export function toRequestShipmentDetails(
  { shipmentDetails }: Pick<OrderDraft, "shipmentDetails">,
  { includeFreightDetails = true, includeUnstructuredLines = true } = {},
) {
  if (!shipmentDetails) return undefined;
  // Without unstructured lines, a line stays only if it has a size preset, a quantity above 0n,
  // dimensions or a unit weight other than 0. Those that stay also lose their references, whereas
  // the default passes every line on untouched.
  const lines = includeUnstructuredLines
    ? shipmentDetails.lines
    : shipmentDetails.lines.filter(isStructured).map(withoutReferences);
  // The empty text replaces the draft's volume, since `volumeM3` comes after the spread below.
  const volumeM3 = includeFreightDetails ? shipmentDetails.volumeM3 : "";
  return toShipmentGoodsLines({ ...shipmentDetails, volumeM3, lines });
}

/** What a line says of the goods themselves, not of the records that it came from. */
function withoutReferences({ itemId, lineId, sourceLineId, sku, ...line }: GoodsLine): Partial<GoodsLine> {
  // The four names taken out in the signature are what is dropped. A new identifying field on a
  // goods line would pass through until it is named there too.
  return line;
}
