/*
 * Turns an earlier order, or a request for one, into a fresh draft together with the matching form
 * values. The two exported functions bring their source into a common shape: the route with its
 * contacts and stop ids, the extras, the cash stop and the promo code. One shared function then
 * cleans the texts, merges the extras and sets what must be new. Both entries give undefined when
 * the pickup or the drop-off has no address, and both accept the current time as an argument so
 * that the schedule can be fixed from outside.
 */
import { isBillingMode } from "#app/billing";
import { platformDate } from "#app/runtime";
import type { ContactInfo, Location } from "#sdk/gen/common/v1/types_pb";
import {
  type CreateOrderRequest,
  type Order,
  type SelectedExtra,
  type ShipmentDetails as ShipmentDetailsMessage,
  VehicleSelectionSource,
} from "#sdk/gen/orders/v1/order_pb";
import { ExtraType } from "#sdk/gen/vehicles/v1/vehicles_pb";
import type { PreparedOrder } from "../handover/begun-order";
import { normalizeCashStopIndex } from "../rules/cash-stop";
import { newCreateOrderIntentId } from "../rules/create-order-intent";
import { cleanDriverNotes } from "../rules/driver-notes";
import { type GoodsLine, goodsProfileFromShipmentDetails, type ShipmentDetails } from "../rules/goods-lines";
import type { BookerContact, OrderDraft, PaymentMethod } from "../rules/order-draft";
import type { OrderStop, StopDeliveryInfo } from "../rules/order-stop";
import { defaultPickupSchedule } from "../rules/pickup-schedule";
import {
  clonePlaceOrderExtras,
  emptyPlaceOrderExtras,
  type PlaceOrderExtras,
  type SelectedPlaceOrderExtra,
} from "../rules/place-order-extras";
import { defaultGoodsProfile } from "../rules/shipment-items";

/**
 * The names are optional because the lines of a request may come without them; the id then serves
 * as name.
 */
type ChosenExtra = Pick<SelectedExtra, "extraId" | "optionId" | "quantity"> & { name?: string; optionName?: string };

/** What an order and the request for one have in common. */
type EarlierOrder = Pick<
  CreateOrderRequest,
  "vehicleTypeId" | "notes" | "paymentMethod" | "billingMode" | "expenseCode" | "projectCode" | "expenseMemo"
> & {
  contact?: ContactInfo;
  shipmentDetails?: ShipmentDetailsMessage;
  stops: OrderStop[];
  /**
   * If this is missing, the draft uses the order's contact as booker, with empty details.
   */
  bookerContact?: BookerContact | undefined;
  extras: readonly ChosenExtra[];
  /**
   * A position in the whole route, with the pickup at 0. It may lie outside the route here and is
   * normalised later.
   */
  cashStopIndex: number | undefined;
  promoCode: string;
};

/** A new order like an earlier one. Price, pickup time and driver are not those of then. */
export function recreateDraftFromOrder(order: Order, now = platformDate()): PreparedOrder | undefined {
  const { pickup, dropoff, stops, waypointDetails, contact, bookerContact, cashCollection } = order;
  if (!pickup?.address || !dropoff?.address) return undefined;
  // The index counts the whole route, so with one stop between them the drop-off is 2. Contact
  // details recorded for a waypoint win; the order's general contact stands in at the pickup and
  // nowhere else.
  const contactAt = (index: number): StopDeliveryInfo => {
    const known = waypointDetails.find(({ waypointIndex }) => waypointIndex === index);
    const person = known?.contact ?? (index === 0 ? contact : undefined);
    return { ...personOf(person), details: known?.details ?? "" };
  };
  // The spread comes first so that the prepared fields replace the order's own stops, extras and
  // booker. Priority and waiting fees are taken out on this path alone. The stop ids are built
  // from the order id and the position, such as a suffix of -rebook-0 for the pickup.
  return recreate(
    {
      ...order,
      stops: toStops([pickup, ...stops, dropoff], contactAt, (index) => `${order.id}-rebook-${index}`),
      extras: order.extras.filter((extra) => !isPriorityFee(extra) && !extra.extraId.trim().startsWith("waiting-fee-")),
      cashStopIndex: cashCollection?.waypoint?.index,
      promoCode: "",
      bookerContact: bookerContact && { ...personOf(bookerContact), details: "" },
    },
    now,
  );
}

/** The order that a request would have made, back in the form. For orders that were sent but never created. @public */
export function recreateDraftFromRequest(request: CreateOrderRequest, now = platformDate()): PreparedOrder | undefined {
  const { pickup, dropoff, stops, contact, cashCollectionWaypoint, promoCode } = request;
  if (!pickup?.address || !dropoff?.address) return undefined;
  // Index of the drop-off: with one stop in between it is 2, which gives the ids pickup, stop-1
  // and dropoff.
  const last = stops.length + 1;
  // Names and phones are trimmed here, and no email is carried over, unlike the stop contacts
  // taken from an order.
  const contactAt = (index: number) => ({ ...trimmedPerson(index === 0 ? contact : undefined), details: "" });
  const idAt = (index: number) => (index === 0 ? "pickup" : index === last ? "dropoff" : `stop-${index}`);
  // Leaving the booker out makes the shared function fall back to the trimmed contact.
  const { bookerContact: _, ...known } = request;
  // The extras pass through as they were requested, fees included.
  return recreate(
    {
      ...known,
      stops: toStops([pickup, ...stops, dropoff], contactAt, idAt),
      cashStopIndex: cashCollectionWaypoint?.index,
      promoCode: promoCode.trim(),
    },
    now,
  );
}

/**
 * Missing persons and missing fields become empty strings, so stops always have text to show. The
 * text itself is not trimmed.
 */
const personOf = ({ name = "", phone = "", email = "" }: Partial<ContactInfo> = {}) => ({ name, phone, email });
const trimmedPerson = ({ name = "", phone = "" }: Partial<ContactInfo> = {}) => ({
  name: name.trim(),
  phone: phone.trim(),
});

/**
 * One matching sign is enough. The id must be priority-fee or continue with a hyphen:
 * priority-fee-2 counts, priority-feeder does not. The option id is spelled with an underscore.
 */
function isPriorityFee({ name = "", extraId, optionId }: ChosenExtra): boolean {
  const id = extraId.trim();
  return (
    name.trim() === "Priority Fee" ||
    id === "priority-fee" ||
    id.startsWith("priority-fee-") ||
    optionId.trim() === "priority_fee"
  );
}

/**
 * The type follows from the position alone, so callers must pass the pickup first and the drop-off
 * last.
 */
function toStops(
  places: readonly Location[],
  contactAt: (index: number) => StopDeliveryInfo,
  idAt: (index: number) => string,
): OrderStop[] {
  // A coordinate that is not a finite number is left out altogether, while 0 is kept as a real
  // value.
  return places.map(({ address, latitude, longitude }, index) => ({
    id: idAt(index),
    type: index === 0 ? "pickup" : index === places.length - 1 ? "dropoff" : "stop",
    address,
    ...(Number.isFinite(latitude) && { latitude }),
    ...(Number.isFinite(longitude) && { longitude }),
    deliveryInfo: contactAt(index),
  }));
}

/**
 * Keys are in lower case because the lookup trims and lowers its input: " Card" becomes card and
 * yields stripe. Whatever is not listed, an empty text included, ends as cash.
 */
const PAYMENT_METHODS = new Map<string, PaymentMethod>([
  ["wallet", "ledger"],
  ["ledger", "ledger"],
  ["stripe", "stripe"],
  ["card", "stripe"],
]);

function recreate(earlier: EarlierOrder, now: Date): PreparedOrder {
  const { stops, cashStopIndex } = earlier;
  // An empty id means that no vehicle type was chosen, which the draft and the form express as
  // null.
  const vehicleTypeId = earlier.vehicleTypeId || null;
  const contact = trimmedPerson(earlier.contact);
  const extras = mergeExtraSelections(earlier.extras);
  const shipmentDetails = earlier.shipmentDetails && copyShipmentDetails(earlier.shipmentDetails);
  // Details without goods lines still go into the draft, but the form then starts with the default
  // goods profile.
  const goods = shipmentDetails?.lines.length ? goodsProfileFromShipmentDetails(shipmentDetails) : undefined;
  // This suggested pickup goes to the form. The draft's scheduledAt holds the current time itself.
  const schedule = defaultPickupSchedule(now);
  // A new intent id and empty vehicle and quote keep the earlier booking's identity and price out
  // of the draft. An unknown billing mode becomes pay_per_order, and an undefined cash index is
  // left out before normalising.
  const draft: OrderDraft = {
    createIntentId: newCreateOrderIntentId(),
    stops,
    vehicle: null,
    vehicleTypeId,
    vehicleSelectionSource: VehicleSelectionSource.MANUAL,
    scheduledAt: now.toISOString(),
    contact,
    bookerContact: earlier.bookerContact ?? { ...contact, details: "" },
    extras,
    quote: null,
    paymentMethod: PAYMENT_METHODS.get(earlier.paymentMethod.trim().toLowerCase()) ?? "cash",
    billingMode: isBillingMode(earlier.billingMode) ? earlier.billingMode : "pay_per_order",
    cashStopIndex: normalizeCashStopIndex({ stops, ...(cashStopIndex !== undefined && { cashStopIndex }) }),
    promoCode: earlier.promoCode,
    expenseCode: earlier.expenseCode.trim(),
    projectCode: earlier.projectCode.trim(),
    expenseMemo: earlier.expenseMemo.trim(),
    driverNotes: cleanDriverNotes(earlier.notes),
    ...(shipmentDetails && { shipmentDetails }),
  };
  // Each stop is a new object, yet its deliveryInfo is the same one that the draft holds, so it
  // must be replaced and not changed in place.
  return {
    draft,
    form: {
      stops: stops.map((stop) => ({ ...stop })),
      selectedVehicle: vehicleTypeId,
      goodsProfile: goods ?? defaultGoodsProfile(),
      // Late in the evening the next half hour is tomorrow's.
      scheduledDate: schedule.date.toISOString(),
      selectedTime: schedule.time,
      extras: clonePlaceOrderExtras(extras),
    },
  };
}

/** Extras as the form holds them; an order has a line of its own for each option. */
function mergeExtraSelections(extras: readonly ChosenExtra[]): PlaceOrderExtras {
  // Keyed by the trimmed extra id, so lines that differ just in their option meet in one entry.
  const selected: Record<string, SelectedPlaceOrderExtra> = {};
  for (const extra of extras) {
    const extraId = extra.extraId.trim();
    // A line without an id cannot be assigned to an extra and is skipped.
    if (!extraId) continue;
    const known = selected[extraId];
    // A real name, once found, stays. If the first helper line has none, the entry is called
    // helper until a later line brings Helfer.
    const name = extra.name?.trim() ?? "";
    // Negative amounts count as 0, so they cannot reduce the sum. A total of 0 leaves the quantity
    // out of the entry.
    const quantity = (known?.quantity ?? 0) + Math.max(0, extra.quantity);
    selected[extraId] = {
      extraId,
      slug: extraId,
      name: known && known.name !== extraId ? known.name : name || extraId,
      type: ExtraType.UNSPECIFIED,
      optionIds: withText(known?.optionIds, extra.optionId),
      optionNames: withText(known?.optionNames, extra.optionName),
      ...(quantity > 0 && { quantity }),
    };
  }
  return { ...emptyPlaceOrderExtras(), selected };
}

/**
 * Repeated and blank texts disappear, and sorting makes the result independent of the order of the
 * lines: b followed by a gives a, b.
 */
const withText = (texts: readonly string[] = [], added = ""): string[] =>
  [...new Set([...texts, added.trim()])].filter(Boolean).sort((one, other) => one.localeCompare(other));

/**
 * Builds plain objects field by field from the message, so a field that the form should keep has
 * to be listed here. A package count of 0 becomes an empty text, while 2 becomes "2".
 */
function copyShipmentDetails({ packageCount, lines, ...details }: ShipmentDetailsMessage): ShipmentDetails {
  return {
    referenceNumber: details.referenceNumber,
    cargoDescription: details.cargoDescription,
    packageCount: packageCount > 0 ? String(packageCount) : "",
    grossWeightKg: details.grossWeightKg,
    volumeM3: details.volumeM3,
    handlingInstructions: details.handlingInstructions,
    lines: lines.map((line): GoodsLine => {
      // The zeros fill in for single missing measures; a line without dimensions gets no
      // dimensions at all.
      const { lengthMm = 0, widthMm = 0, heightMm = 0 } = line.dimensions ?? {};
      return {
        itemId: "",
        lineId: line.lineId,
        description: line.description,
        quantity: line.quantity,
        unit: line.unit,
        marksOrBarcode: line.marksOrBarcode,
        grossWeightKg: line.grossWeightKg,
        quantityMilli: line.quantityMilli,
        unitCode: line.unitCode,
        sizePreset: line.sizePreset,
        unitWeightGrams: line.unitWeightGrams,
        ...(line.dimensions && { dimensions: { lengthMm, widthMm, heightMm } }),
        sourceLineId: line.sourceLineId,
        sku: line.sku,
        identifiers: line.identifiers.map(({ kind, value }) => ({ kind, value })),
        stackingPolicy: line.stackingPolicy,
        orientationPolicy: line.orientationPolicy,
        fragile: line.fragile,
      };
    }),
  };
}
