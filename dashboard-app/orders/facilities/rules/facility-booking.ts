/*
 * Turns bookings into what the screens need: a status key, lanes, the actions on offer, the reason
 * for a failure, the expiry of a link and the length of a slot. Nothing here calls the platform or
 * reads the clock; the current time is passed in. Both status maps fall back to requested for a
 * status they do not list, whereas facilityBookingActions offers nothing for one it does not name.
 */
import { timestampDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { Code, ConnectError } from "@connectrpc/connect";
import { refusedFor } from "#app/runtime";
import { type Facility, type FacilityBooking, FacilityBookingStatus } from "#sdk/gen/facilities/v1/facilities_pb";

const { REQUESTED, CONFIRMED, WAITLISTED, CHECKED_IN, IN_SERVICE, COMPLETED, CANCELLED, REJECTED, NO_SHOW } =
  FacilityBookingStatus;

const statusKeys = new Map<FacilityBookingStatus, Exclude<FacilityBookingStatusKey, "requested">>([
  [CONFIRMED, "confirmed"],
  [WAITLISTED, "waitlisted"],
  [CHECKED_IN, "checkedIn"],
  [IN_SERVICE, "inService"],
  [COMPLETED, "completed"],
  [CANCELLED, "cancelled"],
  [REJECTED, "rejected"],
  [NO_SHOW, "noShow"],
]);

export type FacilityBookingStatusKey =
  | "requested"
  | "confirmed"
  | "waitlisted"
  | "checkedIn"
  | "inService"
  | "completed"
  | "cancelled"
  | "rejected"
  | "noShow";

export const facilityBookingStatusKey = (status: FacilityBookingStatus): FacilityBookingStatusKey =>
  statusKeys.get(status) ?? "requested";

export const FACILITY_LANES = ["requested", "planned", "arrived", "inService", "done"] as const;
export type FacilityLane = (typeof FACILITY_LANES)[number];

/**
 * REQUESTED and WAITLISTED are not listed and so land in the requested lane, as would a status
 * that is added later.
 */
const laneOfStatus = new Map<FacilityBookingStatus, FacilityLane>([
  [CONFIRMED, "planned"],
  [CHECKED_IN, "arrived"],
  [IN_SERVICE, "inService"],
  ...[COMPLETED, CANCELLED, REJECTED, NO_SHOW].map((status) => [status, "done"] as const),
]);

/** The bookings of a day by what the people at the docks do with them next, the earliest first. */
export function facilityLanes(bookings: readonly FacilityBooking[]): Record<FacilityLane, FacilityBooking[]> {
  const lanes: Record<FacilityLane, FacilityBooking[]> = {
    requested: [],
    planned: [],
    arrived: [],
    inService: [],
    done: [],
  };
  // A booking without a start counts as 0 and so comes first in its lane.
  const startOf = ({ scheduledStart }: FacilityBooking) => (scheduledStart ? timestampMs(scheduledStart) : 0);
  // Sorts a copy, as sort would reorder the caller's array. Pushing in that order leaves each lane
  // sorted too.
  for (const booking of [...bookings].sort((a, b) => startOf(a) - startOf(b))) {
    lanes[laneOfStatus.get(booking.status) ?? "requested"].push(booking);
  }
  return lanes;
}

export type FacilityAction =
  "confirm" | "reject" | "cancel" | "reschedule" | "startService" | "complete" | "noShow" | "revokeLink";

export type FacilityBookingActions = { primary: FacilityAction[]; menu: FacilityAction[]; arrivalLink: boolean };

/**
 * With a start at 10:00 and 15 minutes of grace this is 10:15, and noShow is offered from just
 * after that. Without a start it is 0, for which noShow is never offered.
 */
const noShowMs = ({ scheduledStart }: FacilityBooking, graceMinutes: number) =>
  scheduledStart ? timestampMs(scheduledStart) + graceMinutes * 60_000 : 0;

/** What can be done with a booking now. A truck counts as missing once its grace period is over. */
export function facilityBookingActions(booking: FacilityBooking, now: Date, graceMinutes = 0): FacilityBookingActions {
  const actions = (primary: FacilityAction[], menu: FacilityAction[] = []) => ({ primary, menu, arrivalLink: false });
  switch (booking.status) {
    case REQUESTED:
    case WAITLISTED:
      return actions(["confirm", "reject"]);
    case CONFIRMED: {
      const missingMs = noShowMs(booking, graceMinutes);
      return {
        primary: missingMs > 0 && missingMs < now.getTime() ? ["noShow"] : [],
        menu: [
          "reschedule",
          "startService",
          ...(booking.arrivalGrantExpiresAt ? (["revokeLink"] as const) : []),
          "cancel",
        ],
        arrivalLink: true,
      };
    }
    case CHECKED_IN:
      return actions(["startService"], ["complete"]);
    case IN_SERVICE:
      return actions(["complete"]);
    default:
      return actions([]);
  }
}

/** Why a booking stays as it was. Mostly somebody else was faster. */
export function bookingFailure(failure: unknown): "slotTaken" | "bookingChanged" | "updateFailed" {
  const error = ConnectError.from(failure);
  // Asked before the code, since a taken slot has its own message whatever code it came with. An
  // ordinary error gets the code Unknown and ends as updateFailed.
  if (refusedFor(error, "FACILITY_SLOT_UNAVAILABLE")) return "slotTaken";
  return [Code.Aborted, Code.FailedPrecondition].includes(error.code) ? "bookingChanged" : "updateFailed";
}

const LINK_LIFE_AFTER_SLOT_MS = 24 * 3_600_000;

/** How long a driver's link works; nothing when it would have run out already. */
export function arrivalGrantExpiry({ scheduledEnd }: FacilityBooking, now: Date): Date | null {
  if (!scheduledEnd) return null;
  const expiry = new Date(timestampMs(scheduledEnd) + LINK_LIFE_AFTER_SLOT_MS);
  // A slot that ends on Monday at 10:00 UTC gives Tuesday at 10:00 UTC; from that very moment on
  // the result is null.
  return expiry > now ? expiry : null;
}

const USUAL_SLOT_MINUTES = 30;

export function bookingMinutes(booking: FacilityBooking | undefined): number {
  if (!booking?.scheduledStart || !booking.scheduledEnd) return USUAL_SLOT_MINUTES;
  // Rounds to whole minutes: a slot of 44 minutes and 40 seconds gives 45.
  return Math.round((timestampMs(booking.scheduledEnd) - timestampMs(booking.scheduledStart)) / 60_000);
}

export const bookingStart = ({ scheduledStart }: FacilityBooking): Date | undefined =>
  scheduledStart && timestampDate(scheduledStart);

/**
 * Takes || and not ??, so that a label or an address of nothing but blanks gives way too, down to
 * the id.
 */
export const facilityLabel = ({ id, label, location }: Facility): string =>
  label.trim() || location?.address.trim() || id;
