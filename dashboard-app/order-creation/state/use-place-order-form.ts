import { useEffect, useMemo } from "react";
import { persistenceScopeKey, platformDate, useSession } from "#app/runtime";
import { type CargoInsuranceState, EMPTY_CARGO_INSURANCE } from "../rules/cargo-insurance";
import { withoutPastPoint } from "../rules/form-draft";
import type { OrderStop } from "../rules/order-stop";
import { clonePlaceOrderExtras, type PlaceOrderExtras } from "../rules/place-order-extras";
import {
  formStops,
  newPlaceOrderForm,
  type PlaceOrderForm,
  withCargoInsurance,
  withStopOrder,
  withStops,
} from "../rules/place-order-form";
import type { GoodsProfile } from "../rules/shipment-items";
import { ANONYMOUS_PLACE_ORDER_KEY, usePlaceOrderFormStore } from "./place-order-form-store";
import { useStoreHydration } from "./session-drafts";

/** Whose drafts these are: the signed-in user's in the active organization, or nobody's yet. */
export function useDraftScope(anonymousKey: string): { contextKey: string; isSignedIn: boolean } {
  const { data } = useSession();
  const contextKey = persistenceScopeKey(data?.user.id, data?.session.activeOrganizationId, anonymousKey);
  return { contextKey, isSignedIn: contextKey !== anonymousKey };
}

/** Gives a user who signs in while booking what he had entered before, unless he has a form of his own. */
export function adoptAnonymousForm(contextKey: string): void {
  const { getFormForUser, setFormForUser, clearFormForUser } = usePlaceOrderFormStore.getState();
  const anonymous = getFormForUser(ANONYMOUS_PLACE_ORDER_KEY);
  if (!anonymous || getFormForUser(contextKey)) return;
  setFormForUser(contextKey, anonymous);
  clearFormForUser(ANONYMOUS_PLACE_ORDER_KEY);
}

/** The order form of the current user. It is shown once `isHydrated`, since what is typed earlier hides a stored form. */
export function usePlaceOrderForm() {
  const { contextKey, isSignedIn } = useDraftScope(ANONYMOUS_PLACE_ORDER_KEY);
  const isHydrated = useStoreHydration(usePlaceOrderFormStore);
  const stored = usePlaceOrderFormStore(({ forms }) => forms[contextKey]);
  const setters = useMemo(() => formSetters(contextKey), [contextKey]);
  const form = useMemo(() => stored ?? newPlaceOrderForm(platformDate()), [stored]);

  useEffect(() => {
    if (isHydrated && isSignedIn) adoptAnonymousForm(contextKey);
  }, [isHydrated, isSignedIn, contextKey]);

  const stops = useMemo(() => withoutPastPoint(formStops(form), platformDate()), [form]);
  const scheduledDate = useMemo(() => readDate(form.scheduledDate), [form.scheduledDate]);
  const { selectedVehicle, goodsProfile, selectedTime, extras, definedStopOrder } = form;
  return {
    stops,
    selectedVehicle,
    goodsProfile,
    scheduledDate,
    selectedTime,
    extras,
    definedStopOrder,
    cargoInsurance: form.cargoInsurance ?? EMPTY_CARGO_INSURANCE,
    ...setters,
    isHydrated,
    contextKey,
  };
}

function readDate(text: string): Date {
  const date = new Date(text);
  return Number.isNaN(date.getTime()) ? platformDate() : date;
}

/** Each setter changes the form as it is at that moment, so that two in a row lose nothing. */
function formSetters(contextKey: string) {
  const change = (edit: (form: PlaceOrderForm) => PlaceOrderForm) => {
    const { getFormForUser, setFormForUser } = usePlaceOrderFormStore.getState();
    const form = getFormForUser(contextKey) ?? newPlaceOrderForm(platformDate());
    const changed = edit(form);
    if (changed !== form) setFormForUser(contextKey, changed);
  };
  return {
    setStops: (stops: OrderStop[]) => change((form) => withStops(form, stops)),
    /** For whatever fills in stops by itself: others may do so in the same moment. */
    updateStops: (edit: (stops: OrderStop[]) => OrderStop[]) =>
      change((form) => {
        const stops = formStops(form);
        const edited = edit(stops);
        return edited === stops ? form : withStops(form, edited);
      }),
    reorderStops: (ids: readonly string[]) => change((form) => withStopOrder(form, ids)),
    setSelectedVehicle: (selectedVehicle: string | null) => change((form) => ({ ...form, selectedVehicle })),
    setGoodsProfile: ({ items }: GoodsProfile) =>
      change((form) => ({ ...form, goodsProfile: { items: items.map((item) => ({ ...item })) } })),
    setScheduledDate: (date: Date) => change((form) => ({ ...form, scheduledDate: date.toISOString() })),
    setSelectedTime: (selectedTime: string) => change((form) => ({ ...form, selectedTime })),
    setExtras: (extras: PlaceOrderExtras) => change((form) => ({ ...form, extras: clonePlaceOrderExtras(extras) })),
    setCargoInsurance: (insurance: CargoInsuranceState) => change((form) => withCargoInsurance(form, insurance)),
    clearForm: () => usePlaceOrderFormStore.getState().clearFormForUser(contextKey),
  };
}
