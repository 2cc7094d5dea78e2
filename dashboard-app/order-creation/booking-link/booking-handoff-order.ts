/*
 * Turns the parsed content of a booking link into the two halves a new order starts from: a draft
 * and the state of the form. Stops, extras, vehicle and schedule are worked out once and handed to
 * both halves, so the two agree from the start. Goods are converted on the way, from whole grams
 * and millimetres to the text in kilograms and centimetres that the form holds.
 */
import type { PreparedOrder } from "../handover/begun-order";
import { buildOrderDraft } from "../rules/order-draft";
import type { OrderStop } from "../rules/order-stop";
import { normalizePickupSchedule, resolvePickupDateTime } from "../rules/pickup-schedule";
import { extrasSelectionFromList } from "../rules/place-order-extras";
import { DEFAULT_SHIPMENT_ITEM, defaultGoodsProfile, type ShipmentItem } from "../rules/shipment-items";
import type { BookingHandoff } from "./booking-handoff";

/** The order that a link describes, for the form. A pickup that has passed becomes the next possible one. */
export function bookingHandoffToOrder({ prefill, promoCode }: BookingHandoff, now: Date): PreparedOrder {
  const { customer, items } = prefill;
  // The part in the route comes from the position alone: first is pickup, last is dropoff, and
  // whatever lies between is a stop.
  const stops = prefill.stops.map(
    ({ name, phone, email, details, ...place }, index): OrderStop => ({
      id: `enquiry-stop-${index}`,
      type: index === 0 ? "pickup" : index === prefill.stops.length - 1 ? "dropoff" : "stop",
      ...place,
      deliveryInfo: { name, phone, email, details },
    }),
  );
  // With a time and no zone, the text is read as local midnight; a bare date would be read as UTC
  // and could land on the day before. An empty date leaves "T00:00", which is invalid, so the
  // schedule starts from now.
  const day = new Date(`${prefill.pickupDate}T00:00`);
  const schedule = normalizePickupSchedule(Number.isNaN(day.getTime()) ? now : day, prefill.pickupTime, now);
  const extras = extrasSelectionFromList(prefill.extras ?? []);
  const vehicleTypeId = prefill.vehicleTypeId || null;
  const draft = buildOrderDraft({
    existingDraft: null,
    stops,
    vehicle: null,
    vehicleTypeId,
    scheduledAt: resolvePickupDateTime(schedule.date, schedule.time, now).toISOString(),
    contact: { name: customer.name, email: customer.email, phone: customer.phone },
    extras,
    quote: null,
  });
  return {
    draft: { ...draft, promoCode },
    form: {
      stops,
      selectedVehicle: vehicleTypeId,
      goodsProfile: items.length > 0 ? { items: items.map(toShipmentItem) } : defaultGoodsProfile(),
      scheduledDate: schedule.date.toISOString(),
      selectedTime: schedule.time,
      extras,
    },
  };
}

/**
 * Zero counts as not given and leaves the field empty: 1500 grams by 1000 gives "1.5", 0 gives "".
 */
const inUnits = (amount: number, perUnit: number) => (amount > 0 ? String(amount / perUnit) : "");

/**
 * Spreading an empty string or undefined adds no key, so a missing category or description leaves
 * the default in place. A quantity of 0 becomes "1".
 */
function toShipmentItem(item: BookingHandoff["prefill"]["items"][number], index: number): ShipmentItem {
  const { lengthMm = 0, widthMm = 0, heightMm = 0 } = item.dimensions ?? {};
  return {
    ...DEFAULT_SHIPMENT_ITEM,
    id: `item-${index + 1}`,
    ...(item.categoryKey && { categoryKey: item.categoryKey }),
    ...(item.description && { description: item.description }),
    sizePreset: item.sizePreset,
    quantity: String(item.quantity || 1),
    unitWeightKg: inUnits(item.unitWeightGrams, 1000),
    lengthCm: inUnits(lengthMm, 10),
    widthCm: inUnits(widthMm, 10),
    heightCm: inUnits(heightMm, 10),
    fragile: item.fragile,
    keepUpright: item.keepUpright,
    noStacking: item.noStacking,
  };
}
