import { clone } from "@bufbuild/protobuf";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourSchema, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { isReleased, saveTour } from "./tour-progress";
import { arrangeStops } from "./tour-stops";

/**
 * Takes an order off its tour, whatever has happened to it there, and leads the driver on without it. A tour that is over
 * stays as it was driven. Answers what the driver has to take over; he knows already what he has caused himself.
 */
export function leaveTour(backend: Backend, order: Order, causedBy?: string): Tour | undefined {
  const held = backend.store.tours.get(order.tourId);
  order.tourId = "";
  if (!held || held.status === TourStatus.COMPLETED || held.status === TourStatus.CANCELLED) return undefined;
  const tour = clone(TourSchema, held);
  tour.stopDependencies = tour.stopDependencies.filter(({ orderId }) => orderId !== order.id);
  arrangeStops(
    tour,
    tour.stops.filter(({ orderId }) => orderId !== order.id),
  );
  const isKnown = causedBy === tour.assignedDriverUserId && tour.acknowledgedRevision === tour.releasedRevision;
  tour.revision += 1n;
  if (isReleased(tour)) {
    tour.releasedRevision = tour.revision;
    if (isKnown) tour.acknowledgedRevision = tour.revision;
  }
  return isReleased(saveTour(backend, tour)) ? tour : undefined;
}
