/*
 * Turns a draft into the state of the order form and a matching order draft. The draft is parsed
 * and its schedule checked first; then the route's points, windows and places are joined by index
 * into stops, which both results share.
 */
import {
  buildOrderDraft,
  defaultGoodsProfile,
  type OrderDraft,
  type OrderStop,
  type PlaceOrderForm,
  resolvePickupDateTime,
} from "#app/order-creation";
import { isIntakeDate, isIntakeTime } from "#app/order-creation/email-review";
import { platformDate } from "#app/runtime";
import { type IntakeDraft, intakeDraftSchema } from "#sdk/agent";
import { type IntakeArrival, intakeWindowsWithPickupPoint } from "./intake-draft-windows";
import { intakePoints, routePlaces } from "./intake-route";

/** A draft for the order form, where it is reviewed and created. Throws what the draft still lacks for that. */
export function intakeDraftToOrderForm(
  unchecked: IntakeDraft,
  windows?: readonly IntakeArrival[],
  now = platformDate(),
): { form: PlaceOrderForm; draft: OrderDraft } {
  const draft = intakeDraftSchema.parse(unchecked);
  const { fields, additionalStops, vehicleTypeId } = draft;
  const { pickupDate, pickupTime, reference, notes } = fields;
  // Comes before the dates are built below, which need a readable day and time.
  if (!isIntakeDate(pickupDate) || !isIntakeTime(pickupTime)) throw new Error("intake_schedule_required");
  const points = intakePoints(draft);
  // Windows belong to points by index, so a list of another length would put times at the wrong
  // stop. A route without extra stops needs two.
  if (windows && windows.length !== points.length) throw new Error("intake_windows_mismatch");

  const arrivals = windows ?? intakeWindowsWithPickupPoint(fields, additionalStops);
  const places = routePlaces(draft);
  const stops = points.map(({ type, address, contact }, index): OrderStop => {
    // A suggested place is not used: the stop keeps the address as the draft has it and gets no
    // coordinates.
    const place = places?.[index]?.match === "exact" ? places[index] : undefined;
    const timeWindow = arrivals[index];
    return {
      id: `${draft.id}-${index}`,
      type,
      address: place?.address ?? address,
      ...(place && { latitude: place.latitude, longitude: place.longitude }),
      deliveryInfo: contact,
      ...(timeWindow && { timeWindow }),
    };
  });

  // Without a zone this is midnight on the runtime's own clock. The bare date would be read as
  // midnight UTC, which west of it is still the day before.
  const pickupDay = new Date(`${pickupDate}T00:00`);
  const contact = { name: fields.customerName, email: fields.customerEmail, phone: fields.customerPhone };
  const extras = { selected: {}, tipAmount: 0, notes };
  const orderDraft = buildOrderDraft({
    existingDraft: null,
    stops,
    vehicle: null,
    vehicleTypeId,
    scheduledAt: resolvePickupDateTime(pickupDay, pickupTime, now).toISOString(),
    contact,
    bookerContact: { ...contact, details: "" },
    extras,
    quote: null,
    internalReference: reference,
    driverNotes: notes,
    shipmentDetails: {
      referenceNumber: reference,
      cargoDescription: fields.shipment,
      packageCount: "",
      grossWeightKg: "",
      volumeM3: "",
      handlingInstructions: "",
      lines: [],
    },
  });
  // The draft's id serves as `createIntentId`, so converting the same draft again gives the same
  // one.
  return {
    form: {
      stops,
      selectedVehicle: vehicleTypeId,
      goodsProfile: defaultGoodsProfile(),
      scheduledDate: pickupDay.toISOString(),
      selectedTime: pickupTime,
      extras,
    },
    draft: { ...orderDraft, createIntentId: draft.id },
  };
}
