import {
  carriesForeignOrder,
  formatOrderReference,
  hasOrderAssignee,
  isDispatchedBy,
  isOrderOwnedBy,
  isSettledByFleet,
} from "#app/orders";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { CarrierEngagementState, type Order } from "#sdk/gen/orders/v1/order_pb";
import { joinFacts } from "#sdk/locale";
import { MINUTE_MS, type TimeSpan, USUAL_DURATION_MINUTES } from "./scheduler-time";

/** What people call an order: the customer's own number where there is one. */
export const orderReferenceLabel = ({ id, internalReference }: Pick<Order, "id" | "internalReference">): string =>
  internalReference.trim() || formatOrderReference(id);

/** Both names of an order, or the only one. */
export function orderNames(order: Pick<Order, "id" | "internalReference">): string {
  return joinFacts([...new Set([orderReferenceLabel(order), formatOrderReference(order.id)])]);
}

export const orderDuration = ({ estimatedDurationMin }: Pick<Order, "estimatedDurationMin">): number =>
  estimatedDurationMin || USUAL_DURATION_MINUTES;

export function scheduledStart({ scheduledTime }: Pick<Order, "scheduledTime">): Date | null {
  const start = new Date(scheduledTime);
  return Number.isNaN(start.getTime()) ? null : start;
}

export function orderSpan(order: Pick<Order, "id" | "scheduledTime" | "estimatedDurationMin">): TimeSpan | null {
  const startMs = scheduledStart(order)?.getTime();
  return startMs === undefined ? null : { id: order.id, startMs, endMs: startMs + orderDuration(order) * MINUTE_MS };
}

/** Whether a fleet has to see to an order that begins in a span: one of its own customers, or one that it drives for others. */
export function isOnSchedule(order: Order, organizationId: string, span: Omit<TimeSpan, "id">): boolean {
  const startMs = Date.parse(order.scheduledTime);
  if (!(startMs >= span.startMs && startMs < span.endMs)) return false;
  if (isOrderOwnedBy(order, organizationId)) return isSettledByFleet(order);
  // It also counts as carried while it is merely offered.
  const isTaken = hasOrderAssignee(order) || order.carrierEngagement?.state === CarrierEngagementState.ACCEPTED;
  return isTaken && carriesForeignOrder(order, organizationId);
}

/** Nobody has begun the order, and no tour decides about its time. */
export const isMovableOrder = (order: Order, organizationId: string): boolean =>
  isDispatchedBy(order, organizationId) &&
  order.tourId === "" &&
  (order.status === OrderStatus.PENDING || order.status === OrderStatus.ACCEPTED);
