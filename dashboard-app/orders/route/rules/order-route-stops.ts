/*
 * Flattens an order's pickup, stops and dropoff into one list in travel order, so even an order
 * without stops yields two entries.
 */
import { normalizeDisplayAddress } from "#app/runtime";
import type { Order } from "#sdk/gen/orders/v1/order_pb";

export type OrderRouteStop = { address: string; type: "pickup" | "stop" | "dropoff" };

/** An order's route by its addresses alone. */
export function orderRouteStops({ pickup, stops, dropoff }: Pick<Order, "pickup" | "stops" | "dropoff">) {
  // A missing location and an address that normalizes to nothing both become a dash, which keeps
  // the entry in place.
  const toStop = (location: { address: string } | undefined, type: OrderRouteStop["type"]): OrderRouteStop => ({
    address: normalizeDisplayAddress(location?.address ?? "") || "—",
    type,
  });
  return [toStop(pickup, "pickup"), ...stops.map((stop) => toStop(stop, "stop")), toStop(dropoff, "dropoff")];
}
