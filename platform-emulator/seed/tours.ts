/*
 * Each driver gets one tour for today, together with its orders and a current position. A driver's
 * place in the list decides how far the tour has come, and the times are then laid around now to
 * fit. The orders are seeded first, because the tour reads its stops, waypoints and arrival times
 * back from them and from store.routeProgress; the driver's state in turn is worked out from the
 * tour. Fleet vehicles and member accounts are looked up here, so they have to exist before
 * seedTours runs.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { DataFreshness, DriverStateSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type Order, WaypointEventKind } from "#sdk/gen/orders/v1/order_pb";
import { TourSchema, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { withProgress } from "../tours/tour-progress";
import { dependenciesOfOrder } from "../tours/tour-stops";
import { addMinutes, calendarDate, dayAt } from "./days";
import { type SeedStep, type SeedWorld, seedOrder } from "./order-builder";
import { CUSTOMER_SITES, DEPOT, DISTANT_SITES, type Site } from "./sites";

/**
 * The text runs over a line break, which would otherwise stay at the front of "Eifel"; trim
 * removes it. Tours beyond the last label start again from the first.
 */
const LABELS =
  `Köln West,Bergisches Land,Köln Nord,Bonn und Siegburg,Düsseldorf,Rhein-Erft,Aachen,Ruhrgebiet,Neuss,Leverkusen,Essen,
Eifel,Wuppertal,Koblenz,Solingen,Frankfurt,Siegerland,Köln Innenstadt`
    .split(",")
    .map((label) => label.trim());

/** A stop of the day's plan: which order, and which end of it. */
type Plan = { order: number; stop: 0 | 1 };

/** Two orders are loaded before the first is delivered, as on a real round. */
const PLANS: Record<number, Plan[]> = {
  3: [0, 1, 0, 1, 2, 2].map((order, index) => ({ order, stop: index < 2 || index === 4 ? 0 : 1 })),
  4: [0, 1, 0, 1, 2, 3, 2, 3].map((order, index) => ({ order, stop: index % 4 < 2 ? 0 : 1 })),
};

/**
 * Gap between two planned arrivals. Eight stops span 350 minutes from first to last, which fits
 * the 540-minute shift window set below.
 */
const MINUTES_PER_STOP = 50;

/**
 * Today's tours, one for each driver: some are done, most under way, the last ones still to begin. How far they are does not
 * depend on the hour; their times do.
 */
export function seedTours(world: SeedWorld, driverIds: readonly string[]): void {
  // Whoever tries the driver's side signs in as the first one. He needs a tour that is under way.
  const [first = "", ...others] = driverIds;
  // Index 4 counts as under way for 6 to 25 tours, since 4 divided by the count then lies from
  // 0.16 up to below 0.78. With fewer than four other drivers, toSpliced puts the first one at the
  // end.
  const order = others.toSpliced(4, 0, first);
  for (const [index, driverId] of order.entries()) seedTour(world, driverId, index, order.length);
}

function seedTour(world: SeedWorld, driverId: string, index: number, tourCount: number): void {
  const { store, accounts, now, random } = world;
  // A driver without an assigned vehicle still gets a tour; the orders then fall back to the
  // long-van type.
  const vehicle = store.fleetVehicles
    .list("org-rheinland")
    .find(({ assignedDriverId }) => assignedDriverId === driverId);
  // Even indexes carry four orders with eight stops, odd ones three orders with six.
  const plan = PLANS[index % 2 === 0 ? 4 : 3] ?? [];
  const share = index / tourCount;
  // With 20 tours, indexes 0 to 3 are finished, 4 to 15 under way and 16 to 19 not begun. The
  // remainder keeps a running tour between one done stop and two short of the end: index 5 has six
  // stops, so 1 + 5 % 4 gives 2.
  const doneStops = share < 0.16 ? plan.length : share < 0.78 ? 1 + (index % (plan.length - 2)) : 0;
  // The driver has arrived at the stop with index doneStops but has not completed it. This needs a
  // stop already done and one still open.
  const isAtStop = doneStops > 0 && doneStops < plan.length && index % 3 === 0;
  // Planned so that what is done lies before now, and what is next lies ahead.
  const isBegun = doneStops > 0;
  // The last tour of the day is planned, and not sent yet.
  const isSent = share < 0.9;
  const fiveMinutes = 5 * 60_000;
  // Two done stops put the start 110 minutes before now, so they were planned about 110 and 60
  // minutes ago. A tour not begun starts at least 40 minutes ahead, later for higher indexes.
  // Rounding to five minutes gives times as a planner would enter them.
  const begin = new Date(
    Math.round(addMinutes(now, isBegun ? -doneStops * MINUTES_PER_STOP - 10 : 40 + index * 5).getTime() / fiveMinutes) *
      fiveMinutes,
  );
  const plannedAt = plan.map((_, stop) => addMinutes(begin, stop * MINUTES_PER_STOP));

  // Drawn before the orders, since each of them carries it.
  const tourId = random.uuid();
  // Every fourth tour, from index 3 on, may also go to the distant sites.
  const pool = [...CUSTOMER_SITES, ...(index % 4 === 3 ? DISTANT_SITES : [])];
  const orders: Order[] = [];
  for (let number = 0; number <= Math.max(...plan.map(({ order }) => order)); number += 1) {
    const from = number % 2 === 0 && random.chance(0.3) ? DEPOT : random.pick(pool);
    // Comparing names keeps an order from ending where it starts.
    const to = random.pick(pool.filter(({ name }) => name !== from.name));
    // A pickup precedes its delivery in both plans, so the first entry found is the pickup.
    const first = plan.findIndex((entry) => entry.order === number);
    // Stops of other orders and stops not reached yet add no steps. The stop where the driver
    // stands adds only an arrival, seven minutes ago; a done stop adds an arrival and, 14 minutes
    // later, a completion. That completion comes at most 30 minutes after the planned time, which
    // leaves it before the next arrival.
    const steps = plan.flatMap((entry, stop): SeedStep[] => {
      if (entry.order !== number || stop > doneStops || (stop === doneStops && !isAtStop)) return [];
      const arrived = { stop: entry.stop, kind: WaypointEventKind.ARRIVED };
      if (stop === doneStops) return [{ ...arrived, at: addMinutes(now, -7) }];
      const at = addMinutes(plannedAt[stop] ?? begin, random.int(14, 30));
      return [
        { ...arrived, at: addMinutes(at, -14) },
        { stop: entry.stop, kind: WaypointEventKind.COMPLETED, at },
      ];
    });
    // Spreading false adds nothing, so orders of an unsent tour have no driver. References leave
    // ten numbers to each tour: index 5 and order 2 give RT-1052.
    orders.push(
      seedOrder(world, {
        organizationId: "org-rheinland",
        userId: "user-tobias",
        route: [from, to] as [Site, Site],
        pickupAt: plannedAt[first] ?? begin,
        bookedAt: dayAt(now, -random.int(1, 4), random.int(8, 16), random.int(0, 59)),
        vehicleTypeId: vehicle?.vehicleTypeId ?? "long-van",
        isInternal: true,
        ...(isSent && { driverId }),
        // Only the next pickup is one that the driver is heading for.
        isAcknowledged: first === doneStops && doneStops > 0 ? undefined : isSent,
        steps,
        reference: `RT-${1000 + index * 10 + number}`,
        more: { tourId },
      }),
    );
  }

  const isDone = doneStops === plan.length;
  const { COMPLETED, IN_PROGRESS, DISPATCHED, PLANNED } = TourStatus;
  const tour = create(TourSchema, {
    id: tourId,
    etag: "3",
    organizationId: "org-rheinland",
    status: isDone ? COMPLETED : doneStops > 0 ? IN_PROGRESS : isSent ? DISPATCHED : PLANNED,
    label: LABELS[index % LABELS.length],
    planningDate: calendarDate(now, 0),
    timeZone: "Europe/Berlin",
    shiftWindow: { start: timestampFromDate(begin), end: timestampFromDate(addMinutes(begin, 540)) },
    assignedMemberId: String(accounts.member.find(({ userId }) => userId === driverId)?.id),
    assignedDriverUserId: driverId,
    assignedFleetVehicleId: vehicle?.id,
    revision: 2n,
    releasedRevision: isSent ? 2n : 0n,
    acknowledgedRevision: isSent ? 2n : 0n,
    acknowledgedAt: isSent ? timestampFromDate(dayAt(now, -1, 18, 5)) : undefined,
    createdAt: timestampFromDate(dayAt(now, -1, 15)),
    updatedAt: timestampFromDate(dayAt(now, -1, 17)),
    stopDependencies: orders.flatMap(dependenciesOfOrder),
    stops: plan.map(({ order: number, stop: end }, stop) => {
      const order = orders[number];
      const waypoint = order?.routeWaypoints[end];
      // Status and times come from the recorded progress, not from doneStops, so the tour agrees
      // with its orders. The value of end, 0 or 1, picks the pickup or the delivery waypoint.
      const execution = store.routeProgress.get(order?.id ?? "")?.waypoints[end];
      return {
        stopId: `${tourId}-${stop + 1}`,
        orderId: order?.id,
        waypoint,
        sequence: stop + 1,
        status: execution?.completedAt
          ? TourStopStatus.COMPLETED
          : execution?.arrivedAt
            ? TourStopStatus.ARRIVED
            : TourStopStatus.PLANNED,
        resolvedLocation: end === 0 ? order?.pickup : order?.dropoff,
        plannedArrival: timestampFromDate(plannedAt[stop] ?? begin),
        arrivedAt: execution?.arrivedAt,
        completedAt: execution?.completedAt,
      };
    }),
  });
  store.tours.put(tourId, withProgress(tour), tour.organizationId);
  // Orders are numbered by their first pickup in the plan, so the sequence follows the loading
  // order. Those without an assignment are passed over.
  for (const [number, order] of orders.entries()) {
    if (order.assignment) order.assignment.routeSequence = number + 1;
  }
  seedDriverState(world, driverId, tour, index);
}

/** Drivers under way are between the last stop and the next one. */
function seedDriverState(
  { store, now, random }: SeedWorld,
  driverId: string,
  tour: ReturnType<typeof withProgress>,
  index: number,
): void {
  // Without a match this is -1, and both lookups below fall back to the depot. The depot is also
  // the origin when the next stop is the first one.
  const next = tour.stops.findIndex(({ stopId }) => stopId === tour.nextStopId);
  const to = tour.stops[next]?.resolvedLocation ?? DEPOT;
  const from = tour.stops[next - 1]?.resolvedLocation ?? DEPOT;
  const isAtStop = tour.stops[next]?.status === TourStopStatus.ARRIVED;
  // Share of the straight line already driven: 1 puts the driver at the stop, otherwise 0.2 to 0.8
  // for a random number from 0 to 1.
  const way = isAtStop ? 1 : 0.2 + random.next() * 0.6;
  const isUnderWay = tour.status === TourStatus.IN_PROGRESS;
  const isOffline = !isUnderWay && index % 5 === 4;
  const seenAt = timestampFromDate(addMinutes(now, isOffline ? -190 : -1));
  // Drivers who are not under way wait near the depot, each moved a little by index so that their
  // markers do not lie on one another.
  const position = isUnderWay
    ? {
        latitude: from.latitude + (to.latitude - from.latitude) * way,
        longitude: from.longitude + (to.longitude - from.longitude) * way,
      }
    : { latitude: DEPOT.latitude + index / 9000, longitude: DEPOT.longitude + index / 7000 };
  const state = create(DriverStateSchema, {
    driverId,
    organizationId: "org-rheinland",
    status: isUnderWay ? "busy" : isOffline ? "offline" : "available",
    location: position,
    headingDegrees: random.int(0, 359),
    lastSeenAt: seenAt,
    serverReceivedAt: seenAt,
    statusChangedAt: timestampFromDate(addMinutes(now, -random.int(30, 240))),
    updatedAt: seenAt,
    presenceHealth: isOffline ? DataFreshness.STALE : DataFreshness.FRESH,
  });
  store.driverStates.put(driverId, state, "org-rheinland");
}
