import { type CargoInsuranceState, EMPTY_CARGO_INSURANCE } from "./cargo-insurance";
import { defaultPlaceOrderStops, emptyStopContact, type OrderStop } from "./order-stop";
import { defaultPickupSchedule } from "./pickup-schedule";
import { emptyPlaceOrderExtras, type PlaceOrderExtras } from "./place-order-extras";
import { defaultGoodsProfile, type GoodsProfile } from "./shipment-items";
import { mergeDefinedStopOrder } from "./stop-dependencies";
import { applyStopOrder, isPureStopReorder } from "./stop-order";

/** What a user has entered and not yet sent. */
export type PlaceOrderForm = {
  stops: OrderStop[];
  /** Id of the vehicle type. */
  selectedVehicle: string | null;
  goodsProfile: GoodsProfile;
  /** The pickup day, as any instant on it. */
  scheduledDate: string;
  /** Such as "09:30". */
  selectedTime: string;
  extras: PlaceOrderExtras;
  cargoInsurance?: CargoInsuranceState;
  /** The stops as the user arranged them; optimising the route leaves it alone. */
  definedStopOrder?: string[];
};

export function newPlaceOrderForm(now: Date): PlaceOrderForm {
  const { date, time } = defaultPickupSchedule(now);
  return {
    stops: defaultPlaceOrderStops(),
    selectedVehicle: null,
    goodsProfile: defaultGoodsProfile(),
    scheduledDate: date.toISOString(),
    selectedTime: time,
    extras: emptyPlaceOrderExtras(),
    cargoInsurance: EMPTY_CARGO_INSURANCE,
  };
}

/** The stops to show: a form without any begins with pickup and drop-off. */
export function formStops({ stops }: Pick<PlaceOrderForm, "stops">): OrderStop[] {
  const shown = stops.length > 0 ? stops : defaultPlaceOrderStops();
  return shown.map((stop) => (stop.deliveryInfo ? stop : { ...stop, deliveryInfo: emptyStopContact() }));
}

/** Takes stops that the user added, removed, changed or dragged. */
export function withStops(form: PlaceOrderForm, stops: OrderStop[]): PlaceOrderForm {
  const ids = stops.map(({ id }) => id);
  const previous = formStops(form);
  const definedStopOrder = isPureStopReorder(previous, stops)
    ? ids
    : mergeDefinedStopOrder(form.definedStopOrder ?? previous.map(({ id }) => id), ids);
  return { ...form, stops, definedStopOrder };
}

/** Takes an order of the stops that was worked out, not arranged. */
export function withStopOrder(form: PlaceOrderForm, ids: readonly string[]): PlaceOrderForm {
  const stops = applyStopOrder(form.stops, ids);
  return stops ? { ...form, stops } : form;
}

export function withCargoInsurance(
  form: PlaceOrderForm,
  { value, refusedValueCents, notOffered }: CargoInsuranceState,
): PlaceOrderForm {
  const cargoInsurance = { value, ...(refusedValueCents && { refusedValueCents }), ...(notOffered && { notOffered }) };
  return { ...form, cargoInsurance };
}
