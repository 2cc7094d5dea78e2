import { findWaypointTimeWindow, readOrderTimeWindow, type TimeWindow } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** When the goods can be picked up, if that was agreed. */
export const pickupWindow = ({ waypointTimeWindows }: Pick<Order, "waypointTimeWindows">): TimeWindow | null =>
  readOrderTimeWindow(findWaypointTimeWindow(waypointTimeWindows, 0));
