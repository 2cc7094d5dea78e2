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
import { timeWindowMode } from "./time-window-editing";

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
  const { vehicle, extras, stopActivities } = order;
  const stops = withoutPastPoint(order.stops, now);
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

/** A minute at which the pickup was wanted, and which has passed, gives way to the time of the form. */
export function withoutPastPoint(stops: OrderStop[], now: Date): OrderStop[] {
  const [pickup, ...others] = stops;
  if (!pickup?.timeWindow || timeWindowMode(pickup.timeWindow) === "window") return stops;
  const point = parseSoftHardTimeWindow(pickup.timeWindow)?.start;
  if (!point || point > now) return stops;
  const { timeWindow: _, ...kept } = pickup;
  return [kept, ...others];
}

/** A pickup with a time window of its own begins with that. */
export function enteredPickup(
  { stops, scheduledDate, selectedTime }: Pick<EnteredOrder, "stops" | "scheduledDate" | "selectedTime">,
  now: Date,
): Date {
  const { timeWindow } = withoutPastPoint(stops, now)[0] ?? {};
  const window = timeWindow && parseSoftHardTimeWindow(timeWindow);
  return window?.start ?? window?.end ?? resolvePickupDateTime(scheduledDate, selectedTime, now);
}

const PICKUP_TOLERANCE_MS = 30 * 60_000;

/** Whether the time of a pickup has passed while the order waited to be sent, as overnight. A window says itself when it ends. */
export function isPickupOver({ stops, scheduledAt }: Pick<OrderDraft, "stops" | "scheduledAt">, now: Date): boolean {
  const window = stops[0]?.timeWindow;
  if (window && timeWindowMode(window) === "window") return false;
  return Date.parse(scheduledAt) < now.getTime() - PICKUP_TOLERANCE_MS;
}

/** Whether the tariff's price has run out while its order waited to be sent. */
export const isTariffPriceOver = (
  { internalPricingMode, internalQuote }: Pick<OrderDraft, "internalPricingMode" | "internalQuote">,
  now: Date,
): boolean => internalPricingMode === "fleet_tariff" && Date.parse(internalQuote?.validUntil ?? "") <= now.getTime();

/** Whom to ask about the order: the first person that any stop names. */
export function firstContact(stops: readonly OrderStop[]): ContactSnapshot {
  const contacts = stops.map(({ deliveryInfo }) => deliveryInfo);
  const found = contacts.find((contact) => contact && [contact.name, contact.phone].some((text) => text.trim()));
  const { name = "", phone = "", email } = found ?? {};
  return { name, phone, ...(email && { email }) };
}
