/*
 * Gives the people at a site the bookings of a range and the actions on each: decide, record the
 * visit, assign a dock, move the slot, withdraw links. Every action on a booking starts with
 * `findBooking`, which checks the site, the ownership and the version. Decisions and visits then
 * look up a `Step` in a table and go through `take`, which refuses a wrong starting status before
 * it changes anything. Where a slot is given up or moved, the time window of the order is adjusted
 * before the booking itself is saved.
 */
import { timestampDate, timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import {
  FacilityBookingDecision as Decision,
  type FacilityBooking,
  type FacilityService,
  FacilityBookingStatus as Status,
  FacilityVisitAction as VisitAction,
} from "#sdk/gen/facilities/v1/facilities_pb";
import type { OrderWaypointTimeWindow } from "#sdk/gen/orders/v1/order_pb";
import type { Backend } from "../backend";
import { changeOrder } from "../orders/order-changes";
import { findWaypoint } from "../orders/order-route";
import { assertCurrent, invalid, notFound, refusal } from "../rpc/refusal";
import { revokeGrants } from "./arrivals";
import { ownFacility } from "./facility-setup";
import { changeBooking, findPool, freeCapacity, moveSlot, setStopWindow } from "./slots";

/**
 * A step may be taken from the statuses in `from` and from no others; repeating one is refused, as
 * its target is not among them.
 */
type Step = { from: readonly Status[]; to: Status };

/**
 * A waitlisted booking can still be confirmed, rejected or cancelled, but a confirmed one can no
 * longer be rejected, just cancelled. Once a truck has checked in, no decision applies.
 */
const decisions = new Map<Decision, Step>([
  [Decision.CONFIRM, { from: [Status.REQUESTED, Status.WAITLISTED], to: Status.CONFIRMED }],
  [Decision.WAITLIST, { from: [Status.REQUESTED], to: Status.WAITLISTED }],
  [Decision.REJECT, { from: [Status.REQUESTED, Status.WAITLISTED], to: Status.REJECTED }],
  [Decision.CANCEL, { from: [Status.REQUESTED, Status.WAITLISTED, Status.CONFIRMED], to: Status.CANCELLED }],
]);

/**
 * Service may start from `CONFIRMED`, so a driver who never used his link does not hold up the
 * dock. `COMPLETE` needs him to have arrived, and `NO_SHOW` needs that he has not.
 */
const visitSteps = new Map<VisitAction, Step>([
  [VisitAction.START_SERVICE, { from: [Status.CONFIRMED, Status.CHECKED_IN], to: Status.IN_SERVICE }],
  [VisitAction.COMPLETE, { from: [Status.CHECKED_IN, Status.IN_SERVICE], to: Status.COMPLETED }],
  [VisitAction.NO_SHOW, { from: [Status.CONFIRMED], to: Status.NO_SHOW }],
]);

/** The bookings of a day, and what the people at the site do with them. */
export function facilityDayMethods(backend: Backend): Partial<ServiceImpl<typeof FacilityService>> {
  const { store, clock } = backend;

  type BookingRequest = { facilityId: string; bookingId: string; expectedVersion?: bigint };
  function findBooking(context: HandlerContext, request: BookingRequest): FacilityBooking {
    const facility = ownFacility(backend, context, request.facilityId);
    const booking = store.facilityBookings.get(request.bookingId);
    if (booking?.facilityId !== facility.id) throw notFound("booking");
    // A request that names no version passes 0n.
    assertCurrent(request.expectedVersion ?? 0n, booking.version, "the booking");
    return booking;
  }

  // `step` is undefined when the request names an action that its table does not hold.
  function take(booking: FacilityBooking, step: Step | undefined, change: Partial<FacilityBooking> = {}) {
    if (!step) throw invalid("nothing to do is named");
    if (!step.from.includes(booking.status)) {
      throw refusal(Code.FailedPrecondition, "FACILITY_BOOKING_STATE", "the booking has moved on");
    }
    // Who is not expected any more needs no way in.
    if ([Status.REJECTED, Status.CANCELLED, Status.NO_SHOW].includes(step.to)) revokeGrants(backend, booking);
    // A no-show loses his links above, but the window of the order stays as it was.
    if ([Status.REJECTED, Status.CANCELLED].includes(step.to)) giveStopFree(booking);
    return { booking: changeBooking(backend, booking, { ...change, status: step.to }) };
  }

  /** Without its slot, the order promises no time at the site. */
  function giveStopFree({ orderId, waypointId, scheduledStart }: FacilityBooking): void {
    const order = store.orders.get(orderId);
    // The start is compared as well as the stop: if the window has been set to another time since,
    // it is no longer this slot and must stay.
    const isSlot = ({ waypoint, timeWindow }: OrderWaypointTimeWindow) =>
      waypoint?.waypointId === waypointId && timeWindow?.start?.seconds === scheduledStart?.seconds;
    // Without a matching window the order is left alone, and no empty change goes through
    // `changeOrder`.
    if (!order?.waypointTimeWindows.some(isSlot)) return;
    changeOrder(backend, order, "", (draft) => {
      draft.waypointTimeWindows = draft.waypointTimeWindows.filter((window) => !isSlot(window));
      return undefined;
    });
  }

  return {
    listDaySchedule: ({ facilityId, rangeStart, rangeEnd }, context) => {
      if (!rangeStart || !rangeEnd) throw invalid("a range is needed");
      const facility = ownFacility(backend, context, facilityId);
      // The start counts and the end does not, so a booking at midnight belongs to one day and not
      // to both. A booking that began before the range is left out even if it reaches into it.
      const [from, to] = [timestampMs(rangeStart), timestampMs(rangeEnd)];
      const startOf = ({ scheduledStart }: FacilityBooking) => (scheduledStart ? timestampMs(scheduledStart) : 0);
      const bookings = store.facilityBookings
        .list(facility.id)
        .filter((booking) => startOf(booking) >= from && startOf(booking) < to)
        .sort((one, other) => startOf(one) - startOf(other));
      return { facility, bookings };
    },

    reviewOrderStopBooking: (request, context) => take(findBooking(context, request), decisions.get(request.decision)),

    transitionBookingVisit: (request, context) => {
      const now = timestampFromDate(clock.now());
      // `NO_SHOW` has no time of its own and passes an empty change below.
      const change = {
        [VisitAction.START_SERVICE]: { serviceStartedAt: now },
        [VisitAction.COMPLETE]: { completedAt: now },
      };
      const { action } = request;
      return take(
        findBooking(context, request),
        visitSteps.get(action),
        action === VisitAction.START_SERVICE || action === VisitAction.COMPLETE ? change[action] : {},
      );
    },

    assignBookingResource: (request, context) => {
      const booking = findBooking(context, request);
      const { pool } = findPool(backend, booking.facilityId, booking.capacityPoolId);
      // An inactive dock cannot be chosen. An empty id finds none and is let through on the next
      // line, which takes the booking off its dock.
      const dock = pool.resources.find(({ id, active }) => active && id === request.resourceId);
      if (request.resourceId && !dock) throw notFound("dock");
      return {
        booking: changeBooking(backend, booking, { resourceId: dock?.id ?? "", resourceName: dock?.name ?? "" }),
      };
    },

    rescheduleOrderStopBooking: (request, context) => {
      const booking = findBooking(context, request);
      const { start, end } = request;
      if (!start || !end || timestampMs(end) <= timestampMs(start)) throw invalid("start and end are needed");
      const { pool } = findPool(backend, booking.facilityId, booking.capacityPoolId);
      const [from, to] = [timestampDate(start), timestampDate(end)];
      // Asked before anything is written, so a refusal leaves the order and the booking as they
      // were.
      if (freeCapacity(backend, booking.facilityId, pool, from, to, booking.id) === 0) {
        throw refusal(Code.FailedPrecondition, "FACILITY_SLOT_UNAVAILABLE", "the slot is taken");
      }
      const order = store.orders.get(booking.orderId);
      const waypoint = order && findWaypoint(order, { waypointId: booking.waypointId });
      // A booking whose order or stop cannot be found is still moved; there is just no window to
      // set.
      if (waypoint) {
        changeOrder(backend, order, "", (draft) => {
          setStopWindow(draft, waypoint, start, end);
          return undefined;
        });
      }
      return { booking: moveSlot(backend, booking, start, end) };
    },

    revokeArrivalAccessGrants: (request, context) => {
      const booking = findBooking(context, request);
      revokeGrants(backend, booking);
      // The empty change is there to save the expiry that `revokeGrants` cleared on the booking.
      return { booking: changeBooking(backend, booking, {}) };
    },
  };
}
