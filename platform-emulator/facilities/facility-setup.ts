/*
 * Creates, changes and archives sites and their capacity pools, and offers `ownFacility`, the
 * check by which other modules reach a site on behalf of a caller. Each method checks permission,
 * ownership and input first and writes last, so a refused request stores nothing. Sites and pools
 * carry separate versions, which are compared with what the caller last saw before an existing one
 * is changed.
 */
import { randomUUID } from "node:crypto";
import { create } from "@bufbuild/protobuf";
import { timestampDate } from "@bufbuild/protobuf/wkt";
import { Code, type HandlerContext, type ServiceImpl } from "@connectrpc/connect";
import type { Permission } from "#auth-config";
import {
  type Facility,
  type FacilityBooking,
  FacilityBookingStatus,
  type FacilityCapacityPool,
  FacilityCapacityPoolSchema,
  type FacilityOperatingWindow,
  FacilitySchema,
  type FacilityService,
} from "#sdk/gen/facilities/v1/facilities_pb";
import type { Backend } from "../backend";
import { callerWith } from "../rpc/caller-context";
import { assertCurrent, invalid, notFound, refusal } from "../rpc/refusal";

/** A site of the caller's own organization, which he may run. */
export function ownFacility(
  { store }: Backend,
  context: HandlerContext,
  facilityId: string,
  permission: Permission = "facilityOperations",
): Facility {
  // Permission comes first, so a caller without it learns nothing about the site. A site that is
  // missing, archived or of another organization then gives one and the same answer.
  const caller = callerWith(context, permission);
  const facility = store.facilities.get(facilityId);
  if (facility?.organizationId !== caller.organizationId || facility.archived) throw notFound("site");
  return facility;
}

type PoolSettings = Pick<FacilityCapacityPool, "concurrentCapacity" | "slotDurationMinutes" | "bufferMinutes">;

/**
 * Both ends of each range are allowed: a slot of 5 minutes passes, one of 4 does not, and a buffer
 * of 0 is fine.
 */
function assertPool({ concurrentCapacity, slotDurationMinutes, bufferMinutes }: PoolSettings): void {
  if (concurrentCapacity < 1 || concurrentCapacity > 1000) throw invalid("the capacity must lie between 1 and 1000");
  if (slotDurationMinutes < 5 || slotDurationMinutes > 1440) throw invalid("a slot takes 5 to 1440 minutes");
  if (bufferMinutes < 0 || bufferMinutes > 240) throw invalid("the buffer takes 0 to 240 minutes");
}

function assertHours(windows: readonly FacilityOperatingWindow[], timeZone: string): void {
  if (windows.length === 0) throw invalid("the site is never open");
  // Minutes are compared within one window, so hours across midnight, such as 1320 to 360, are
  // refused, and so is a window of no length.
  if (windows.some(({ startMinute, endMinute }) => startMinute >= endMinute))
    throw invalid("hours end before they begin");
  try {
    // The formatter is thrown away; its constructor throws a RangeError for a zone it does not
    // know.
    new Intl.DateTimeFormat("en", { timeZone });
  } catch {
    throw invalid("the time zone is not known");
  }
}

/** How a site and its docks are set up. */
export function facilitySetupMethods(backend: Backend): Partial<ServiceImpl<typeof FacilityService>> {
  const { store, clock } = backend;
  // `WAITLISTED` is left out below, so such a booking does not keep a site from being archived. A
  // truck that has checked in counts however late it is, while a confirmed booking for 10:00 to
  // 11:00 stops counting at 11:00.
  const { REQUESTED, CONFIRMED, CHECKED_IN, IN_SERVICE } = FacilityBookingStatus;
  /** Whether a truck stands there or is still to come. */
  const isExpected = ({ status, scheduledEnd }: FacilityBooking) =>
    [CHECKED_IN, IN_SERVICE].includes(status) ||
    ([REQUESTED, CONFIRMED].includes(status) && !!scheduledEnd && timestampDate(scheduledEnd) > clock.now());
  const save = (facility: Facility): Facility => {
    // A new site starts from the default 0n and is therefore stored with version 1n.
    facility.version += 1n;
    return store.facilities.put(facility.id, facility, facility.organizationId);
  };

  return {
    createFacility: (request, context) => {
      const { organizationId } = callerWith(context, "businessManagement");
      const place = store.crmPlaces.get(request.placeId);
      if (place?.organizationId !== organizationId) throw notFound("place");
      // A place may lack an address; the site then has no location.
      const address = store.crmAddresses.get(place.addressId);
      const id = randomUUID();
      // The request names no buffer, so the pool starts with the default of 0 minutes.
      const pool = create(FacilityCapacityPoolSchema, {
        id: randomUUID(),
        name: request.defaultPoolName,
        version: 1n,
        active: true,
        concurrentCapacity: request.defaultConcurrentCapacity,
        slotDurationMinutes: request.defaultSlotDurationMinutes,
        bookingMode: request.defaultBookingMode,
      });
      assertPool(pool);
      assertHours(request.operatingWindows, request.timeZone);
      // Label and location are copied from the place at this moment rather than looked up each
      // time.
      const facility = create(FacilitySchema, {
        id,
        organizationId,
        placeId: place.id,
        label: place.label,
        location: address && {
          address: address.formattedAddress,
          latitude: address.latitude,
          longitude: address.longitude,
        },
        timeZone: request.timeZone,
        arrivalGraceMinutes: request.arrivalGraceMinutes,
        operatingWindows: request.operatingWindows,
        capacityPools: [pool],
      });
      return { facility: save(facility) };
    },

    updateFacility: (request, context) => {
      const facility = ownFacility(backend, context, request.facilityId, "businessManagement");
      assertCurrent(request.expectedVersion, facility.version, "the site");
      assertHours(request.operatingWindows, request.timeZone);
      const { timeZone, operatingWindows, dateExceptions } = request;
      // Left out, the grace period stays as it is, while an explicit 0 is taken. Hours and date
      // exceptions are replaced as a whole, so an empty list of exceptions removes those there
      // were.
      const arrivalGraceMinutes = request.arrivalGraceMinutes ?? facility.arrivalGraceMinutes;
      return {
        facility: save(Object.assign(facility, { timeZone, operatingWindows, dateExceptions, arrivalGraceMinutes })),
      };
    },

    upsertCapacityPool: (request, context) => {
      const facility = ownFacility(backend, context, request.facilityId, "businessManagement");
      const held = facility.capacityPools.find(({ id }) => id === request.capacityPoolId);
      // No id means a new pool; an id that the site does not know is an error and not a wish for a
      // new one.
      if (request.capacityPoolId && !held) throw notFound("pool");
      if (held) assertCurrent(request.expectedVersion, held.version, "the pool");
      assertPool(request);
      // Docks are matched by name. With A and B known and B and C requested, B keeps its id, C
      // gets a new one and A stays on as inactive. If A is named again later, it returns with its
      // old id.
      const known = held?.resources ?? [];
      const pool = create(FacilityCapacityPoolSchema, {
        id: held?.id ?? randomUUID(),
        name: request.name,
        version: (held?.version ?? 0n) + 1n,
        active: request.active,
        concurrentCapacity: request.concurrentCapacity,
        slotDurationMinutes: request.slotDurationMinutes,
        bufferMinutes: request.bufferMinutes,
        bookingMode: request.bookingMode,
        // Docks keep their ids; bookings may name those that are gone.
        resources: [
          ...request.resourceNames.map((name) => ({
            id: known.find((dock) => dock.name === name)?.id ?? randomUUID(),
            name,
            active: true,
          })),
          ...known
            .filter(({ name }) => !request.resourceNames.includes(name))
            .map(({ id, name }) => ({ id, name, active: false })),
        ],
      });
      const others = facility.capacityPools.filter(({ id }) => id !== pool.id);
      // The pool just saved moves to the front, and the others keep their order.
      facility.capacityPools = [pool, ...others];
      // Stored without `save`, so the version of the site stays as it is and a change to a pool
      // does not make an open edit of the site stale.
      store.facilities.put(facility.id, facility, facility.organizationId);
      return { capacityPool: pool };
    },

    archiveFacility: ({ facilityId, expectedVersion }, context) => {
      const facility = ownFacility(backend, context, facilityId, "businessManagement");
      assertCurrent(expectedVersion, facility.version, "the site");
      if (store.facilityBookings.list(facility.id).some(isExpected)) {
        throw refusal(Code.FailedPrecondition, "FACILITY_BOOKING_STATE", "trucks are booked or still there");
      }
      // From here on `ownFacility` no longer finds the site, so it cannot be changed or archived
      // again through these methods.
      return { facility: save(Object.assign(facility, { archived: true })) };
    },
  };
}
