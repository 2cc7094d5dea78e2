import {
  DISPLAY_TIME_ZONE,
  findWaypointTimeWindow,
  formatZonedDateKey,
  readOrderTimeWindow,
  type TimeWindow,
} from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** When the goods can be picked up, if that was agreed. */
export const pickupWindow = ({ waypointTimeWindows }: Pick<Order, "waypointTimeWindows">): TimeWindow | null =>
  readOrderTimeWindow(findWaypointTimeWindow(waypointTimeWindows, 0));

const isOnSameDay = (one: Date, other: Date): boolean =>
  one.getTime() === other.getTime() ||
  formatZonedDateKey(one, DISPLAY_TIME_ZONE) === formatZonedDateKey(other, DISPLAY_TIME_ZONE);

/**
 * When the driver comes for the goods; nothing while that is not planned. An order that the fleet has moved to another day is
 * picked up then, whatever its customer has wished.
 */
export function plannedPickup(order: Pick<Order, "scheduledTime" | "waypointTimeWindows">): TimeWindow {
  const window = pickupWindow(order);
  const start = new Date(order.scheduledTime);
  if (Number.isNaN(start.getTime())) return window ?? {};
  const wished = window?.start ?? window?.end;
  return window && wished && isOnSameDay(wished, start) ? window : { start };
}
