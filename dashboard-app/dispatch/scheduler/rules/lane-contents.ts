/*
 * Sorts orders and tours into the rows of the schedule: laneOfOrder and laneOfTour pick the row of
 * each record, and the result follows the sequence of the given lanes.
 */
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { laneOfOrder, laneOfTour, type SchedulerLane } from "./scheduler-lanes";

type Drivers = Parameters<typeof laneOfOrder>[1];

export type LaneContents = { lane: SchedulerLane; orders: Order[]; tours: Tour[] };

/** What each row holds. The row of strangers is there only while it holds something. */
export function laneContents(
  lanes: readonly SchedulerLane[],
  orders: readonly Order[],
  tours: readonly Tour[],
  drivers: Drivers,
): LaneContents[] {
  const contents = new Map(lanes.map((lane) => [lane.id, { lane, orders: [] as Order[], tours: [] as Tour[] }]));
  // A record whose lane has no row is dropped: buildSchedulerLanes adds no row for a stranger's
  // finished tour alone.
  for (const order of orders) contents.get(laneOfOrder(order, drivers))?.orders.push(order);
  for (const tour of tours) contents.get(laneOfTour(tour, drivers))?.tours.push(tour);
  return [...contents.values()].filter(({ lane, ...held }) => {
    return !lane.isUnknown || held.orders.length > 0 || held.tours.length > 0;
  });
}
