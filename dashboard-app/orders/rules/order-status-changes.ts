/*
 * Rebuilds the history of an order from the times that the order and its completed waypoints
 * carry. The changes come in a fixed order of statuses, not sorted by time, and a status without a
 * time is left out.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { type Order, type OrderRouteProgress, WaypointStatus } from "#sdk/gen/orders/v1/order_pb";

export type OrderStatusChange = { eventId: string; toStatus: OrderStatus; occurredAt: Timestamp | undefined };

/** How an order came to its status, as far as the order and its route tell when. */
export function orderStatusChanges(order: Order, progress: OrderRouteProgress | undefined): OrderStatusChange[] {
  const done = (progress?.waypoints ?? []).filter(({ status }) => status === WaypointStatus.COMPLETED);
  const pickedUpAt = done.find(({ waypoint }) => waypoint?.index === 0)?.completedAt;
  // The stops lie between pickup and dropoff, so with two stops the dropoff has index 3.
  const deliveredAt = done.find(({ waypoint }) => waypoint?.index === order.stops.length + 1)?.completedAt;
  const { PENDING, ACCEPTED, IN_TRANSIT, COMPLETED, CANCELLED } = OrderStatus;
  // The last update stands in for a missing end time, but only while the order has that very
  // status.
  const changes: [OrderStatus, Timestamp | undefined][] = [
    [PENDING, order.createdAt],
    [ACCEPTED, order.assignment?.assignedAt],
    [IN_TRANSIT, pickedUpAt],
    [COMPLETED, order.status === COMPLETED ? (deliveredAt ?? order.updatedAt) : undefined],
    [CANCELLED, order.status === CANCELLED ? (order.cancellation?.cancelledAt ?? order.updatedAt) : undefined],
  ];
  // A status occurs at most once in the list, so its enum name is unique as an id within one
  // order.
  return changes.flatMap(([toStatus, occurredAt]) =>
    occurredAt ? [{ eventId: OrderStatus[toStatus], toStatus, occurredAt }] : [],
  );
}
