/*
 * Records how far the driver has come along an order's stops and derives the order's status from
 * it. startProgress and advanceProgress return a progress and leave storing it to the caller,
 * while takeBackArrival writes to the store itself. stageOfProgress looks only at the last
 * arrived, last completed and next waypoint, so whoever changes a stop must keep these three in
 * step with it.
 */
import { clone, create } from "@bufbuild/protobuf";
import { type Timestamp, timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type OrderRouteProgress,
  OrderRouteProgressSchema,
  OrderTrackingStage,
  type OrderWaypoint,
  WaypointEventKind,
  WaypointKind,
  WaypointStatus,
} from "#sdk/gen/orders/v1/order_pb";
import type { Store } from "../store/store";

const FREE_WAITING_MINUTES = 15;

/** A route on which nothing has happened yet. */
export function startProgress(waypoints: OrderWaypoint[], now: Timestamp): OrderRouteProgress {
  // Without waypoints there is no next one, which stageOfProgress reads as delivered.
  return create(OrderRouteProgressSchema, {
    totalWaypoints: waypoints.length,
    nextWaypoint: waypoints[0],
    updatedAt: now,
    waypoints: waypoints.map((waypoint) => ({ waypoint, status: WaypointStatus.OPEN })),
  });
}

/** The progress after the driver arrived at a stop or finished it. */
export function advanceProgress(
  progress: OrderRouteProgress,
  waypoint: OrderWaypoint,
  kind: WaypointEventKind,
  now: Timestamp,
): OrderRouteProgress {
  const next = clone(OrderRouteProgressSchema, progress);
  // A stop that isn't on the route changes nothing; the caller gets a plain copy.
  const stop = next.waypoints.find((entry) => entry.waypoint?.index === waypoint.index);
  if (!stop) return next;
  next.updatedAt = now;
  // The first arrival stays. A stop that is completed without an arrival event counts as reached
  // at that same moment.
  stop.arrivedAt ??= now;
  next.lastArrivedWaypoint = waypoint;
  next.arrivedAt = stop.arrivedAt;
  if (kind === WaypointEventKind.ARRIVED) {
    // An arrival at 10:00 is free of waiting charges until 10:15.
    const freeUntil = new Date(timestampDate(now).getTime() + FREE_WAITING_MINUTES * 60_000);
    next.currentWaitingWindow = {
      $typeName: "orders.v1.WaitingWindow",
      waypoint,
      arrivedAt: now,
      freeUntil: timestampFromDate(freeUntil),
      freeMinutes: FREE_WAITING_MINUTES,
    };
    return next;
  }
  stop.status = WaypointStatus.COMPLETED;
  stop.completedAt = now;
  next.lastCompletedWaypoint = waypoint;
  next.currentWaitingWindow = undefined;
  // Must follow the status change above, or the stop just finished would be found again. The first
  // open stop in route order is next, so one that was passed over comes up again.
  next.nextWaypoint = next.waypoints.find((entry) => entry.status === WaypointStatus.OPEN)?.waypoint;
  return next;
}

/** The driver has left a stop without serving it: whoever comes next arrives anew. */
export function takeBackArrival({ routeProgress }: Store, orderId: string): void {
  const held = routeProgress.get(orderId);
  if (!held) return;
  const progress = clone(OrderRouteProgressSchema, held);
  for (const stop of progress.waypoints) {
    // Completed stops keep their arrival times.
    if (stop.status === WaypointStatus.OPEN) stop.arrivedAt = undefined;
  }
  // Falls back to the last finished stop, so stageOfProgress sees the driver on the way again and
  // not at the stop he left.
  progress.lastArrivedWaypoint = progress.lastCompletedWaypoint;
  progress.arrivedAt = undefined;
  progress.currentWaitingWindow = undefined;
  routeProgress.put(orderId, progress, orderId);
}

/** Where an order stands once its driver is on the way. */
export function stageOfProgress({ lastArrivedWaypoint, lastCompletedWaypoint, nextWaypoint }: OrderRouteProgress): {
  status: OrderStatus;
  trackingStage: OrderTrackingStage;
} {
  if (!nextWaypoint) return { status: OrderStatus.COMPLETED, trackingStage: OrderTrackingStage.DELIVERED };
  // After stop 0 is completed, the last arrival is 0 and the next stop 1: the driver is under way.
  // Once he arrives at 1, both are equal.
  const isAtStop = lastArrivedWaypoint?.index === nextWaypoint.index;
  // Only a pickup before anything is completed leaves the order at accepted. A later stop where
  // goods are picked up already belongs to the transit.
  if (nextWaypoint.kind === WaypointKind.PICKUP && !lastCompletedWaypoint) {
    const trackingStage = isAtStop ? OrderTrackingStage.AT_PICKUP : OrderTrackingStage.DRIVER_EN_ROUTE_TO_PICKUP;
    return { status: OrderStatus.ACCEPTED, trackingStage };
  }
  const trackingStage = isAtStop ? OrderTrackingStage.AT_WAYPOINT : OrderTrackingStage.EN_ROUTE;
  return { status: OrderStatus.IN_TRANSIT, trackingStage };
}
