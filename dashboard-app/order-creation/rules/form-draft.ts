import type { VehicleTypeCard } from "#app/fleet/vehicle-types";
import { parseSoftHardTimeWindow } from "#app/runtime";
import type { VehicleSelectionSource } from "#sdk/gen/orders/v1/order_pb";
import { type CargoInsuranceState, declaredInsuranceValueCents } from "./cargo-insurance";
import { shipmentDetailsFromGoods } from "./goods-lines";
import { buildOrderDraft, type OrderDraft, type OrderDraftInput } from "./order-draft";
import { type ContactSnapshot, draftStopActivity, type OrderStop } from "./order-stop";
import { resolvePickupDateTime } from "./pickup-schedule";
import type { PlaceOrderExtras } from "./place-order-extras";
import type { GoodsProfile } from "./shipment-items";
import { stopDependenciesFor, toStopDependencyIndexes } from "./stop-dependencies";

export type EnteredOrder = {
  stops: OrderStop[];
  scheduledDate: Date;
  selectedTime: string;
  goodsProfile: GoodsProfile;
  extras: PlaceOrderExtras;
  cargoInsurance: CargoInsuranceState;
  definedStopOrder?: string[] | undefined;
  vehicle: VehicleTypeCard | undefined;
  vehicleSelectionSource: VehicleSelectionSource;
  /** Stops on the way may load as well as unload. */
  stopActivities: boolean;
};

/** Fields that the form does not hold itself, such as the price and what a fleet agrees with its customer. */
export type OrderDraftAdditions = Partial<Omit<OrderDraftInput, "existingDraft" | "stops" | "extras">>;

/** The draft of the order that the form describes, on top of what was decided for it before. */
export function draftFromForm(
  order: EnteredOrder,
  existingDraft: OrderDraft | null,
  now: Date,
  additions: OrderDraftAdditions = {},
): OrderDraft {
  const { stops, vehicle, extras, stopActivities } = order;
  const dependencies = stopDependenciesFor(stops, order.definedStopOrder, { activities: stopActivities });
  const shipmentDetails = shipmentDetailsFromGoods(order.goodsProfile, existingDraft?.shipmentDetails);
  return buildOrderDraft({
    existingDraft,
    stops: stopActivities ? stops.map(withActivity) : stops,
    extras,
    vehicle: vehicle ?? null,
    vehicleTypeId: vehicle?.id ?? null,
    vehicleSelectionSource: order.vehicleSelectionSource,
    scheduledAt: enteredPickup(order, now).toISOString(),
    contact: firstContact(stops),
    stopDependencies: toStopDependencyIndexes(
      dependencies,
      stops.map(({ id }) => id),
    ),
    cargoInsuranceValueCents: declaredInsuranceValueCents(order.cargoInsurance),
    ...(shipmentDetails && { shipmentDetails }),
    ...additions,
  });
}

/** Where stops may load, those on the way say what they do, also when nobody changed it. */
const withActivity = (stop: OrderStop): OrderStop =>
  stop.type === "stop" ? { ...stop, activity: draftStopActivity(stop) } : stop;

/** A pickup with a time window of its own begins with that. */
export function enteredPickup(
  { stops, scheduledDate, selectedTime }: Pick<EnteredOrder, "stops" | "scheduledDate" | "selectedTime">,
  now: Date,
): Date {
  const window = stops[0]?.timeWindow && parseSoftHardTimeWindow(stops[0].timeWindow);
  return window?.start ?? window?.end ?? resolvePickupDateTime(scheduledDate, selectedTime, now);
}

/** Whom to ask about the order: the first person that any stop names. */
export function firstContact(stops: readonly OrderStop[]): ContactSnapshot {
  const contacts = stops.map(({ deliveryInfo }) => deliveryInfo);
  const found = contacts.find((contact) => contact && [contact.name, contact.phone].some((text) => text.trim()));
  const { name = "", phone = "", email } = found ?? {};
  return { name, phone, ...(email && { email }) };
}
