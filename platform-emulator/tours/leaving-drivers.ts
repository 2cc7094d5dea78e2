import { clone } from "@bufbuild/protobuf";
import { buildFleetToursDriverTopic } from "#sdk/gateway";
import { TourSchema, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { saveTour } from "./tour-progress";
import { isOnBoard } from "./tour-stops";

/** The tours of somebody who leaves are planned again, with their orders. With goods on board, his tour stays with him. */
export function planToursAgain(backend: Backend, userId: string, organizationId: string): void {
  const { store } = backend;
  for (const held of store.tours.list(organizationId)) {
    const isOver = held.status === TourStatus.COMPLETED || held.status === TourStatus.CANCELLED;
    if (held.assignedDriverUserId !== userId || isOver) continue;
    const orders = held.stops.flatMap(({ orderId }) => store.orders.get(orderId) ?? []);
    if (orders.some((order) => isOnBoard(held, order))) continue;
    const tour = clone(TourSchema, held);
    if (tour.status !== TourStatus.DRAFT) tour.status = TourStatus.PLANNED;
    for (const stop of tour.stops) {
      if (stop.status !== TourStopStatus.ARRIVED) continue;
      stop.status = TourStopStatus.PLANNED;
      stop.arrivedAt = undefined;
    }
    tour.assignedMemberId = tour.assignedDriverUserId = "";
    tour.revision += 1n;
    saveTour(backend, tour);
  }
  // Also without a tour, his own window learns that there is nothing for him here any more.
  backend.events.publish(buildFleetToursDriverTopic(organizationId, userId), {});
}
