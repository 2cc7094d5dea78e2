import { create } from "@bufbuild/protobuf";
import { routeStops, stopActivityOf } from "#app/orders";
import { type Order, StopActivity } from "#sdk/gen/orders/v1/order_pb";
import { type TourStop, type TourStopDependency, TourStopSchema, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { StopMoveCheck } from "./stop-constraint-text";
import { inSequence, isMovableTourStop, reorderMovableStops, stopOutcomeKey } from "./tour-stops";

type Dependency = Pick<TourStopDependency, "orderId" | "beforeWaypointId" | "afterWaypointId">;

/** The stops that an order will bring to a tour. */
export function stopsOfNewOrder(order: Order): TourStop[] {
  const places = routeStops(order);
  return order.routeWaypoints.map((waypoint) =>
    create(TourStopSchema, {
      stopId: `${order.id}/${waypoint.waypointId}`,
      orderId: order.id,
      waypoint,
      status: TourStopStatus.PLANNED,
      resolvedLocation: places.find(({ waypointIndex }) => waypointIndex === waypoint.index)?.location,
    }),
  );
}

/** What an order wants of its stops before the tour itself says so: goods are loaded before they are delivered. */
export function dependenciesOfNewOrder(order: Order): Dependency[] {
  const isLoading = (waypoint: Order["routeWaypoints"][number]) =>
    stopActivityOf(order, waypoint) === StopActivity.LOAD;
  return order.routeWaypoints.flatMap((before, index) =>
    order.routeWaypoints
      .slice(index + 1)
      .filter((after) => isLoading(before) && !isLoading(after))
      .map((after) => ({
        orderId: order.id,
        beforeWaypointId: before.waypointId,
        afterWaypointId: after.waypointId,
      })),
  );
}

/** Whether stops can be driven in this order. */
export function checkStopOrder(stops: readonly TourStop[], dependencies: readonly Dependency[]): StopMoveCheck {
  const places = new Map(stops.map((stop, place) => [stopOutcomeKey(stop), place]));
  const broken = dependencies.find(({ orderId, beforeWaypointId, afterWaypointId }) => {
    const before = places.get(`${orderId}|${beforeWaypointId}`);
    const after = places.get(`${orderId}|${afterWaypointId}`);
    return before !== undefined && after !== undefined && before > after;
  });
  if (!broken) return { valid: true };
  const { orderId, beforeWaypointId: before, afterWaypointId: after } = broken;
  return { valid: false, reason: "precedence", dependency: { orderId, before, after } };
}

const numbered = (stops: readonly TourStop[]): TourStop[] =>
  stops.map((stop, index) => ({ ...stop, sequence: index + 1 }));

export const appendStops = (stops: readonly TourStop[], added: readonly TourStop[]): TourStop[] =>
  numbered([...inSequence(stops), ...added]);

export const withoutOrder = (stops: readonly TourStop[], orderId: string): TourStop[] =>
  numbered(inSequence(stops).filter((stop) => stop.orderId !== orderId));

/** Puts orders back, each behind all stops that it followed before it was taken out. */
export function withOrdersAgain(
  stops: readonly TourStop[],
  before: readonly TourStop[],
  orderIds: readonly string[],
): TourStop[] {
  const again = inSequence(stops);
  const missing = orderIds.filter((id) => !again.some(({ orderId }) => orderId === id));
  const earlier = new Set<string>();
  for (const stop of inSequence(before)) {
    if (missing.includes(stop.orderId)) {
      again.splice(again.findLastIndex((other) => earlier.has(stopOutcomeKey(other))) + 1, 0, stop);
    }
    earlier.add(stopOutcomeKey(stop));
  }
  return numbered(again);
}

/** Moves a stop to the place of another one. Stops that may not move stay where they are. */
export function moveTourStop(
  stops: readonly TourStop[],
  movedId: string,
  targetId: string,
  dependencies: readonly Dependency[],
): { stops: TourStop[]; check: StopMoveCheck } {
  const ordered = inSequence(stops);
  const ids = ordered.map(({ stopId }) => stopId);
  const [from, to] = [ids.indexOf(movedId), ids.indexOf(targetId)];
  const [moved, target] = [ordered[from], ordered[to]];
  if (!moved || !target || !isMovableTourStop(moved) || !isMovableTourStop(target)) {
    return { stops: ordered, check: { valid: false, reason: "locked" } };
  }
  ids.splice(to, 0, ...ids.splice(from, 1));
  const result = reorderMovableStops(ordered, ids);
  const check = checkStopOrder(result, dependencies);
  return { stops: check.valid ? numbered(result) : ordered, check };
}

export type TourStopChanges = { added: string[]; removed: string[]; reordered: boolean };

/** What was done to a list of stops. */
export function tourStopChanges(before: readonly TourStop[], after: readonly TourStop[]): TourStopChanges {
  const ordersOf = (stops: readonly TourStop[]) => [...new Set(stops.map(({ orderId }) => orderId))];
  const [held, kept] = [ordersOf(before), ordersOf(after)];
  const keysIn = (stops: readonly TourStop[], others: readonly TourStop[]) => {
    const known = new Set(others.map(stopOutcomeKey));
    return stops
      .map(stopOutcomeKey)
      .filter((key) => known.has(key))
      .join();
  };
  return {
    added: kept.filter((id) => !held.includes(id)),
    removed: held.filter((id) => !kept.includes(id)),
    reordered: keysIn(before, after) !== keysIn(after, before),
  };
}

/** Edited stops on top of a tour that has changed meanwhile: what is gone goes, what has come stands at the end. */
export function rebaseTourStops(
  before: readonly TourStop[],
  edited: readonly TourStop[],
  current: readonly TourStop[],
): TourStop[] {
  const { added, removed, reordered } = tourStopChanges(inSequence(before), inSequence(edited));
  if (!reordered && added.length + removed.length === 0) return inSequence(current);
  const byKey = new Map(inSequence(current).map((stop) => [stopOutcomeKey(stop), stop]));
  const known = new Set([...before, ...edited].map(stopOutcomeKey));
  const kept = inSequence(edited).flatMap(
    (stop) => byKey.get(stopOutcomeKey(stop)) ?? (added.includes(stop.orderId) ? stop : []),
  );
  return numbered([...kept, ...[...byKey].flatMap(([key, stop]) => (known.has(key) ? [] : stop))]);
}

/** The stops of a saved tour in the order that the editor shows; nothing when they are not the same stops. */
export function savedStopOrder(saved: readonly TourStop[], edited: readonly TourStop[]): TourStop[] | undefined {
  const byKey = new Map(saved.map((stop) => [stopOutcomeKey(stop), stop]));
  const stops = inSequence(edited).flatMap((stop) => byKey.get(stopOutcomeKey(stop)) ?? []);
  return stops.length === saved.length ? stops : undefined;
}
