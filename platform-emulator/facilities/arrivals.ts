/*
 * Lets a driver see his booking and check in and out with nothing but a link.
 * `createArrivalAccessGrant` stores a grant under a random token; the other three methods turn
 * that token back into a booking through `bookingOf` and answer with a pass built by `passOf`.
 * Grants live in `store.values`, while the booking carries an expiry of its own for display.
 * `moveGrants` and `revokeGrants` therefore change both places, and leave saving the booking to
 * their caller.
 */
import { randomBytes } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampDate, timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, type ServiceImpl } from "@connectrpc/connect";
import {
  type FacilityArrivalPass,
  FacilityArrivalPassSchema,
  type FacilityBooking,
  type FacilityService,
  FacilityBookingStatus as Status,
  FacilityVisitStatus as VisitStatus,
} from "#sdk/gen/facilities/v1/facilities_pb";
import type { Backend } from "../backend";
import { invalid, notFound, refusal } from "../rpc/refusal";
import { ownFacility } from "./facility-setup";

/**
 * The token is part of the key and not of the value, so a link is found by one lookup, while
 * finding the links of a booking means going through all values.
 */
type Grant = { bookingId: string; expiresAt: string };
const PREFIX = "facilities/arrival-grant/";
const HOUR_MS = 3_600_000;

/**
 * Serves two ends: it translates the status for the pass, and a status that is missing here, such
 * as `REQUESTED` or `CANCELLED`, makes the link fail in `bookingOf`.
 */
const visitStatuses = new Map<Status, VisitStatus>([
  [Status.CONFIRMED, VisitStatus.CONFIRMED],
  [Status.CHECKED_IN, VisitStatus.CHECKED_IN],
  [Status.IN_SERVICE, VisitStatus.IN_SERVICE],
  [Status.COMPLETED, VisitStatus.COMPLETED],
]);

/** Links go on working for as long after the new slot as they did after the old one. */
export function moveGrants({ store }: Backend, booking: FacilityBooking, byMs: number): void {
  const later = (time: Date) => new Date(time.getTime() + byMs);
  for (const [key, value] of store.values) {
    const grant = value as Grant;
    // `store.values` holds other things too, and the cast checks nothing, so the prefix has to be
    // tested before `bookingId` is read.
    if (!key.startsWith(PREFIX) || grant.bookingId !== booking.id) continue;
    // A link good until Monday 18:00 is good until Tuesday 18:00 once its slot moves by 24 hours.
    store.values.set(key, { ...grant, expiresAt: later(new Date(grant.expiresAt)).toISOString() });
  }
  const { arrivalGrantExpiresAt: end } = booking;
  if (end) booking.arrivalGrantExpiresAt = timestampFromDate(later(timestampDate(end)));
}

/** Links that were given out for a booking stop working, except for who is inside already. */
export function revokeGrants({ store }: Backend, booking: FacilityBooking): void {
  for (const [key, value] of store.values) {
    if (key.startsWith(PREFIX) && (value as Grant).bookingId === booking.id) store.values.delete(key);
  }
  booking.arrivalGrantExpiresAt = undefined;
}

/** The links by which drivers report at the gate, without an account. */
export function arrivalMethods(backend: Backend): Partial<ServiceImpl<typeof FacilityService>> {
  const { store, clock } = backend;

  function bookingOf(accessToken: string): FacilityBooking {
    const grant = store.values.get(PREFIX + accessToken) as Grant | undefined;
    const booking = grant && store.facilityBookings.get(grant.bookingId);
    // An unknown token, an expired grant and a booking in the wrong status all get the same
    // answer. At the very instant of expiry the link still works.
    if (!booking || new Date(grant.expiresAt) < clock.now() || !visitStatuses.has(booking.status))
      throw notFound("link");
    return booking;
  }

  function passOf(booking: FacilityBooking): FacilityArrivalPass {
    const facility = store.facilities.get(booking.facilityId);
    const { scheduledStart, scheduledEnd } = booking;
    // A missing time stays missing. For a slot from 10:00 to 11:00 the pass shows check-in from
    // 09:00 to 12:00.
    const shifted = (time: typeof scheduledStart, byMs: number) =>
      time && timestampFromDate(new Date(timestampMs(time) + byMs));
    return create(FacilityArrivalPassSchema, {
      bookingId: booking.id,
      orderId: booking.orderId,
      facilityLabel: facility?.label,
      location: facility?.location,
      timeZone: facility?.timeZone,
      direction: booking.direction,
      status: visitStatuses.get(booking.status),
      scheduledStart,
      scheduledEnd,
      resourceName: booking.resourceName,
      licensePlate: booking.licensePlate,
      checkInOpensAt: shifted(scheduledStart, -HOUR_MS),
      checkInClosesAt: shifted(scheduledEnd, HOUR_MS),
      checkedInAt: booking.checkedInAt,
      completedAt: booking.completedAt,
    });
  }

  const put = (booking: FacilityBooking) => {
    // Each step at the gate raises the version, so site staff who still hold the older one can be
    // told that the booking has changed.
    booking.version += 1n;
    return { arrivalPass: passOf(store.facilityBookings.put(booking.id, booking, booking.facilityId)) };
  };

  return {
    createArrivalAccessGrant: ({ facilityId, bookingId, expiresAt }, context) => {
      const facility = ownFacility(backend, context, facilityId);
      const booking = store.facilityBookings.get(bookingId);
      // A booking that does not exist and one of another site are refused alike.
      if (booking?.facilityId !== facility.id) throw notFound("booking");
      if (!expiresAt || timestampDate(expiresAt) <= clock.now()) throw invalid("the link would have run out already");
      if (booking.status !== Status.CONFIRMED) {
        throw refusal(Code.FailedPrecondition, "FACILITY_BOOKING_STATE", "nobody is expected");
      }
      const accessToken = randomBytes(32).toString("base64url");
      store.values.set(PREFIX + accessToken, { bookingId, expiresAt: timestampDate(expiresAt).toISOString() });
      // Earlier links are not withdrawn; each keeps its own expiry, and the booking shows that of
      // the newest.
      booking.arrivalGrantExpiresAt = expiresAt;
      put(booking);
      return { accessToken };
    },

    getArrivalPass: ({ accessToken }) => ({ arrivalPass: passOf(bookingOf(accessToken)) }),

    checkInArrival: ({ accessToken, licensePlate }) => {
      const booking = bookingOf(accessToken);
      // The window is taken from the pass, so what the driver is shown and what is enforced cannot
      // drift apart. Without a start or an end, check-in stays closed.
      const { checkInOpensAt, checkInClosesAt } = passOf(booking);
      const now = clock.now();
      const isOpen =
        checkInOpensAt &&
        checkInClosesAt &&
        timestampDate(checkInOpensAt) <= now &&
        now <= timestampDate(checkInClosesAt);
      if (booking.status !== Status.CONFIRMED || !isOpen) {
        throw refusal(Code.FailedPrecondition, "FACILITY_CHECK_IN_CLOSED", "checking in is not possible now");
      }
      booking.status = Status.CHECKED_IN;
      booking.checkedInAt = timestampFromDate(now);
      booking.licensePlate = licensePlate.trim();
      return put(booking);
    },

    checkOutArrival: ({ accessToken }) => {
      const booking = bookingOf(accessToken);
      // Checking out works without `IN_SERVICE`, since the site may never have recorded the start.
      // Afterwards the link still shows the completed visit until it expires.
      if (booking.status !== Status.CHECKED_IN && booking.status !== Status.IN_SERVICE) {
        throw refusal(Code.FailedPrecondition, "FACILITY_BOOKING_STATE", "nobody is there");
      }
      booking.status = Status.COMPLETED;
      booking.completedAt = timestampFromDate(clock.now());
      return put(booking);
    },
  };
}
