import { clone } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import type { Date as CalendarDate } from "#sdk/gen/google/type/date_pb";
import { type Tour, TourSchema, type TourService, TourStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { orderFor } from "../orders/order-access";
import { callerOf, hasPermission } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { assertCurrent, notFound } from "../rpc/refusal";
import { saveTour } from "./tour-progress";

const dayNumber = (date?: CalendarDate) => (date ? date.year * 10_000 + date.month * 100 + date.day : undefined);

/** Tours as dispatchers and drivers read them, and the driver's word that he has seen his. */
export function tourMethods(backend: Backend): Partial<ServiceImpl<typeof TourService>> {
  const { store, clock } = backend;
  const canSee = (tour: Tour, caller: Caller) =>
    tour.organizationId === caller.organizationId &&
    (hasPermission(caller, "fleetControl") || tour.assignedDriverUserId === caller.userId);

  function findTour(caller: Caller, id: string): Tour {
    const tour = store.tours.get(id);
    if (!tour || !canSee(tour, caller)) throw notFound("tour");
    return tour;
  }

  return {
    getTour: ({ id }, context) => {
      const caller = callerOf(context);
      const tour = findTour(caller, id);
      const orderIds = new Set(tour.stops.map(({ orderId }) => orderId));
      const orders = [...orderIds].flatMap((orderId) => store.orders.get(orderId) ?? []);
      return { tour, orders: orders.map((order) => orderFor(order, caller)) };
    },

    listTours: (request, context) => {
      const caller = callerOf(context);
      const [from, to] = [dayNumber(request.fromDate) ?? 0, dayNumber(request.toDate) ?? 99_999_999];
      const tours = store.tours.list(caller.organizationId).filter((tour) => {
        const day = dayNumber(tour.planningDate) ?? 0;
        return (
          canSee(tour, caller) &&
          day >= from &&
          day <= to &&
          (!request.status || tour.status === request.status) &&
          (!request.assignedMemberId || tour.assignedMemberId === request.assignedMemberId) &&
          (!request.assignedFleetVehicleId || tour.assignedFleetVehicleId === request.assignedFleetVehicleId) &&
          (!request.assignedToViewer || tour.assignedDriverUserId === caller.userId)
        );
      });
      const { page, nextPageToken } = tokenPage(tours, request);
      return { tours: page, nextPageToken };
    },

    driverAcknowledgeTour: ({ id, etag, revision }, context) => {
      const caller = callerOf(context);
      const held = findTour(caller, id);
      assertCurrent(etag, held.etag, "the tour");
      const tour = clone(TourSchema, held);
      tour.acknowledgedRevision = revision;
      tour.acknowledgedAt = timestampFromDate(clock.now());
      if (tour.status === TourStatus.PLANNED) tour.status = TourStatus.DISPATCHED;
      return { tour: saveTour(backend, tour) };
    },
  };
}
