import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import type { Location } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import {
  type ProposedTourStop,
  type Tour,
  type TourStop,
  type TourStopDependency,
  TourStopDependencySchema,
  TourStopSchema,
  TourStopStatus,
} from "#sdk/gen/orders/v1/tour_pb";
import { routeLength } from "../geo/route-length";
import { isLoadingStop, orderPlaces } from "../orders/order-route";
import { invalid } from "../rpc/refusal";

const SERVICE_MS = 20 * 60_000;

/** By which a stop is told from all others, also before it is on a tour. */
export const stopKey = ({ orderId, waypoint }: Pick<ProposedTourStop, "orderId" | "waypoint">) =>
  `${orderId}|${waypoint?.waypointId ?? ""}`;

/** What an order brings to a tour: each place of its route. */
export function stopsOfOrder(order: Order): TourStop[] {
  const places: Location[] = orderPlaces(order);
  return order.routeWaypoints.map((waypoint, index) =>
    create(TourStopSchema, {
      stopId: waypoint.waypointId,
      orderId: order.id,
      waypoint,
      status: TourStopStatus.PLANNED,
      resolvedLocation: places[index],
    }),
  );
}

/** Goods are on board before they are delivered; whatever else the order says comes on top. */
export function dependenciesOfOrder(order: Order): TourStopDependency[] {
  const isLoading = (index: number) => {
    const waypoint = order.routeWaypoints[index];
    return waypoint !== undefined && isLoadingStop(order, waypoint);
  };
  const loadThenDeliver = order.routeWaypoints.flatMap((before, first) =>
    order.routeWaypoints
      .slice(first + 1)
      .filter((_, offset) => isLoading(first) && !isLoading(first + 1 + offset))
      .map((after) => ({ beforeWaypointId: before.waypointId, afterWaypointId: after.waypointId })),
  );
  return [...loadThenDeliver, ...order.stopDependencies].map(({ beforeWaypointId, afterWaypointId }) =>
    create(TourStopDependencySchema, { orderId: order.id, beforeWaypointId, afterWaypointId }),
  );
}

/** Numbers the stops in the order in which they stand, and says when the driver should reach each. */
export function arrangeStops(tour: Tour, stops: TourStop[]): void {
  let time = tour.shiftWindow?.start ? timestampMs(tour.shiftWindow.start) : undefined;
  for (const [index, stop] of stops.entries()) {
    const from = stops[index - 1]?.resolvedLocation;
    if (time !== undefined && from && stop.resolvedLocation) {
      time += routeLength([from, stop.resolvedLocation]).durationSeconds * 1000 + SERVICE_MS;
    }
    stop.sequence = index + 1;
    if (stop.status === TourStopStatus.PLANNED) {
      stop.plannedArrival = time === undefined ? undefined : timestampFromDate(new Date(time));
    }
  }
  tour.stops = stops;
}

/** Refuses an order of stops in which something is delivered before it is on board. */
export function assertDrivable({ stopDependencies }: Tour, stops: readonly TourStop[]): void {
  const places = new Map(stops.map((stop, place) => [stopKey(stop), place]));
  for (const { orderId, beforeWaypointId, afterWaypointId } of stopDependencies) {
    const before = places.get(`${orderId}|${beforeWaypointId}`);
    const after = places.get(`${orderId}|${afterWaypointId}`);
    if (before !== undefined && after !== undefined && before > after) throw invalid("a stop would come too early");
  }
}

/** What has happened stays where it was. */
export const isFixed = ({ status, locked }: TourStop): boolean => status !== TourStopStatus.PLANNED || locked;

export function assertFixedStopsKept(before: readonly TourStop[], after: readonly TourStop[]): void {
  const fixedIn = (stops: readonly TourStop[]) =>
    stops.flatMap((stop, place) => (isFixed(stop) ? `${place}:${stop.stopId}` : []));
  if (fixedIn(before).join() !== fixedIn(after).join()) throw invalid("stops that are reached keep their places");
}

const { COMPLETED } = TourStopStatus;

/** Whether the driver has goods of this order in his vehicle. */
export function isOnBoard({ stops }: Pick<Tour, "stops">, order: Order): boolean {
  const own = stops.filter(({ orderId }) => orderId === order.id);
  const isLoad = ({ waypoint }: TourStop) => waypoint !== undefined && isLoadingStop(order, waypoint);
  return (
    own.some((stop) => isLoad(stop) && stop.status === COMPLETED) &&
    own.some((stop) => !isLoad(stop) && stop.status !== COMPLETED && stop.status !== TourStopStatus.SKIPPED)
  );
}

export const metricsOf = (stops: readonly { resolvedLocation?: Location }[]) =>
  routeLength(stops.flatMap(({ resolvedLocation }) => resolvedLocation ?? []));
