import type { DriverState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, OrderTrackingStage } from "#sdk/gen/orders/v1/order_pb";
import type { Store } from "../store/store";

const { DRIVER_EN_ROUTE_TO_PICKUP, AT_PICKUP, EN_ROUTE, AT_WAYPOINT } = OrderTrackingStage;

/** The driver of an order, as long as the order may show where he is: from setting off for the pickup to the last stop. */
export function trackedDriver(store: Store, { assignment, trackingStage }: Order): DriverState | undefined {
  if (![DRIVER_EN_ROUTE_TO_PICKUP, AT_PICKUP, EN_ROUTE, AT_WAYPOINT].includes(trackingStage)) return undefined;
  const state = store.driverStates.get(assignment?.driverUserId ?? "");
  return state?.locationRedacted ? undefined : state;
}
