/*
 * Answers the calls on tours: planning, revisions and failed stops come from their own modules,
 * while reading, listing and the driver's acknowledgement are handled here. Reads go from the
 * caller through findTour or canSeeTour to the store. An acknowledgement works on a copy of the
 * tour, signs the assignments of its orders and files the copy last with saveTour, which raises
 * the etag and tells driver and dispatchers.
 */
import { clone } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import { DispatchEventType } from "#sdk/gen/dispatch/v1/dispatch_pb";
import type { Date as CalendarDate } from "#sdk/gen/google/type/date_pb";
import { TourSchema, type TourService } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { orderFor } from "../orders/order-access";
import { byCaller, changeOrder } from "../orders/order-changes";
import { callerOf } from "../rpc/caller-context";
import { tokenPage } from "../rpc/pages";
import { assertCurrent } from "../rpc/refusal";
import { failedStopMethods } from "./failed-stops";
import { canSeeTour, findTour, isOwnTour } from "./tour-changes";
import { tourPlanningMethods } from "./tour-planning";
import { saveTour } from "./tour-progress";
import { tourRevisionMethods } from "./tour-revisions";

/**
 * Makes dates comparable as plain numbers: 2 May 2040 becomes 20400502.
 */
const dayNumber = (date?: CalendarDate) => (date ? date.year * 10_000 + date.month * 100 + date.day : undefined);

/** Tours as dispatchers plan and drivers drive them. */
export function tourMethods(backend: Backend): Partial<ServiceImpl<typeof TourService>> {
  const { store, clock } = backend;
  return {
    ...tourPlanningMethods(backend),
    ...tourRevisionMethods(backend),
    ...failedStopMethods(backend),

    getTour: ({ id }, context) => {
      const caller = callerOf(context);
      const tour = findTour(backend, caller, id);
      // An order usually has several stops on the tour but is handed out once.
      const orderIds = new Set(tour.stops.map(({ orderId }) => orderId));
      const orders = [...orderIds].flatMap((orderId) => store.orders.get(orderId) ?? []);
      return { tour, orders: orders.map((order) => orderFor(order, caller)) };
    },

    listTours: (request, context) => {
      const caller = callerOf(context);
      // An open end becomes a bound that no calendar day passes.
      const [from, to] = [dayNumber(request.fromDate) ?? 0, dayNumber(request.toDate) ?? 99_999_999];
      const tours = store.tours.list(caller.organizationId).filter((tour) => {
        // A tour without a planning date counts as day 0, so it is listed only as long as no start
        // date is asked for.
        const day = dayNumber(tour.planningDate) ?? 0;
        return (
          canSeeTour(tour, caller) &&
          day >= from &&
          day <= to &&
          (!request.status || tour.status === request.status) &&
          (!request.assignedMemberId || tour.assignedMemberId === request.assignedMemberId) &&
          (!request.assignedFleetVehicleId || tour.assignedFleetVehicleId === request.assignedFleetVehicleId) &&
          (!request.assignedToViewer || isOwnTour(tour, caller))
        );
      });
      const { page, nextPageToken } = tokenPage(tours, request);
      return { tours: page, nextPageToken };
    },

    driverAcknowledgeTour: ({ id, etag, revision }, context) => {
      const caller = callerOf(context);
      const held = findTour(backend, caller, id);
      assertCurrent(etag, held.etag, "the tour");
      // Changes go into a copy, so the stored tour stays as it was until saveTour replaces it.
      const tour = clone(TourSchema, held);
      // While this number is below the tour's releasedRevision, assertStopTurn refuses the
      // driver's work on its stops.
      tour.acknowledgedRevision = revision;
      tour.acknowledgedAt = timestampFromDate(clock.now());
      for (const orderId of new Set(tour.stops.map((stop) => stop.orderId))) {
        const order = store.orders.get(orderId);
        // An assignment keeps its first acknowledgement; taking over a later revision doesn't sign
        // it again.
        if (!order?.assignment || order.assignment.acknowledgedBy) continue;
        changeOrder(backend, order, "", ({ assignment }) => {
          if (assignment)
            Object.assign(assignment, { acknowledgedBy: caller.userId, acknowledgedAt: tour.acknowledgedAt });
          return [{ kind: DispatchEventType.TOUR_ACKNOWLEDGED, actor: byCaller(caller) }];
        });
      }
      return { tour: saveTour(backend, tour) };
    },
  };
}
