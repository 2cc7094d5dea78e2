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

type Planned = Pick<Order, "scheduledTime" | "waypointTimeWindows">;

/** Whether the fleet has moved an order to another day than its customer has wished. */
export function isPickupMoved(order: Planned): boolean {
  const { start, end } = pickupWindow(order) ?? {};
  const wished = start ?? end;
  const planned = new Date(order.scheduledTime);
  return wished !== undefined && !Number.isNaN(planned.getTime()) && !isOnSameDay(wished, planned);
}

/** When the driver comes for the goods; nothing while that is not planned. A moved order is picked up on its new day. */
export function plannedPickup(order: Planned): TimeWindow {
  const window = pickupWindow(order);
  if (window && !isPickupMoved(order)) return window;
  const start = new Date(order.scheduledTime);
  return Number.isNaN(start.getTime()) ? {} : { start };
}
