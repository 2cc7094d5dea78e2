/*
 * Counts finished stops by their number on the tour, and late arrivals by single stop. The two can
 * differ when several stops share a number, so measured may exceed done.
 */
import { punctualityOfStop } from "#app/orders";
import { type Tour, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { type OrdersById, waypointIndexOf } from "./tour-stop-name";
import { tourStopNumbers } from "./tour-stops";

/** How many stops are done, and how many of those with a known arrival were late. */
export function tourPunctuality(
  tour: Pick<Tour, "stops">,
  orders: OrdersById,
): { done: number; measured: number; late: number } {
  const numbers = tourStopNumbers(tour);
  const isCompleted = ({ status }: Tour["stops"][number]) => status === TourStopStatus.COMPLETED;
  // A number is done once no stop that carries it is open. If stops a and b are both number 1 and
  // b is not completed, 1 stays open. Failed and skipped stops count as open too.
  const openNumbers = new Set(tour.stops.filter((stop) => !isCompleted(stop)).map(({ stopId }) => numbers.get(stopId)));
  const done = new Set([...numbers.values()].filter((number) => !openNumbers.has(number))).size;
  // Stops whose order, waypoint or arrival outcome is unknown fall out here and are neither late
  // nor on time.
  const arrivals = tour.stops.filter(isCompleted).flatMap((stop) => {
    const order = orders.get(stop.orderId);
    const index = order && waypointIndexOf(stop, order);
    return (order && index !== undefined && punctualityOfStop(order.waypointTimeWindows, index)) || [];
  });
  return { done, measured: arrivals.length, late: arrivals.filter(({ outcome }) => outcome === "late").length };
}
