/*
 * Books, moves and cancels dock slots for the stops of orders, and works out how much of a pool is
 * still free. A booking is checked against its pool and the bookings that overlap it, is then
 * stored, and its times are written into the order as a fixed window of the stop. Later changes go
 * through changeBooking, which counts the version up. Cancelling and moving take the grants of a
 * booking along, and both reach only bookings whose trucks are still expected.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { type Timestamp, timestampDate, timestampFromMs, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code } from "@connectrpc/connect";
import {
  type Facility,
  type FacilityBooking,
  FacilityBookingMode,
  FacilityBookingSchema,
  FacilityBookingStatus,
  type FacilityCapacityPool,
  FacilityFlowDirection,
} from "#sdk/gen/facilities/v1/facilities_pb";
import {
  type FacilityBookingIntent,
  type Order,
  type OrderWaypoint,
  TimeWindowType,
  WaypointKind,
} from "#sdk/gen/orders/v1/order_pb";
import type { Caller } from "../auth/caller";
import type { Backend } from "../backend";
import { findWaypoint, isLoadingStop } from "../orders/order-route";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { moveGrants, revokeGrants } from "./arrivals";

/**
 * Bookings in these states take up no capacity. A waitlisted one is among them, yet openSlots
 * still returns it, so it is cancelled or moved together with its order.
 */
const ENDED = [FacilityBookingStatus.CANCELLED, FacilityBookingStatus.REJECTED, FacilityBookingStatus.WAITLISTED];

export function findPool(
  { store }: Backend,
  facilityId: string,
  poolId: string,
): { facility: Facility; pool: FacilityCapacityPool } {
  const facility = store.facilities.get(facilityId);
  // An unknown site, an archived one and a missing or inactive pool all end in the same refusal,
  // so a caller can't tell them apart.
  const pool = facility?.capacityPools.find(({ id, active }) => active && id === poolId);
  if (!facility || facility.archived || !pool) throw notFound("site");
  return { facility, pool };
}

/** How many more trucks fit into a time. */
export function freeCapacity(
  { store }: Backend,
  facilityId: string,
  pool: FacilityCapacityPool,
  from: Date,
  to: Date,
  movedBookingId = "",
) {
  const taken = store.facilityBookings.list(facilityId).filter((booking) => {
    // A booking that is being moved must not stand in its own way: shifted by half an hour, a slot
    // of one hour would still overlap its old time.
    if (booking.id === movedBookingId) return false;
    if (booking.capacityPoolId !== pool.id || ENDED.includes(booking.status)) return false;
    const { scheduledStart, scheduledEnd } = booking;
    // Both comparisons are strict, so slots that only touch don't collide: a booking until 10:00
    // leaves a slot from 10:00 free.
    return (
      !!scheduledStart && !!scheduledEnd && timestampDate(scheduledStart) < to && timestampDate(scheduledEnd) > from
    );
  });
  // More bookings than places can overlap a time, such as three in a pool for two; that gives 0
  // and not -1, which the check in bookSlot relies on.
  return Math.max(0, pool.concurrentCapacity - taken.length);
}

/** Books a slot for one stop of an order; the slot becomes the time window of the stop. */
export function bookSlot(
  backend: Backend,
  caller: Caller,
  order: Order,
  stop: { waypointId?: string; index?: number },
  slot: { facilityId: string; capacityPoolId: string; start?: Timestamp; end?: Timestamp },
): FacilityBooking {
  const { facility, pool } = findPool(backend, slot.facilityId, slot.capacityPoolId);
  const waypoint = findWaypoint(order, stop);
  if (!waypoint || !slot.start || !slot.end) throw invalid("stop and times are needed");
  const [from, to] = [timestampDate(slot.start), timestampDate(slot.end)];
  if (to <= from) throw invalid("the slot ends before it begins");
  // Checked before the order is changed or a booking is stored, so a refusal here leaves both as
  // they were.
  if (freeCapacity(backend, facility.id, pool, from, to) === 0) {
    throw refusal(Code.FailedPrecondition, "FACILITY_SLOT_UNAVAILABLE", "the slot is taken");
  }
  // A slot that waits for review starts as requested. It counts as taken in freeCapacity just like
  // a confirmed one, so nobody else gets the place in the meantime.
  const needsReview = pool.bookingMode === FacilityBookingMode.REVIEW_REQUIRED;
  const isLoading = isLoadingStop(order, waypoint);
  const booking = create(FacilityBookingSchema, {
    id: randomUUID(),
    version: 1n,
    facilityId: facility.id,
    capacityPoolId: pool.id,
    status: needsReview ? FacilityBookingStatus.REQUESTED : FacilityBookingStatus.CONFIRMED,
    scheduledStart: slot.start,
    scheduledEnd: slot.end,
    orderId: order.id,
    orderReference: order.internalReference,
    waypointId: waypoint.waypointId,
    direction: isLoading ? FacilityFlowDirection.OUTBOUND : FacilityFlowDirection.INBOUND,
    carrierName: caller.organizationType === "fleet" ? caller.organizationName : "",
  });
  // Changes the passed order object itself; only the booking is put into the store by this
  // function.
  setStopWindow(order, waypoint, slot.start, slot.end);
  return backend.store.facilityBookings.put(booking.id, booking, facility.id);
}

/** The slot at the dock decides when the stop is served. */
export function setStopWindow(order: Order, waypoint: OrderWaypoint, start: Timestamp, end: Timestamp): void {
  // Only a pickup moves the order's own time. With several pickups, the one set last decides.
  if (waypoint.kind === WaypointKind.PICKUP) order.scheduledTime = timestampDate(start).toISOString();
  // The earlier window of the same stop is dropped, so that booking or moving it again doesn't
  // leave two windows for one stop.
  const others = order.waypointTimeWindows.filter((window) => window.waypoint?.index !== waypoint.index);
  order.waypointTimeWindows = [
    ...others,
    {
      $typeName: "orders.v1.OrderWaypointTimeWindow",
      waypoint,
      timeWindow: { $typeName: "common.v1.TimeWindow", start, end },
      windowType: TimeWindowType.HARD,
    },
  ];
}

/** The slots that were chosen together with a new order. */
export function bookFacilitySlots(
  backend: Backend,
  caller: Caller,
  order: Order,
  intents: readonly FacilityBookingIntent[],
): void {
  for (const { waypointIndex, facilityId, capacityPoolId, requestedStart, requestedEnd } of intents) {
    const slot = { facilityId, capacityPoolId, start: requestedStart, end: requestedEnd };
    bookSlot(backend, caller, order, { index: waypointIndex }, slot);
  }
}

/**
 * Searches the bookings of all sites, since an order's stops can lie at different ones. Undefined
 * when the stop has no booking that still counts.
 */
export const stopBooking = ({ store }: Backend, orderId: string, waypointId: string) =>
  store.facilityBookings
    .list()
    .find(
      (booking) => booking.orderId === orderId && booking.waypointId === waypointId && !ENDED.includes(booking.status),
    );

export function changeBooking({ store }: Backend, booking: FacilityBooking, change: Partial<FacilityBooking>) {
  // The version is assigned last, so it wins over one inside the change: 3n becomes 4n. The
  // booking object is changed in place, and whoever holds it sees the new values.
  Object.assign(booking, change, { version: booking.version + 1n });
  return store.facilityBookings.put(booking.id, booking, booking.facilityId);
}

/** The slots of an order whose trucks have not come yet. */
function openSlots({ store }: Backend, { id }: Order): FacilityBooking[] {
  const { REQUESTED, WAITLISTED, CONFIRMED } = FacilityBookingStatus;
  return store.facilityBookings
    .list()
    .filter(({ orderId, status }) => orderId === id && [REQUESTED, WAITLISTED, CONFIRMED].includes(status));
}

/** Gives the docks free that were booked for an order, or some of them. Trucks that stand there are let out by the site. */
export function giveDocksFree(backend: Backend, order: Order, isMeant = (_: FacilityBooking) => true): void {
  // The filtered list is complete before the first booking is cancelled, so the changed states
  // don't disturb the loop.
  for (const booking of openSlots(backend, order).filter(isMeant)) {
    revokeGrants(backend, booking);
    changeBooking(backend, booking, { status: FacilityBookingStatus.CANCELLED });
  }
}

/** Moves a slot, with the links that were given out for it. */
export function moveSlot(backend: Backend, booking: FacilityBooking, start: Timestamp, end: Timestamp) {
  // Must run before the change below, which overwrites the old end in place. An end that goes from
  // 10:00 to 11:30 moves the grants by 5,400,000 ms.
  if (booking.scheduledEnd) moveGrants(backend, booking, timestampMs(end) - timestampMs(booking.scheduledEnd));
  return changeBooking(backend, booking, { scheduledStart: start, scheduledEnd: end });
}

/** An order that is driven on another day takes its slots along. */
export function moveSlots(backend: Backend, order: Order, byMs: number): void {
  const later = (time: Timestamp) => timestampFromMs(timestampMs(time) + byMs);
  for (const booking of openSlots(backend, order)) {
    const { scheduledStart: start, scheduledEnd: end } = booking;
    // A booking without both times has nothing to shift and stays as it is. A negative byMs moves
    // slots to an earlier time.
    if (start && end) moveSlot(backend, booking, later(start), later(end));
  }
}
