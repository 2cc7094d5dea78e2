import { orderStatusKeyOfEnum, trackingStageOfOrder } from "#app/orders";
import { findWaypointTimeWindow, platformDate, readOrderTimeWindow, timeWindowDeadline } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** Whether the goods still wait for the driver. */
export function isAwaitingPickup(order: Pick<Order, "status" | "trackingStage">): boolean {
  const status = orderStatusKeyOfEnum(order.status);
  if (status !== "in_transit") return status === "pending" || status === "accepted";
  const stage = trackingStageOfOrder(order);
  return stage === "finding_driver" || stage === "driver_assigned" || stage === "driver_en_route_to_pickup";
}

/** When the pickup was agreed for, and whether nobody came in time. */
export function pickupWindowStatus(
  order: Pick<Order, "status" | "trackingStage" | "waypointTimeWindows">,
  now = platformDate(),
): { start?: Date; end?: Date; deadline: Date; overdue: boolean } | null {
  const window = readOrderTimeWindow(findWaypointTimeWindow(order.waypointTimeWindows, 0));
  const deadline = window && timeWindowDeadline(window);
  return window && deadline ? { ...window, deadline, overdue: isAwaitingPickup(order) && now > deadline } : null;
}

/** The banner that says for whom an order waits. */
export const PARTNER_WAIT_TONE_CLASSES = Object.freeze({
  default: "border-sky-border bg-sky-surface text-sky-text",
  warning: "border-amber-border bg-amber-surface text-amber-text",
  danger: "border-red-border bg-red-surface text-red-text",
});
