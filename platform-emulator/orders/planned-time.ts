import { timestampDate } from "@bufbuild/protobuf/wkt";
import type { TimeWindow } from "#sdk/gen/common/v1/types_pb";
import { type Order, type OrderWaypoint, WaypointKind } from "#sdk/gen/orders/v1/order_pb";
import { dayInGermany } from "../series/days";
import { findWaypoint } from "./order-route";

function timeWindowAt(order: Order, waypoint: Partial<OrderWaypoint> | undefined): TimeWindow | undefined {
  const stop = findWaypoint(order, waypoint);
  return stop && order.waypointTimeWindows.find((entry) => entry.waypoint?.index === stop.index)?.timeWindow;
}

/**
 * When a stop is to be served. A pickup without a window is agreed for a moment, and so is one that the fleet has moved to
 * another day than its customer has wished.
 */
export function plannedTime(
  order: Order,
  waypoint: Partial<OrderWaypoint> | undefined,
): { start?: Date | undefined; end?: Date | undefined } {
  const window = timeWindowAt(order, waypoint);
  const [start, end] = [window?.start, window?.end].map((time) => time && timestampDate(time));
  const pickupAt = order.scheduledTime ? new Date(order.scheduledTime) : undefined;
  const wished = start ?? end;
  if (findWaypoint(order, waypoint)?.kind === WaypointKind.PICKUP) {
    const isWished = !pickupAt || (wished && dayInGermany(wished) === dayInGermany(pickupAt));
    return isWished ? { start, end } : { start: pickupAt, end: pickupAt };
  }
  // Nobody delivers before he has the goods.
  const last = end ?? start;
  return pickupAt && last && last < pickupAt ? {} : { start, end };
}
