/*
 * Reads a tour with its orders and adds what is derived from both, choosing between the read tour
 * and one that the caller already holds.
 */
import { useMemo } from "react";
import { resolveTimeZone } from "#app/runtime";
import type { Tour } from "#sdk/gen/orders/v1/tour_pb";
import { decisionNeededStops } from "../rules/tour-decisions";
import { newerTour } from "../rules/tour-state";
import { ordersById, tourStopName } from "../rules/tour-stop-name";
import { useTourResponse } from "./use-tours";

/** A tour with everything that its screens say about its orders. */
export function useTourWithOrders(tourId: string | null | undefined, hostTour?: Tour) {
  const query = useTourResponse(tourId);
  const { tour: read, orders: list } = query.data ?? {};
  // A host tour with another id is ignored, so switching `tourId` cannot show the previous tour.
  const tour = newerTour(read, hostTour?.id === tourId ? hostTour : undefined);
  const orders = useMemo(() => ordersById(list ?? []), [list]);
  return {
    ...query,
    tour,
    orders,
    timeZone: resolveTimeZone(tour?.timeZone),
    decisions: tour ? decisionNeededStops(tour) : [],
    // An order that is not in the map is passed on as undefined.
    stopName: (stop: Tour["stops"][number]) => tourStopName(stop, orders.get(stop.orderId)),
  };
}
