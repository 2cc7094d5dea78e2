import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { TimeWindow } from "#sdk/gen/common/v1/types_pb";
import { type Order, type OrderWaypoint, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { findWaypoint } from "./order-route";

export function timeWindowAt(order: Order, waypoint: Partial<OrderWaypoint> | undefined): TimeWindow | undefined {
  const stop = findWaypoint(order, waypoint);
  return stop && order.waypointTimeWindows.find((entry) => entry.waypoint?.index === stop.index)?.timeWindow;
}

/** When a stop is to be served. A pickup without a window is agreed for a moment. */
export function plannedTime(
  order: Order,
  waypoint: Partial<OrderWaypoint> | undefined,
): { start?: Date | undefined; end?: Date | undefined } {
  const { start, end } = timeWindowAt(order, waypoint) ?? {};
  if (start || end) return { start: start && timestampDate(start), end: end && timestampDate(end) };
  const isPickup = findWaypoint(order, waypoint)?.kind === WaypointKind.PICKUP;
  const agreed = isPickup && order.scheduledTime ? new Date(order.scheduledTime) : undefined;
  return { start: agreed, end: agreed };
}
