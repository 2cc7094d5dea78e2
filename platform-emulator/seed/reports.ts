/*
 * Adds delivery windows and a loading extra to completed orders of org-rheinland, then stores a
 * list of released orders for the same fleet. Each window is worked out backwards from the
 * recorded arrival, so punctuality varies while the route progress stays as it is. Orders and
 * route progress must already be in the store.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate, timestampMs } from "@bufbuild/protobuf/wkt";
import { OrderStatus, TimeWindowSchema } from "#sdk/gen/common/v1/types_pb";
import { OrderExtraSchema, OrderWaypointTimeWindowSchema, TimeWindowType } from "#sdk/gen/orders/v1/order_pb";
import { evaluateArrival } from "../orders/punctuality";
import { type Release, releasesKey } from "../orders/release";
import { dayAt } from "./days";
import type { SeedWorld } from "./order-builder";

const MINUTE_MS = 60_000;
const TOLERANCE_MINUTES = 15;

/** How long after the end of its window somebody came; most were in time. */
const MINUTES_AFTER_END = [
  -40, -25, -50, -10, 5, -30, 22, -45, -15, -35, 48, -20, -55, -30, -5, 12, -25, -120, -40, 75,
];

const LOADING_HELP = {
  extraId: "loading_help",
  name: "Fahrer hilft beim Laden",
  quantity: 1,
  unitPriceCents: 1_500n,
  totalPriceCents: 1_500n,
};

/** What the reports of the fleet speak of: agreed times of delivery, and orders that it has given back. */
export function seedReports({ store, now }: SeedWorld): void {
  const delivered = store.orders
    .list("org-rheinland")
    .filter(({ status, internalReference }) => status === OrderStatus.COMPLETED && internalReference.startsWith("RT-"));
  for (const [index, order] of delivered.entries()) {
    // Comes before the check for an arrival, so an order without one can still get the extra.
    if (index % 7 === 0) order.extras.push(create(OrderExtraSchema, LOADING_HELP));
    const waypoint = order.routeWaypoints.at(-1);
    const arrivedAt = store.routeProgress.get(order.id)?.waypoints.at(-1)?.arrivedAt;
    if (!waypoint || !arrivedAt) continue;
    // The end is the arrival minus the chosen minutes. At index 6 the value 22 puts the end 22
    // minutes before the arrival; at index 0, -40 puts it 40 minutes after, within the hour-long
    // window. At index 17, -120 means that the driver came an hour before the window opened.
    const end = timestampMs(arrivedAt) - (MINUTES_AFTER_END[index % MINUTES_AFTER_END.length] ?? 0) * MINUTE_MS;
    const timeWindow = create(TimeWindowSchema, {
      start: timestampFromDate(new Date(end - 60 * MINUTE_MS)),
      end: timestampFromDate(new Date(end)),
    });
    order.waypointTimeWindows.push(
      create(OrderWaypointTimeWindowSchema, {
        waypoint,
        timeWindow,
        windowType: TimeWindowType.SOFT,
        arrival: evaluateArrival(arrivedAt, timeWindow, TOLERANCE_MINUTES),
      }),
    );
  }

  const release = (days: number, feeCents: number, driver: [id: string, name: string], isNoShow = false): Release => ({
    orderId: "",
    driverId: driver[0],
    driverName: driver[1],
    releasedAt: dayAt(now, days, 9).toISOString(),
    feeCents,
    isNoShow,
  });
  // Looks through the orders of all organizations, since a claimed order need not belong to the
  // fleet that claimed it.
  const drivers = store.orders
    .list()
    .flatMap(({ marketplaceClaim, assignment }): [string, string][] =>
      marketplaceClaim?.organizationId === "org-rheinland" && assignment
        ? [[assignment.driverUserId, assignment.snapshotName]]
        : [],
    );
  // With one claimed order both names are the same; with none, both stay blank.
  const [first = ["", ""], second = first] = drivers;
  // Replaces the whole list under this key, latest release first.
  store.values.set(releasesKey("org-rheinland"), [
    release(-4, 0, first),
    release(-12, 1_860, second),
    release(-41, 0, second),
    release(-45, 4_200, first, true),
  ]);
}
