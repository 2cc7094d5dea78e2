import { orderStatusKeyOfEnum, pickupWindow, trackingStageOfOrder } from "#app/orders";
import { platformDate, timeWindowDeadline } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** Whether the goods still wait for the driver. */
export function isAwaitingPickup(order: Pick<Order, "status" | "trackingStage">): boolean {
  const status = orderStatusKeyOfEnum(order.status);
  if (status !== "in_transit") return status === "pending" || status === "accepted";
  const stage = trackingStageOfOrder(order);
  return stage === "finding_driver" || stage === "driver_assigned" || stage === "driver_en_route_to_pickup";
}

/**
 * When the pickup was agreed for, and whether nobody came in time. For the banner of an order that waits for a partner.
 * @public
 */
export function pickupWindowStatus(
  order: Pick<Order, "status" | "trackingStage" | "waypointTimeWindows">,
  now = platformDate(),
): { start?: Date; end?: Date; deadline: Date; overdue: boolean } | null {
  const window = pickupWindow(order);
  const deadline = window && timeWindowDeadline(window);
  return window && deadline ? { ...window, deadline, overdue: isAwaitingPickup(order) && now > deadline } : null;
}

/** The banner that says for whom an order waits. @public */
export const PARTNER_WAIT_TONE_CLASSES = Object.freeze({
  default: "border-sky-border bg-sky-surface text-sky-text",
  warning: "border-amber-border bg-amber-surface text-amber-text",
  danger: "border-red-border bg-red-surface text-red-text",
});
