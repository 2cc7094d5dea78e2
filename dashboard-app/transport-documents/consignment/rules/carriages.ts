import { routeWaypointIndexOf } from "#app/orders";
import type { Consignment } from "#sdk/gen/documents/v1/consignments_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

/** The part of a route that a note covers, by the positions of its stops; the pickup has 0. */
export type CarriageRange = { from: number; to: number };

/** A note whose stops the order does not know covers the whole route. */
export function carriageOfNote(
  { currentRevision }: Pick<Consignment, "currentRevision">,
  order: Pick<Order, "stops" | "routeWaypoints">,
): CarriageRange {
  const { pickupWaypointId = "", deliveryWaypointId = "" } = currentRevision?.contents ?? {};
  const from = routeWaypointIndexOf(order, pickupWaypointId);
  const to = routeWaypointIndexOf(order, deliveryWaypointId);
  return from === undefined || to === undefined ? { from: 0, to: order.stops.length + 1 } : { from, to };
}

/** A note that has gone over to paper is told by the paper one. */
export function shownNotes(notes: readonly Consignment[]): Consignment[] {
  const ids = new Set(notes.map(({ id }) => id));
  return notes.filter(({ replacementConsignmentId }) => !ids.has(replacementConsignmentId));
}
