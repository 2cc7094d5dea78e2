/*
 * Lets dispatchers build a tour, fill it with orders, arrange it, send it to its driver or cancel
 * it. Apart from creation, each method edits a draft inside changeTour, so a refusal at any point
 * of the edit leaves the tour as it was. The helpers for putting orders on and off work on such a
 * draft and save nothing themselves. What the orders and the driver learn of a change is left to
 * changeTour, which compares the tour before and after.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError, type ServiceImpl } from "@connectrpc/connect";
import type { RefusalReason } from "#sdk/errors";
import { OrderStatus, type TimeWindow } from "#sdk/gen/common/v1/types_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { type Tour, TourSchema, type TourService, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import type { Backend } from "../backend";
import { isOfFleet, isWithPartner } from "../orders/order-access";
import { assertNotBlocked } from "../partners/company-blocks";
import { callerWith } from "../rpc/caller-context";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { isVehicleReady } from "../vehicles/vehicle-readiness";
import { changeTour } from "./tour-changes";
import { saveTour } from "./tour-progress";
import {
  arrangeStops,
  assertDrivable,
  assertFixedStopsKept,
  dependenciesOfOrder,
  isOnBoard,
  stopsOfOrder,
} from "./tour-stops";

const refused = (reason: RefusalReason, message: string) => refusal(Code.FailedPrecondition, reason, message);

/** An order that may come onto a tour: the fleet's own, not begun, and on no other one. */
export function findOrderForTour({ store }: Backend, organizationId: string, id: string, tourId: string): Order {
  const order = store.orders.get(id);
  // An order of another organization gives the same answer as a missing one.
  if (order?.organizationId !== organizationId || !isOfFleet(order)) throw notFound("order");
  // The driver may have arrived at a first waypoint while the order's status has not moved yet, so
  // the progress is asked as well.
  if (order.status === OrderStatus.IN_TRANSIT || store.routeProgress.get(id)?.lastArrivedWaypoint) {
    throw refused("TOUR_ORDER_STARTED", "the order has begun");
  }
  const isOpen = order.status === OrderStatus.PENDING || order.status === OrderStatus.ACCEPTED;
  // An order already on this very tour passes, and putOrderOnTour then leaves it as it is.
  if (!isOpen || isWithPartner(order) || (order.tourId && order.tourId !== tourId)) {
    throw new ConnectError("the order is not free for this tour", Code.FailedPrecondition);
  }
  return order;
}

/**
 * Adds an order with all its stops at the end of the tour. Calling it again for the same order
 * changes nothing. The dependencies go in first, so that arrangeStops works on a draft in which
 * they already fit the stops.
 */
export function putOrderOnTour(draft: Tour, order: Order): void {
  if (draft.stops.some(({ orderId }) => orderId === order.id)) return;
  draft.stopDependencies.push(...dependenciesOfOrder(order));
  arrangeStops(draft, [...draft.stops, ...stopsOfOrder(order)]);
}

/** Orders leave a tour whole, and only while nothing of them has happened. */
export function takeOrderOffTour(draft: Tour, orderId: string): void {
  const own = draft.stops.filter((stop) => stop.orderId === orderId);
  // One stop that was reached or completed is enough to hold the whole order on the tour.
  const isBegun = own.some(({ status }) => status === TourStopStatus.ARRIVED || status === TourStopStatus.COMPLETED);
  if (isBegun) throw refused("TOUR_ORDER_STARTED", "the order has begun");
  draft.stopDependencies = draft.stopDependencies.filter((entry) => entry.orderId !== orderId);
  arrangeStops(
    draft,
    draft.stops.filter((stop) => stop.orderId !== orderId),
  );
}

/**
 * Shifts that only touch do not overlap: 8 to 12 and 12 to 16 are free of each other. A window
 * with a missing start or end overlaps with nothing.
 */
const overlaps = (a?: TimeWindow, b?: TimeWindow) =>
  !!a?.start &&
  !!a.end &&
  !!b?.start &&
  !!b.end &&
  timestampMs(a.start) < timestampMs(b.end) &&
  timestampMs(b.start) < timestampMs(a.end);

/** What dispatchers do with tours, from the empty draft to the driver. */
export function tourPlanningMethods(backend: Backend): Partial<ServiceImpl<typeof TourService>> {
  const { store, clock } = backend;

  /** Nobody drives two tours at once, and no vehicle is in two places. */
  function assertFree(draft: Tour): void {
    // Drafts and tours that are over block nobody, and the tour itself is left out, or planning it
    // a second time would clash with its own stored state.
    const others = store.tours
      .list(draft.organizationId)
      .filter(
        ({ id, status, shiftWindow }) =>
          id !== draft.id &&
          [TourStatus.PLANNED, TourStatus.DISPATCHED, TourStatus.IN_PROGRESS].includes(status) &&
          overlaps(shiftWindow, draft.shiftWindow),
      );
    if (others.some(({ assignedFleetVehicleId }) => assignedFleetVehicleId === draft.assignedFleetVehicleId)) {
      throw refused("TOUR_VEHICLE_UNAVAILABLE", "the vehicle is on another tour");
    }
    if (others.some(({ assignedMemberId }) => assignedMemberId === draft.assignedMemberId)) {
      throw refused("TOUR_DRIVER_UNAVAILABLE", "the driver is on another tour");
    }
  }

  return {
    createTour: ({ planningDate, timeZone, label, notes }, context) => {
      const { organizationId } = callerWith(context, "fleetControl");
      // A date whose year is zero counts as not given.
      if (!planningDate?.year) throw invalid("a tour needs its day");
      const createdAt = timestampFromDate(clock.now());
      const id = randomUUID();
      const tour = create(TourSchema, {
        ...{ id, organizationId, planningDate, timeZone, label, notes, createdAt },
        status: TourStatus.DRAFT,
        revision: 1n,
      });
      return { tour: saveTour(backend, tour) };
    },

    planTour: (request, context) => {
      const caller = callerWith(context, "fleetControl");
      const { assignedFleetVehicleId, assignedMemberId, assignedDriverUserId, shiftWindow } = request;
      const tour = changeTour(backend, caller, request, (draft) => {
        const { start, end } = shiftWindow ?? {};
        // A shift of no length is refused as well, not only one that runs backwards.
        if (!start || !end || timestampMs(end) <= timestampMs(start)) {
          throw refusal(Code.InvalidArgument, "TOUR_TIMING_INVALID", "the shift ends before it begins");
        }
        // While goods are on board, driver and vehicle are tied to them. The shift may still be
        // changed, as long as both stay the same.
        const hasGoods = draft.stops.some(({ orderId }) => {
          const order = store.orders.get(orderId);
          return order && isOnBoard(draft, order);
        });
        const isSame =
          draft.assignedMemberId === assignedMemberId && draft.assignedFleetVehicleId === assignedFleetVehicleId;
        if (hasGoods && !isSame) throw refused("TOUR_GOODS_ON_BOARD", "goods are on board");
        assertNotBlocked(store, caller, { driverId: assignedDriverUserId });
        const vehicle = store.fleetVehicles.get(assignedFleetVehicleId);
        // A tour may be planned without a vehicle; readiness is asked only when one is named.
        if (assignedFleetVehicleId && !isVehicleReady(backend, vehicle, caller.organizationId)) {
          throw refused("TOUR_VEHICLE_UNAVAILABLE", "the vehicle cannot be used");
        }
        Object.assign(draft, { assignedFleetVehicleId, assignedMemberId, assignedDriverUserId, shiftWindow });
        // Has to follow the assignment above, because it reads the new driver, vehicle and shift
        // from the draft.
        assertFree(draft);
        // Only a draft moves on to planned. A tour already sent keeps its status when it is
        // planned anew.
        if (draft.status === TourStatus.DRAFT) draft.status = TourStatus.PLANNED;
        arrangeStops(draft, draft.stops);
      });
      return { tour };
    },

    addTourStops: ({ id, etag, orderIds }, context) => {
      const caller = callerWith(context, "fleetControl");
      const tour = changeTour(backend, caller, { id, etag }, (draft) => {
        // All or nothing: if the third order is refused, the two before it were only put on the
        // draft and are dropped with it.
        for (const orderId of orderIds) {
          putOrderOnTour(draft, findOrderForTour(backend, caller.organizationId, orderId, id));
        }
      });
      return { tour };
    },

    removeTourStops: ({ id, etag, stopIds }, context) => {
      const caller = callerWith(context, "fleetControl");
      const tour = changeTour(backend, caller, { id, etag }, (draft) => {
        // Naming one stop takes its whole order along. With stops A0, B0, A1, the id of A1 alone
        // leaves only B0. Ids that are not on the tour are passed over.
        const orderIds = draft.stops.filter(({ stopId }) => stopIds.includes(stopId)).map(({ orderId }) => orderId);
        for (const orderId of new Set(orderIds)) takeOrderOffTour(draft, orderId);
      });
      return { tour };
    },

    reorderTourStops: ({ id, etag, stopIds }, context) => {
      const caller = callerWith(context, "fleetControl");
      const tour = changeTour(backend, caller, { id, etag }, (draft) => {
        // Ids are turned into the draft's own stop objects, and unknown ones fall out. If the tour
        // has three stops and only two are named, the count below does not fit and the request is
        // refused.
        const stops = stopIds.flatMap((stopId) => draft.stops.find((stop) => stop.stopId === stopId) ?? []);
        if (new Set(stops).size !== draft.stops.length) throw invalid("name every stop once");
        assertDrivable(draft, stops);
        // Compares the wanted order with the present one, so it has to run before arrangeStops
        // changes the draft.
        assertFixedStopsKept(draft.stops, stops);
        arrangeStops(draft, stops);
      });
      return { tour };
    },

    setTourStatus: ({ id, etag, status }, context) => {
      const caller = callerWith(context, "fleetControl");
      const tour = changeTour(backend, caller, { id, etag }, (draft) => {
        if (status !== TourStatus.DISPATCHED) throw invalid("a tour can only be sent to its driver");
        // A tour without stops cannot be sent, and neither can a draft or a tour that was sent
        // before.
        const isPlanned = draft.status === TourStatus.PLANNED && draft.stops.length > 0;
        if (!isPlanned) throw new ConnectError("the tour is not planned yet", Code.FailedPrecondition);
        // The new status on the draft is all that is set here. changeTour reads it to decide
        // whether the orders get their driver and whether he is notified.
        draft.status = status;
      });
      return { tour };
    },

    cancelTour: ({ id, etag, reason }, context) => {
      const caller = callerWith(context, "fleetControl");
      if (!reason.trim()) throw invalid("say why the tour is cancelled");
      const tour = changeTour(backend, caller, { id, etag }, (draft) => {
        // Only a completed stop prevents cancelling. A driver who has merely arrived somewhere
        // does not, unlike when a single order is taken off.
        const isBegun = draft.stops.some(({ status }) => status === TourStopStatus.COMPLETED);
        if (isBegun) throw refused("TOUR_ORDER_STARTED", "an order has begun");
        draft.status = TourStatus.CANCELLED;
        draft.cancellationReason = reason;
        // The orders are still found, because changeTour compares with the stored tour, which has
        // its stops. Each of them loses its tourId there.
        draft.stops = [];
        draft.stopDependencies = [];
      });
      return { tour };
    },
  };
}
