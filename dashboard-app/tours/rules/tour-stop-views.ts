/*
 * Joins the stops of a tour with the orders at hand and gives one row of display data for each
 * stop, in sequence order. Numbers and return waypoints are worked out once from the whole tour,
 * then looked up stop by stop. A stop whose order is not loaded still gets a row, only without
 * details.
 */
import { formatOrderReference, type OrderStopRow, stopActivityOf } from "#app/orders";
import { type Order, StopActivity } from "#sdk/gen/orders/v1/order_pb";
import type { Tour, TourStop } from "#sdk/gen/orders/v1/tour_pb";
import { returnWaypointIds } from "./tour-decisions";
import { type OrdersById, tourStopName, waypointIndexOf } from "./tour-stop-name";
import { inSequence, tourStopNumbers } from "./tour-stops";

export type TourStopActivity = "load" | "unload" | "return";

/** A stop of a tour as every list shows it. */
export type TourStopView = {
  stop: TourStop;
  /** Missing while it is not loaded. */
  order?: Order | undefined;
  details?: OrderStopRow | undefined;
  /** Skipped stops have none. */
  number?: number | undefined;
  name: string;
  activity: TourStopActivity;
  reference: string;
};

export function tourStopViews(
  tour: Pick<Tour, "stops">,
  orders: OrdersById,
  toRows: (order: Order) => OrderStopRow[],
): TourStopView[] {
  const numbers = tourStopNumbers(tour);
  const returns = returnWaypointIds(tour);
  // Most orders have two stops or more on the tour.
  const rowsByOrder = new Map<string, OrderStopRow[]>();
  // Calls `toRows` once per order id and keeps the result for this run of `tourStopViews`, so
  // further stops of the same order reuse its rows.
  function detailsOf(stop: TourStop, order: Order): OrderStopRow | undefined {
    const rows = rowsByOrder.get(order.id) ?? toRows(order);
    rowsByOrder.set(order.id, rows);
    const index = waypointIndexOf(stop, order);
    return rows.find(({ waypointIndex }) => waypointIndex === index);
  }
  return inSequence(tour.stops).map((stop) => {
    const order = orders.get(stop.orderId);
    return {
      stop,
      order,
      details: order && stop.waypoint && detailsOf(stop, order),
      number: numbers.get(stop.stopId),
      name: tourStopName(stop, order),
      activity: activityOf(stop, order, returns),
      reference: formatOrderReference(stop.orderId),
    };
  });
}

function activityOf({ waypoint }: TourStop, order: Order | undefined, returns: ReadonlySet<string>): TourStopActivity {
  if (!waypoint) return "unload";
  // Checked before the order is asked, so a return stays a return whatever activity the order
  // gives it.
  if (returns.has(waypoint.waypointId)) return "return";
  // Without its order, the stop is looked up in an empty list of activities. Anything but LOAD
  // counts as unloading.
  return stopActivityOf(order ?? { stopActivities: [] }, waypoint) === StopActivity.LOAD ? "load" : "unload";
}
