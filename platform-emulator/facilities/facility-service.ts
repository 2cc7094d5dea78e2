/*
 * Puts the facility service together from the methods for setup, the day at the site and the gate,
 * and adds those by which slots are found and booked for the stops of an order. A booking made
 * here by `bookOrderStop` is what the day and gate methods work on later. Orders are looked up
 * with `findOrder` for the caller before their bookings are touched.
 */
import { timestampDate, timestampFromDate } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import type { FacilityService } from "#sdk/gen/facilities/v1/facilities_pb";
import type { Backend } from "../backend";
import { byCaller, changeOrder, findOrder } from "../orders/order-changes";
import { callerOf } from "../rpc/caller-context";
import { invalid } from "../rpc/refusal";
import { arrivalMethods } from "./arrivals";
import { facilityDayMethods } from "./facility-day";
import { facilitySetupMethods } from "./facility-setup";
import { facilitySlots } from "./opening-hours";
import { bookSlot, findPool, freeCapacity, stopBooking } from "./slots";

/** Loading sites: how they are set up, who has booked a dock there, and who is at the gate. */
export function facilityMethods(backend: Backend): Partial<ServiceImpl<typeof FacilityService>> {
  // With spreads, a later method of the same name would silently replace an earlier one, so names
  // must differ between the groups.
  return {
    ...facilitySetupMethods(backend),
    ...facilityDayMethods(backend),
    ...arrivalMethods(backend),

    listFacilities: ({ includeArchived }, context) => {
      const facilities = backend.store.facilities.list(callerOf(context).organizationId);
      return { facilities: facilities.filter(({ archived }) => includeArchived || !archived) };
    },

    recommendOrderStopSlots: ({ facilityId, capacityPoolId, rangeStart, rangeEnd, limit }) => {
      if (!rangeStart || !rangeEnd) throw invalid("a range is needed");
      const { facility, pool } = findPool(backend, facilityId, capacityPoolId);
      const now = backend.clock.now();
      // Slots that have begun are dropped before capacity is worked out, and full ones after it.
      // The limit is applied last, so it counts slots that can be booked; a limit of 0 means 50.
      const slots = facilitySlots(facility, pool, timestampDate(rangeStart), timestampDate(rangeEnd))
        .filter(({ start }) => start > now)
        .map(({ start, end }) => ({
          start: timestampFromDate(start),
          end: timestampFromDate(end),
          remainingCapacity: freeCapacity(backend, facility.id, pool, start, end),
        }))
        .filter(({ remainingCapacity }) => remainingCapacity > 0);
      return { slots: slots.slice(0, limit || 50) };
    },

    bookOrderStop: (request, context) => {
      const caller = callerOf(context);
      const order = findOrder(backend, caller, request.orderId);
      // The callback of `changeOrder` returns happenings, so the booking is carried out through
      // this variable. That relies on the callback having run by the time `changeOrder` returns.
      let booking: ReturnType<typeof bookSlot> | undefined;
      changeOrder(backend, order, "", (draft) => {
        booking = bookSlot(backend, caller, draft, { waypointId: request.waypointId }, request);
        return [{ actor: byCaller(caller) }];
      });
      return { booking };
    },

    getOrderStopBooking: ({ orderId, waypointId }, context) => {
      const order = findOrder(backend, callerOf(context), orderId);
      return { booking: stopBooking(backend, order.id, waypointId) };
    },
  };
}
