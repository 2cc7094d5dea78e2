import { create, equals } from "@bufbuild/protobuf";
import { type Location, LocationSchema } from "#sdk/gen/common/v1/types_pb";
import {
  type Order,
  type OrderWaypoint,
  OrderWaypointSchema,
  StopActivity,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import { encodePolyline, roadPath } from "../maps/roads";

/** The waypoints of a route with so many stops between pickup and drop-off. Known stops keep their ids. */
export function routeWaypoints(orderId: string, stopCount: number, knownIds: readonly string[] = []): OrderWaypoint[] {
  const last = stopCount + 1;
  return Array.from({ length: stopCount + 2 }, (_, index) =>
    create(OrderWaypointSchema, {
      kind: index === 0 ? WaypointKind.PICKUP : index === last ? WaypointKind.DROPOFF : WaypointKind.STOP,
      index,
      waypointId: knownIds[index] || `${orderId}-${index + 1}`,
    }),
  );
}

type Route = Pick<Order, "pickup" | "stops" | "dropoff">;

/** Every place of the route, from pickup to drop-off. */
export const orderPlaces = ({ pickup, stops, dropoff }: Route): Location[] =>
  [pickup, ...stops, dropoff].filter((place) => place !== undefined);

export function isSameRoute(one: Route, other: Route): boolean {
  const [places, others] = [orderPlaces(one), orderPlaces(other)];
  return (
    places.length === others.length &&
    places.every((place, index) => equals(LocationSchema, place, others[index] ?? place))
  );
}

/** Tells routes apart by where they lead, however their addresses are written. */
export const routeKey = (places: readonly (Location | undefined)[]): string =>
  places.map((place) => `${place?.latitude.toFixed(6)},${place?.longitude.toFixed(6)}`).join(" ");

/** The way that the driver takes, as maps draw it. */
export const orderPolyline = (order: Order): string => encodePolyline(roadPath(orderPlaces(order)));

/** The waypoint that a request means: by its id, else by its position. */
export function findWaypoint(order: Order, wanted?: Partial<OrderWaypoint>): OrderWaypoint | undefined {
  if (!wanted) return undefined;
  const byId = wanted.waypointId && order.routeWaypoints.find(({ waypointId }) => waypointId === wanted.waypointId);
  return byId || order.routeWaypoints[wanted.index ?? -1];
}

/** Whether goods are taken on board at a stop. */
export function isLoadingStop(order: Order, waypoint: OrderWaypoint): boolean {
  if (waypoint.kind === WaypointKind.PICKUP) return true;
  if (waypoint.kind === WaypointKind.DROPOFF) return false;
  const activity = order.stopActivities.find((stop) => stop.waypoint?.index === waypoint.index)?.activity;
  return activity === StopActivity.LOAD;
}
