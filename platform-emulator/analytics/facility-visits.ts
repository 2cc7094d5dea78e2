/*
 * Turns the bookings of a facility into visits, judges how punctual each was, and answers with a
 * summary or a list. A booking that has no evaluation is dropped before punctuality is counted,
 * and both methods start from that same set, so their numbers agree for equal dates. Days are
 * calendar days in the facility's time zone. The summary goes back to the raw bookings for two
 * figures, `unchecked` and `openPast`, because the evaluated visits leave out what those count.
 */
import { create } from "@bufbuild/protobuf";
import { timestampMs } from "@bufbuild/protobuf/wkt";
import type { ServiceImpl } from "@connectrpc/connect";
import {
  type Facility,
  type FacilityBooking,
  type FacilityPunctualityBreakdown,
  type FacilityService,
  type FacilityVisit,
  FacilityVisitorType,
  FacilityVisitSchema,
  FacilityPunctuality as Punctuality,
  FacilityBookingStatus as Status,
} from "#sdk/gen/facilities/v1/facilities_pb";
import type { Backend } from "../backend";
import { ownFacility } from "../facilities/facility-setup";
import { groupBy } from "../group-by";
import { tokenPage } from "../rpc/pages";
import { latenessBuckets, median, REPORT_PAGE_SIZE, readPeriod } from "./period";

/**
 * Cuts both times down to whole minutes before subtracting, so 08:00:59 to 08:01:00 is 1 and
 * 08:00:00 to 08:00:59 is 0. The result is a list of one or none, which lets `flatMap` skip visits
 * that lack a time instead of counting them as 0. It is negative when `to` comes first.
 */
const minutes = (from: { seconds: bigint } | undefined, to: { seconds: bigint } | undefined) =>
  from && to ? [Number(to.seconds / 60n - from.seconds / 60n)] : [];

/**
 * A no-show is decided by status alone and carries no check-in, so it never adds to waits or
 * delays. Otherwise the deviation runs from the scheduled start: with 15 minutes of grace, 15 is
 * still on time and 16 is late, and an early arrival is negative and on time. Without a start or a
 * check-in there is nothing to judge, and the result is undefined.
 */
function evaluationOf({ status, scheduledStart, checkedInAt }: FacilityBooking, { arrivalGraceMinutes }: Facility) {
  if (status === Status.NO_SHOW) return { punctuality: Punctuality.NO_SHOW, graceMinutes: arrivalGraceMinutes };
  const [deviationMinutes] = minutes(scheduledStart, checkedInAt);
  if (deviationMinutes === undefined) return undefined;
  return {
    punctuality: deviationMinutes > arrivalGraceMinutes ? Punctuality.LATE : Punctuality.ON_TIME,
    checkedInAt,
    deviationMinutes,
    graceMinutes: arrivalGraceMinutes,
  };
}

function countsOf(visits: readonly FacilityVisit[]) {
  const count = (wanted: Punctuality) =>
    BigInt(visits.filter(({ evaluation }) => evaluation?.punctuality === wanted).length);
  return { onTime: count(Punctuality.ON_TIME), late: count(Punctuality.LATE), noShow: count(Punctuality.NO_SHOW) };
}

/**
 * Delays are measured from the scheduled start, not from the end of the grace time: 20 minutes
 * late with 15 of grace counts as 20.
 */
const minutesLate = (visits: readonly FacilityVisit[]) =>
  visits.flatMap(({ evaluation }) => (evaluation?.punctuality === Punctuality.LATE ? evaluation.deviationMinutes : []));

/**
 * Waiting runs from check-in to the start of service; a visit that lacks either time is left out
 * rather than counted as no wait.
 */
const waits = (visits: readonly FacilityVisit[]) =>
  visits.flatMap(({ evaluation, serviceStartedAt }) => minutes(evaluation?.checkedInAt, serviceStartedAt));

/** Whether trucks came to their slots. */
export function facilityVisitMethods(backend: Backend): Partial<ServiceImpl<typeof FacilityService>> {
  const { store, clock } = backend;

  /** Who carried an order: a company, or a driver who works for himself. */
  function carrierOf({ orderId, carrierName }: FacilityBooking) {
    const order = store.orders.get(orderId);
    // The claim on the marketplace wins over the engaged carrier, and both win over the name typed
    // into the booking. `||` also passes over empty names, so the next source gets its turn.
    const company = order?.marketplaceClaim?.fleetName || order?.carrierEngagement?.carrierName || carrierName;
    if (company) return { carrierName: company, carrierType: FacilityVisitorType.COMPANY };
    const driver = order?.assignment?.snapshotName;
    return driver ? { carrierName: driver, carrierType: FacilityVisitorType.DRIVER } : {};
  }

  const visitOf = (booking: FacilityBooking, facility: Facility): FacilityVisit =>
    create(FacilityVisitSchema, {
      bookingId: booking.id,
      orderId: booking.orderId,
      orderReference: booking.orderReference,
      direction: booking.direction,
      scheduledStart: booking.scheduledStart,
      scheduledEnd: booking.scheduledEnd,
      evaluation: evaluationOf(booking, facility),
      ...carrierOf(booking),
      resourceId: booking.resourceId,
      resourceName: booking.resourceName,
      externalLicensePlate: booking.licensePlate,
      serviceStartedAt: booking.serviceStartedAt,
      completedAt: booking.completedAt,
    });

  // Both methods read visits through here. A booking whose truck has neither checked in nor been
  // marked as a no-show disappears at this point.
  const evaluated = (facility: Facility) =>
    store.facilityBookings
      .list(facility.id)
      .map((booking) => visitOf(booking, facility))
      .filter(({ evaluation }) => evaluation);

  return {
    getFacilityPunctuality: (request, context) => {
      const facility = ownFacility(backend, context, request.facilityId);
      const { days, dayOf, isCurrent, isPrevious } = readPeriod(request, facility.timeZone);
      // Groups all visits, not just those of the period, so the current and the previous figures
      // come from one pass. A visit without a start gets an empty day, which lies in neither
      // period.
      const byDay = groupBy(evaluated(facility), ({ scheduledStart }) => dayOf(scheduledStart));
      const visitsIn = (belongs: (day: string) => boolean) =>
        [...byDay].flatMap(([day, visits]) => (belongs(day) ? visits : []));
      const visits = visitsIn(isCurrent);
      const late = minutesLate(visits);

      type Name = Partial<Pick<FacilityPunctualityBreakdown, "id" | "name" | "carrierType" | "direction">>;
      // Rows are ordered by number of visits, the busiest first. What `nameOf` returns is taken
      // from the first visit of a group, so whatever must tell rows apart belongs in `keyOf`.
      const breakdown = (keyOf: (visit: FacilityVisit) => string, nameOf: (visit: FacilityVisit) => Name) =>
        [...groupBy(visits, keyOf).values()]
          .sort((one, other) => other.length - one.length)
          .flatMap((group) =>
            group[0]
              ? {
                  ...nameOf(group[0]),
                  counts: countsOf(group),
                  typicalDelayMinutes: median(minutesLate(group)),
                  typicalWaitMinutes: median(waits(group)),
                }
              : [],
          );

      // These are unfiltered bookings, since `evaluated` has already dropped the ones without a
      // check-in that are counted below.
      const bookings = store.facilityBookings
        .list(facility.id)
        .filter(({ scheduledStart }) => isCurrent(dayOf(scheduledStart)));
      const now = clock.now().getTime();
      const served = [Status.IN_SERVICE, Status.COMPLETED];
      // A slot counts as left open once its end has passed while the booking is still only
      // confirmed; one that ends exactly now does not count yet.
      const isOpenPast = ({ status, scheduledEnd }: FacilityBooking) =>
        status === Status.CONFIRMED && scheduledEnd !== undefined && timestampMs(scheduledEnd) < now;
      return {
        summary: {
          counts: countsOf(visits),
          previousCounts: countsOf(visitsIn(isPrevious)),
          typicalDelayMinutes: median(late),
          typicalWaitMinutes: median(waits(visits)),
          typicalMinutesOnSite: median(
            visits.flatMap(({ evaluation, completedAt }) => minutes(evaluation?.checkedInAt, completedAt)),
          ),
          days: days.map((date) => ({ date, counts: countsOf(byDay.get(date) ?? []) })),
          latenessBuckets: latenessBuckets(late),
          carriers: breakdown(
            ({ carrierName }) => carrierName,
            ({ carrierName, carrierType }) => ({ name: carrierName, carrierType }),
          ),
          resources: breakdown(
            ({ resourceId }) => resourceId,
            ({ resourceId, resourceName }) => ({ id: resourceId, name: resourceName }),
          ),
          directions: breakdown(
            ({ direction }) => String(direction),
            ({ direction }) => ({ direction }),
          ),
          unchecked: BigInt(
            bookings.filter(({ status, checkedInAt }) => served.includes(status) && !checkedInAt).length,
          ),
          openPast: BigInt(bookings.filter(isOpenPast).length),
        },
      };
    },

    listFacilityVisits: (request, context) => {
      const facility = ownFacility(backend, context, request.facilityId);
      const { dayOf, isCurrent } = readPeriod(request, facility.timeZone);
      const { punctuality, carrierName, resourceId, direction } = request;
      // The 0 only satisfies the type: a visit without a start never passes the period check.
      const startOf = ({ scheduledStart }: FacilityVisit) => (scheduledStart ? timestampMs(scheduledStart) : 0);
      // An unset `punctuality` or `direction` is zero and filters nothing, while the two optional
      // strings filter as soon as they are present, even if empty. Sorting the latest first has to
      // come before the paging, or pages would not continue one another.
      const visits = evaluated(facility)
        .filter(
          (visit) =>
            isCurrent(dayOf(visit.scheduledStart)) &&
            (!punctuality || visit.evaluation?.punctuality === punctuality) &&
            (carrierName === undefined || visit.carrierName === carrierName) &&
            (resourceId === undefined || visit.resourceId === resourceId) &&
            (!direction || visit.direction === direction),
        )
        .sort((one, other) => startOf(other) - startOf(one));
      const { page, nextPageToken } = tokenPage(visits, request, REPORT_PAGE_SIZE);
      return { visits: page, nextPageToken };
    },
  };
}
