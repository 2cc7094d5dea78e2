/*
 * Builds a form and a matching draft from what was read from an e-mail, and returns both without
 * storing them. Stops are located first, then the begun order is read from the stores, which must
 * be hydrated by then or its vehicle and intent are missed. Gaps are filled from a new, empty
 * form.
 */
import { platformDate } from "#app/runtime";
import { locateStops } from "../data/locate-stops";
import type { EmailReviewPrefill } from "../email-review";
import { buildOrderDraft } from "../rules/order-draft";
import { pickupTimeOn } from "../rules/pickup-schedule";
import { newPlaceOrderForm, type PlaceOrderForm } from "../rules/place-order-form";
import { withPlace } from "../rules/stop-place";
import { useOrderDraftStore } from "../state/order-draft-store";
import { usePlaceOrderFormStore } from "../state/place-order-form-store";
import { type OrderScope, orderScopeKey, type PreparedOrder } from "./begun-order";

/** The day that an e-mail names, at its local midnight; nothing for a text in another form. */
function localMidnight(text: string): Date | undefined {
  // When the pattern fails, the empty array leaves all parts undefined. "2026-05-04" becomes new
  // Date(2026, 4, 4), as months count from 0; parsing the text itself would give midnight in UTC,
  // which is still 3 May in New York.
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? [];
  return year && month && day ? new Date(Number(year), Number(month) - 1, Number(day)) : undefined;
}

/**
 * An order from an e-mail, ready for the form. Of the order that was begun there only the vehicle stays, and the intent, so
 * that what may have been sent of it is still settled.
 */
export async function prepareEmailOrder(
  scope: OrderScope,
  prefill: EmailReviewPrefill,
  language: string,
): Promise<PreparedOrder> {
  const places = await locateStops(prefill.stops, language);
  const stops = prefill.stops.map((stop) => {
    // A stop that could not be located keeps its text as it was read.
    const place = places.get(stop.id);
    return place ? withPlace(stop, place) : stop;
  });
  const key = orderScopeKey(scope);
  // Read after the lookup, so that a vehicle chosen in the meantime still counts.
  const begunForm = usePlaceOrderFormStore.getState().getFormForUser(key);
  const begunDraft = useOrderDraftStore.getState().getDraftForUser(key);
  const empty = newPlaceOrderForm(platformDate());
  const { driverNotes, shipmentDetails, internalReference, driverPreference, bookerContact } = prefill;
  const { externalTmsReference, crmContext } = prefill;
  const date = localMidnight(prefill.requestedPickupDate) ?? new Date(empty.scheduledDate);
  const selectedTime = prefill.requestedPickupTime || empty.selectedTime;
  const form: PlaceOrderForm = {
    ...empty,
    selectedVehicle: begunForm?.selectedVehicle ?? begunDraft?.vehicleTypeId ?? null,
    stops,
    scheduledDate: date.toISOString(),
    selectedTime,
    extras: { ...empty.extras, notes: driverNotes },
  };
  const { name, phone, email } = bookerContact;
  // No existing draft and no quote are passed, so no price or detail of the begun order slips into
  // this one.
  const draft = buildOrderDraft({
    existingDraft: null,
    stops,
    vehicle: begunDraft?.vehicle ?? null,
    vehicleTypeId: form.selectedVehicle,
    scheduledAt: (pickupTimeOn(date, selectedTime) ?? date).toISOString(),
    contact: { name, phone, ...(email && { email }) },
    bookerContact,
    extras: form.extras,
    quote: null,
    driverNotes,
    ...(internalReference && { internalReference }),
    ...(driverPreference && { emailIntakeDriverPreference: driverPreference }),
    ...(shipmentDetails && { shipmentDetails }),
    ...(externalTmsReference && { externalTmsReference }),
    ...(crmContext && { crmContext }),
  });
  if (!begunDraft) return { form, draft };
  const { createIntentId, seriesAttempt } = begunDraft;
  return { form, draft: { ...draft, createIntentId, seriesAttempt } };
}
