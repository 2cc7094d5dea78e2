import type { EmailReviewPrefill } from "../email-review";
import { buildOrderDraft } from "../rules/order-draft";
import { pickupTimeOn } from "../rules/pickup-schedule";
import { clonePlaceOrderExtras } from "../rules/place-order-extras";
import type { PlaceOrderForm } from "../rules/place-order-form";
import { useOrderDraftStore } from "../state/order-draft-store";
import { DEFAULT_PLACE_ORDER_FORM, usePlaceOrderFormStore } from "../state/place-order-form-store";
import { type OrderScope, orderScopeKey, type PreparedOrder } from "./begun-order";

/** The day that an e-mail names, at its local midnight; nothing for a text in another form. */
function localMidnight(text: string): Date | undefined {
  const [, year, month, day] = /^(\d{4})-(\d{2})-(\d{2})$/.exec(text) ?? [];
  return year && month && day ? new Date(Number(year), Number(month) - 1, Number(day)) : undefined;
}

/** An order from an e-mail, ready for the form. What the e-mail does not say stays as the user had it. */
export function prepareEmailOrder(scope: OrderScope, prefill: EmailReviewPrefill): PreparedOrder {
  const key = orderScopeKey(scope);
  const saved = usePlaceOrderFormStore.getState().getFormForUser(key) ?? DEFAULT_PLACE_ORDER_FORM;
  const existingDraft = useOrderDraftStore.getState().getDraftForUser(key);
  const { stops, driverNotes, shipmentDetails, internalReference, driverPreference, bookerContact } = prefill;
  const { externalTmsReference, crmContext } = prefill;
  const date = localMidnight(prefill.requestedPickupDate) ?? new Date(saved.scheduledDate);
  const selectedTime = prefill.requestedPickupTime || saved.selectedTime;
  const form: PlaceOrderForm = {
    ...saved,
    stops,
    scheduledDate: date.toISOString(),
    selectedTime,
    extras: { ...clonePlaceOrderExtras(saved.extras), notes: driverNotes },
  };
  const { name, phone } = bookerContact;
  const draft = buildOrderDraft({
    existingDraft,
    stops,
    vehicle: existingDraft?.vehicle ?? null,
    vehicleTypeId: form.selectedVehicle ?? existingDraft?.vehicleTypeId ?? null,
    scheduledAt: (pickupTimeOn(date, selectedTime) ?? date).toISOString(),
    contact: { name, phone },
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
  return { form, draft };
}
