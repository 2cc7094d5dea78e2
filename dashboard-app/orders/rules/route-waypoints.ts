import type { Location } from "#sdk/gen/common/v1/types_pb";
import { type Order, StopActivity, WaypointKind } from "#sdk/gen/orders/v1/order_pb";

/** How forms name the two ends of a route, whatever lies between them. */
export const ROUTE_END_REFERENCES = { pickup: "pickup", dropoff: "dropoff" } as const;

export type RouteStopType = "pickup" | "stop" | "dropoff";

type Route = Pick<Order, "pickup" | "stops" | "dropoff">;
type RouteIds = Pick<Order, "routeWaypoints" | "returnWaypointIds">;
type WithActivities = Pick<Order, "stops" | "stopActivities">;

/** The index of the drop-off; the pickup has 0, the stops count from 1. */
export const dropoffIndexOf = ({ stops }: Pick<Order, "stops">): number => stops.length + 1;

/** Every place of a route in the order in which it is driven. */
export function routeStops(order: Route): { type: RouteStopType; waypointIndex: number; location?: Location }[] {
  return [
    { type: "pickup" as const, location: order.pickup },
    ...order.stops.map((location) => ({ type: "stop" as const, location })),
    { type: "dropoff" as const, location: order.dropoff },
  ].map((stop, waypointIndex) => ({ ...stop, waypointIndex }));
}

export const waypointIdAt = ({ routeWaypoints }: Pick<Order, "routeWaypoints">, index: number): string =>
  routeWaypoints.find((waypoint) => waypoint.index === index)?.waypointId ?? "";

/** Whether goods come back here to a place where the route has already been. */
export function isReturnWaypoint(order: RouteIds, index: number): boolean {
  const id = waypointIdAt(order, index);
  return id !== "" && order.returnWaypointIds.includes(id);
}

/** Where the last goods are delivered; what follows only brings things back. */
export function lastDeliveryIndex(order: RouteIds & Pick<Order, "stops">): number {
  const dropoff = dropoffIndexOf(order);
  for (let index = dropoff; index >= 1; index -= 1) {
    if (!isReturnWaypoint(order, index)) return index;
  }
  return dropoff;
}

export function lastDeliveryWaypoint(order: RouteIds & Pick<Order, "stops" | "dropoff">): Location | undefined {
  const index = lastDeliveryIndex(order);
  return index === dropoffIndexOf(order) ? order.dropoff : order.stops[index - 1];
}

export function resolveWaypointId({ routeWaypoints }: Pick<Order, "routeWaypoints">, reference: string): string {
  const name = reference.trim();
  if (name === ROUTE_END_REFERENCES.pickup) return routeWaypoints[0]?.waypointId ?? "";
  return name === ROUTE_END_REFERENCES.dropoff ? (routeWaypoints.at(-1)?.waypointId ?? "") : name;
}

export function routeWaypointIndexOf(order: Pick<Order, "routeWaypoints">, reference: string): number | undefined {
  const id = resolveWaypointId(order, reference);
  return id ? order.routeWaypoints.find(({ waypointId }) => waypointId === id)?.index : undefined;
}

type WaypointReference = { kind: WaypointKind; index: number };

/** Whether goods come on board or leave it. Between the ends they leave, unless the order says otherwise. */
export function stopActivityOf(
  { stopActivities }: Pick<Order, "stopActivities">,
  stop: WaypointReference,
): StopActivity {
  if (stop.kind === WaypointKind.PICKUP) return StopActivity.LOAD;
  if (stop.kind === WaypointKind.DROPOFF) return StopActivity.UNLOAD;
  const isLoading = stopActivities.some(
    ({ waypoint, activity }) => waypoint?.index === stop.index && activity === StopActivity.LOAD,
  );
  return isLoading ? StopActivity.LOAD : StopActivity.UNLOAD;
}

/** Whether goods come on board at a stop of the route. */
export function isLoadingStop(order: Pick<Order, "stops" | "stopActivities">, index: number): boolean {
  const { PICKUP, STOP, DROPOFF } = WaypointKind;
  const kind = index === 0 ? PICKUP : index === dropoffIndexOf(order) ? DROPOFF : STOP;
  return stopActivityOf(order, { kind, index }) === StopActivity.LOAD;
}

export function intermediateStopActivities(order: WithActivities): ("load" | "unload")[] {
  return order.stops.map((_stop, position) => {
    const activity = stopActivityOf(order, { kind: WaypointKind.STOP, index: position + 1 });
    return activity === StopActivity.LOAD ? "load" : "unload";
  });
}

export const hasLoadingStopActivity = (order: WithActivities): boolean =>
  intermediateStopActivities(order).includes("load");
