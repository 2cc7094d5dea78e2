import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import {
  FacilityBookingMode,
  FacilityBookingSchema,
  FacilityBookingStatus,
  FacilityFlowDirection,
  FacilitySchema,
} from "#sdk/gen/facilities/v1/facilities_pb";
import { addMinutes } from "./days";
import { locationOf, type SeedWorld } from "./order-builder";
import { BERGMANN_SITES, ownPlaceId } from "./sites";

const WEEKDAYS = [1, 2, 3, 4, 5];

/** The two sites of the business, with their docks and the slots of its coming orders. */
export function seedFacilities({ store }: SeedWorld): void {
  for (const [index, site] of BERGMANN_SITES.entries()) {
    const id = `facility-bergmann-${index + 1}`;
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

  const coming = store.orders.list("org-bergmann").filter(({ status }) => status === OrderStatus.PENDING);
  for (const order of coming.slice(0, 4)) {
    const site = BERGMANN_SITES.findIndex((entry) => locationOf(entry).address === order.pickup?.address) + 1;
    const start = new Date(order.scheduledTime);
    const booking = create(FacilityBookingSchema, {
      id: `booking-${order.id}`,
      version: 1n,
      facilityId: `facility-bergmann-${site}`,
      capacityPoolId: `facility-bergmann-${site}-docks`,
      status: site === 1 ? FacilityBookingStatus.CONFIRMED : FacilityBookingStatus.REQUESTED,
      scheduledStart: timestampFromDate(start),
      scheduledEnd: timestampFromDate(addMinutes(start, 30)),
      orderId: order.id,
      waypointId: order.routeWaypoints[0]?.waypointId,
      direction: FacilityFlowDirection.OUTBOUND,
    });
    store.facilityBookings.put(booking.id, booking, booking.facilityId);
  }
}
