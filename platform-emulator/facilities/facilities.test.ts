/*
 * Runs a started platform through its facility client to show two things about one booking: a
 * driver's link follows it to a new slot, and its site cannot be archived until it is cancelled.
 * The steps build on one another and on the clock of the platform, which is moved forward in
 * between.
 */
import { create } from "@bufbuild/protobuf";
import { type Timestamp, timestampFromDate } from "@bufbuild/protobuf/wkt";
import { Code, createClient } from "@connectrpc/connect";
import { expect, it } from "vitest";
import {
  FacilityBookingDecision,
  FacilityBookingSchema,
  FacilityBookingStatus,
  FacilityService,
} from "#sdk/gen/facilities/v1/facilities_pb";
import { startPlatform, transportFor } from "../index";

it("keeps a driver's link for the slot to which his booking is moved, and a site for as long as he is expected", async () => {
  const platform = await startPlatform();
  try {
    const { store, clock } = platform;
    const sites = createClient(FacilityService, await transportFor(platform, "karsten.bergmann@trovela.example"));
    const [facility] = store.facilities.list("org-bergmann");
    const facilityId = facility?.id ?? "";
    // Bookings already at the site could take the slot or block the archiving below, so they go
    // first.
    for (const { id } of store.facilityBookings.list(facilityId)) store.facilityBookings.delete(id);
    const inHours = (hours: number): Timestamp =>
      timestampFromDate(new Date(clock.now().getTime() + hours * 3_600_000));
    const bookingId = "moved";
    const booking = create(FacilityBookingSchema, {
      ...{ id: bookingId, facilityId, capacityPoolId: facility?.capacityPools[0]?.id, version: 1n },
      ...{ status: FacilityBookingStatus.CONFIRMED, scheduledStart: inHours(200), scheduledEnd: inHours(201) },
    });
    store.facilityBookings.put(bookingId, booking, facilityId);
    // The link outlives the old slot by 24 hours, 225 against 201. Moving the slot by 100 hours
    // should carry it to 325.
    const { accessToken } = await sites.createArrivalAccessGrant({ facilityId, bookingId, expiresAt: inHours(225) });
    const later = { start: inHours(300), end: inHours(301) };
    await sites.rescheduleOrderStopBooking({ facilityId, bookingId, ...later });
    // Half an hour before the new slot, and well past 225, so the link can work only if its expiry
    // moved along.
    clock.advance(299.5 * 3_600_000);
    const { arrivalPass } = await sites.getArrivalPass({ accessToken });
    expect(arrivalPass?.scheduledStart).toEqual(later.start);

    const archive = () => sites.archiveFacility({ facilityId });
    await expect(archive()).rejects.toMatchObject({ code: Code.FailedPrecondition });
    // Cancelling is allowed from `CONFIRMED` and ends the expectation that made the first attempt
    // fail.
    await sites.reviewOrderStopBooking({ facilityId, bookingId, decision: FacilityBookingDecision.CANCEL });
    expect((await archive()).facility?.archived).toBe(true);
  } finally {
    await platform.stop();
  }
}, 30_000);
