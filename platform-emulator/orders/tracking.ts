/*
 * Puts together what is known of an order under way: its progress, its driver, and the time and
 * distance to its next stop. The driver may have other stops to make first, so the way is measured
 * from his position through the stops that stopsAhead puts before this one. Nothing is stored;
 * each call works from the current state of the store.
 */
import { create } from "@bufbuild/protobuf";
import { type Order, type OrderTrackingSnapshot, OrderTrackingSnapshotSchema } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { routeLength } from "../geo/route-length";
import { maskPlate } from "../vehicles/plate-mask";
import { orderPlaces, orderPolyline } from "./order-route";
import { stopsAhead, trackedDriver } from "./tracked-driver";

/** Where an order and its driver are, and how far it is to the next stop, past those of other orders. */
export function trackingSnapshot(
  backend: Pick<Backend, "store" | "accounts">,
  order: Order,
  begun?: Order[],
): OrderTrackingSnapshot {
  const { store } = backend;
  const routeProgress = store.routeProgress.get(order.id);
  const state = trackedDriver(store, order);
  const position = state?.location;
  const next = routeProgress?.nextWaypoint;
  // A stop where the driver has arrived stays the next one until it is completed. Meanwhile there
  // is no target, and so no estimate or distance.
  const isAtStop = next !== undefined && routeProgress?.lastArrivedWaypoint?.index === next.index;
  // Without a next waypoint the index is -1, which finds no place.
  const target = isAtStop ? undefined : orderPlaces(order)[next?.index ?? -1];
  const ahead = position && target ? stopsAhead(store, state.driverId, begun) : [];
  const turn = ahead.findIndex((stop) => stop.order.id === order.id && stop.waypointIndex === next?.index);
  // If the driver heads for stops A, B and C and this order's is C, turn is 2 and the way runs
  // from him over A and B to C. The lower bound of 0 matters because slice(0, -1) would take all
  // stops but the last.
  const before = ahead.slice(0, Math.max(0, turn)).map(({ place }) => place);
  // Where a stop was not possible, nobody comes until a dispatcher has decided.
  const way = position && target && turn >= 0 ? routeLength([position, ...before, target]) : undefined;
  // The driver's location, its time and the heading all depend on position, so they are left out
  // together when he may not be shown. Estimate, waypoint and distance likewise depend on way.
  // Minutes keep their fraction: 90 seconds give 1.5.
  return create(OrderTrackingSnapshotSchema, {
    orderId: order.id,
    status: order.status,
    trackingStage: order.trackingStage,
    paymentStatus: order.payment?.status,
    driver: driverSnapshot(backend, order),
    driverLocation: position && { latitude: position.latitude, longitude: position.longitude },
    driverLocationUpdatedAt: position && state?.lastSeenAt,
    driverHeadingDegrees: position && state?.headingDegrees,
    etaMinutes: way && way.durationSeconds / 60,
    etaWaypoint: way && next,
    distanceMeters: way?.distanceMeters,
    routePolyline: orderPolyline(order),
    routeProgress,
    sequence: BigInt(order.etag),
    updatedAt: order.updatedAt,
  });
}

/** The driver as customers and dispatchers see him. */
export function driverSnapshot({ store, accounts }: Pick<Backend, "store" | "accounts">, order: Order) {
  const { assignment } = order;
  if (!assignment) return undefined;
  // An external assignee may have no account; the phone number then comes from the assignment, as
  // do name and plate where there is no snapshot of them.
  const user = accounts.user.find(({ id }) => id === assignment.driverUserId);
  const fleet = accounts.organization.find(({ id }) => id === assignment.organizationId);
  const state = store.driverStates.get(assignment.driverUserId);
  const vehicle = assignment.vehicleSnapshot;
  return {
    memberId: assignment.memberId,
    userId: assignment.driverUserId,
    name: assignment.snapshotName || assignment.externalAssignee?.name,
    phone: String(user?.phoneNumber ?? assignment.externalAssignee?.phone ?? ""),
    vehiclePlate: vehicle ? maskPlate(vehicle.maskedPlate) : assignment.externalAssignee?.vehiclePlate,
    vehicleLabel: vehicle && `${vehicle.brand} ${vehicle.model}`,
    fleetName: String(fleet?.name ?? ""),
    status: state?.status,
    lastSeenAt: state?.lastSeenAt,
  };
}
