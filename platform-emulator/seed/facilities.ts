/*
 * Sets up a facility for each site of the business customer and books dock slots there for its
 * orders. Orders and sites must agree on the address text, because an order finds its facility by
 * comparing its pickup address with that of each site. The orders are read from the store, so they
 * must be there before this runs. The status of an order decides whether its slot is planned,
 * checked in or completed.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  type FacilityBooking,
  FacilityBookingMode,
  FacilityBookingSchema,
  FacilityBookingStatus,
  FacilityFlowDirection,
  FacilitySchema,
} from "#sdk/gen/facilities/v1/facilities_pb";
import type { Order } from "#sdk/gen/orders/v1/order_pb";
import { addMinutes } from "./days";
import { locationOf, type SeedWorld } from "./order-builder";
import { BERGMANN_SITES, ownPlaceId } from "./sites";

const WEEKDAYS = [1, 2, 3, 4, 5];

/** The two sites of the business, with their docks and the slots of its coming orders. */
export function seedFacilities({ store }: SeedWorld): void {
  for (const [index, site] of BERGMANN_SITES.entries()) {
    const id = `facility-bergmann-${index + 1}`;
    // `bookingOf` repeats these counts and names, three gates at the first site and one ramp at
    // the other, so both places must change together.
    const docks = index === 0 ? ["Tor 1", "Tor 2", "Tor 3"] : ["Rampe"];
    const facility = create(FacilitySchema, {
      id,
      version: 1n,
      organizationId: "org-bergmann",
      placeId: ownPlaceId("org-bergmann", site),
      label: site.name,
      location: locationOf(site),
      timeZone: "Europe/Berlin",
      arrivalGraceMinutes: 15,
      operatingWindows: WEEKDAYS.map((weekday) => ({ weekday, startMinute: 6 * 60, endMinute: 18 * 60 })),
      capacityPools: [
        {
          id: `${id}-docks`,
          name: index === 0 ? "Warenausgang" : "Studio",
          version: 1n,
          active: true,
          concurrentCapacity: docks.length,
          slotDurationMinutes: 30,
          bookingMode: index === 0 ? FacilityBookingMode.AUTO_CONFIRM : FacilityBookingMode.REVIEW_REQUIRED,
          resources: docks.map((name, dock) => ({ id: `${id}-dock-${dock + 1}`, name, active: true })),
        },
      ],
    });
    store.facilities.put(id, facility, "org-bergmann");
  }

  const orders = store.orders.list("org-bergmann").filter(({ status }) => status !== OrderStatus.CANCELLED);
  // At most four pending orders get a slot.
  const coming = orders.filter(({ status }) => status === OrderStatus.PENDING).slice(0, 4);
  for (const [index, order] of [
    ...orders.filter((other) => other.status !== OrderStatus.PENDING),
    ...coming,
  ].entries()) {
    // `findIndex` gives -1 without a match, so 0 means that the pickup is at neither site and no
    // slot is booked. Otherwise the number equals the one in the facility's id.
    const site = BERGMANN_SITES.findIndex((entry) => locationOf(entry).address === order.pickup?.address) + 1;
    if (site > 0)
      store.facilityBookings.put(`booking-${order.id}`, bookingOf(order, site, index), `facility-bergmann-${site}`);
  }
}

const HALF_HOUR_MS = 30 * 60_000;

/** What has left the site is done, what is on its way there waits at the dock. */
function bookingOf(order: Order, site: number, index: number): FacilityBooking {
  // Rounds down to the half hour, the length of a slot: 10:47 becomes 10:30. Orders still to come
  // keep their exact time instead.
  const start = new Date(Math.floor(Date.parse(order.scheduledTime) / HALF_HOUR_MS) * HALF_HOUR_MS);
  const isComing = order.status === OrderStatus.PENDING;
  const isThere = order.status === OrderStatus.ACCEPTED;
  const planned = site === 1 ? FacilityBookingStatus.CONFIRMED : FacilityBookingStatus.REQUESTED;
  // Also computed for pending orders, where it means nothing, hence the extra `isComing` check
  // before the completion times are set.
  const came = isThere ? FacilityBookingStatus.CHECKED_IN : FacilityBookingStatus.COMPLETED;
  // Every fifth truck is late.
  const checkedInAt = addMinutes(start, index % 5 === 4 ? 25 : (index % 3) * 4 - 5);
  const docks = site === 1 ? 3 : 1;
  // Takes the docks in turn: at the first site index 4 gives dock 2, at the other it is always
  // dock 1.
  const dock = (index % docks) + 1;
  // Plate, dock and check-in are left out until the truck has come. A completed visit begins
  // service 8 minutes after the check-in and ends 20 minutes later.
  return create(FacilityBookingSchema, {
    id: `booking-${order.id}`,
    version: 1n,
    facilityId: `facility-bergmann-${site}`,
    capacityPoolId: `facility-bergmann-${site}-docks`,
    status: isComing ? planned : came,
    scheduledStart: timestampFromDate(isComing ? new Date(order.scheduledTime) : start),
    scheduledEnd: timestampFromDate(addMinutes(isComing ? new Date(order.scheduledTime) : start, 30)),
    orderId: order.id,
    orderReference: order.internalReference,
    waypointId: order.routeWaypoints[0]?.waypointId,
    direction: FacilityFlowDirection.OUTBOUND,
    ...(!isComing && {
      licensePlate: `K-RT ${200 + ((index * 37) % 700)}`,
      checkedInAt: timestampFromDate(checkedInAt),
      resourceId: `facility-bergmann-${site}-dock-${dock}`,
      resourceName: site === 1 ? `Tor ${dock}` : "Rampe",
    }),
    ...(came === FacilityBookingStatus.COMPLETED &&
      !isComing && {
        serviceStartedAt: timestampFromDate(addMinutes(checkedInAt, 8)),
        completedAt: timestampFromDate(addMinutes(checkedInAt, 28)),
      }),
  });
}
