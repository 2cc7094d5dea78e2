import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { WaypointStatus } from "#sdk/gen/orders/v1/order_pb";

/** Where a driver stands with a stop; nothing when that cannot be told. */
export type RouteStopState = "completed" | "skipped" | "inactive" | "next" | "pending";

/** What has been reported of one stop. */
export type WaypointProgress = {
  waypoint?: { index: number; waypointId?: string } | undefined;
  status: WaypointStatus;
  /** The place at which the driver visits the stop. */
  visitNumber?: number;
};

export type OrderRouteProgress = {
  lastCompletedWaypointIndex?: number | undefined;
  nextWaypointIndex?: number | undefined;
  status: OrderStatus | "completed" | "cancelled" | (string & {});
  waypoints?: readonly WaypointProgress[] | undefined;
};

type Waypoints = readonly WaypointProgress[] | undefined;

const CLOSED = [WaypointStatus.COMPLETED, WaypointStatus.CANCELLED, WaypointStatus.FAILED];
const recordAt = (waypoints: Waypoints, index: number) => waypoints?.find(({ waypoint }) => waypoint?.index === index);

/** Whether a stop is done, next or still to come. For routes that show how far the driver has come. @public */
export function routeStopProgressState(index: number, order: OrderRouteProgress): RouteStopState | undefined {
  const { status, waypoints = [], lastCompletedWaypointIndex: last, nextWaypointIndex: next } = order;
  const record = recordAt(waypoints, index);
  if (record?.status === WaypointStatus.CANCELLED) return "skipped";
  if (status === OrderStatus.COMPLETED || status === "completed") return "completed";
  const isCompleted = waypoints.length > 0 ? record?.status === WaypointStatus.COMPLETED : index <= (last ?? -1);
  if (isCompleted) return "completed";
  if (status === OrderStatus.CANCELLED || status === "cancelled") return "inactive";
  if (waypoints.length > 0) {
    const firstOpen = waypoints.find((entry) => !CLOSED.includes(entry.status));
    return record && record === firstOpen ? "next" : "pending";
  }
  if (last === undefined && next === undefined) return undefined;
  return index === next ? "next" : "pending";
}

/**
 * Stops in the order of the driver's visits, as long as his records name each of them once. For routes that show how
 * far the driver has come.
 * @public
 */
export function waypointDisplayOrder(stopCount: number, waypoints: Waypoints): number[] {
  const count = Math.max(0, stopCount);
  const visits = waypoints?.map(({ waypoint }) => waypoint?.index ?? -1) ?? [];
  const known = new Set(visits.filter((index) => index >= 0 && index < count));
  const isWhole = visits.length === count && known.size === count;
  return isWhole ? visits : Array.from({ length: count }, (_, index) => index);
}
