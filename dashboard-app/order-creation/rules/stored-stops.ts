import { routeWaypointIndexOf, stopActivityOf } from "#app/orders";
import {
  CashCollectionOutcome,
  CashPayer,
  type Order,
  type OrderWaypoint,
  ProofOfDeliveryCheckpointKind,
  StopActivity,
} from "#sdk/gen/orders/v1/order_pb";

export const isLoadingStop = (order: Pick<Order, "stopActivities">, waypoint: OrderWaypoint): boolean =>
  stopActivityOf(order, waypoint) === StopActivity.LOAD;

/** Which proof the driver brings from a stop: that he took the goods over, or that he delivered them. */
export const podCheckpointOfWaypoint = (order: Pick<Order, "stopActivities">, waypoint: OrderWaypoint) =>
  isLoadingStop(order, waypoint) ? ProofOfDeliveryCheckpointKind.PICKUP : ProofOfDeliveryCheckpointKind.DROPOFF;

export const toStopActivity = (activity: string | undefined): StopActivity =>
  activity === "load" ? StopActivity.LOAD : StopActivity.UNLOAD;

/** Refusals of the platform about the stop at which the driver takes the cash. */
export const CASH_COLLECTION_STOP_REQUIRED = "CASH_COLLECTION_STOP_REQUIRED";
export const CASH_COLLECTION_STOP_LOCKED = "CASH_COLLECTION_STOP_LOCKED";

type CashOrder = Pick<Order, "cashCollection" | "routeWaypoints">;

const RECORDED_OUTCOMES: readonly CashCollectionOutcome[] = [
  CashCollectionOutcome.COLLECTED_FULL,
  CashCollectionOutcome.COLLECTED_PARTIAL,
  CashCollectionOutcome.NOT_COLLECTED,
];

export const isCashCollectionRequired = ({ cashCollection }: Pick<Order, "cashCollection">): boolean =>
  cashCollection?.required === true;

export const isCashOutcomeRecorded = ({ cashCollection }: Pick<Order, "cashCollection">): boolean =>
  cashCollection !== undefined && RECORDED_OUTCOMES.includes(cashCollection.outcome);

export function cashCollectionStopIndex(order: CashOrder): number | undefined {
  const waypoint = isCashCollectionRequired(order) ? order.cashCollection?.waypoint : undefined;
  const index = waypoint && (routeWaypointIndexOf(order, waypoint.waypointId) ?? waypoint.index);
  return index !== undefined && index >= 0 ? index : undefined;
}

/** Whether the driver still has to take the cash at this stop. */
export const isOpenCashStop = (order: CashOrder, stopIndex: number): boolean =>
  cashCollectionStopIndex(order) === stopIndex && !isCashOutcomeRecorded(order);

/** Where the cash is taken and who pays. For views of an order that name the payer. @public */
export function cashCollectionSummary(order: CashOrder & Pick<Order, "waypointDetails" | "contact">) {
  const index = cashCollectionStopIndex(order);
  if (index === undefined) return undefined;
  const details = order.waypointDetails.find(({ waypointIndex }) => waypointIndex === index);
  const contactName = details?.contact?.name.trim() || (index === 0 && order.contact?.name.trim()) || null;
  const payers: Partial<Record<CashPayer, "sender" | "recipient">> = {
    [CashPayer.SENDER]: "sender",
    [CashPayer.RECIPIENT]: "recipient",
  };
  const payer = payers[order.cashCollection?.payer ?? CashPayer.UNSPECIFIED] ?? null;
  return { index, number: index + 1, isPickup: index === 0, payer, contactName };
}

/** Names a stop of a new route, which has no id yet. */
export const waypointRefAt = (index: number) => ({ index });

/**
 * Where a stop went when the route changed; the pickup when it is gone. For what belongs to a stop while its route is
 * edited.
 * @public
 */
export function remapStopIndex(index: number, oldStopIds: readonly string[], newStopIds: readonly string[]): number {
  const id = oldStopIds[index];
  return id === undefined ? 0 : Math.max(newStopIds.indexOf(id), 0);
}
