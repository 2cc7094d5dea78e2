/*
 * Checks plannedTime for a pickup and a delivery stop, once with the pickup on the wished day and
 * once after a move to the next day.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { routeWaypoints } from "./order-route";
import { plannedTime } from "./planned-time";

/**
 * The fixed offset is German winter time, so the instants do not depend on the time zone of the
 * machine.
 */
const monday = (time: string) => new Date(`2027-03-01T${time}+01:00`);
const [pickup, delivery] = [
  { start: monday("08:00"), end: monday("09:00") },
  { start: monday("14:00"), end: monday("16:00") },
];

// In the second case the pickup shrinks to the moment of the scheduled time. The delivery window
// ended on Monday at 16:00, before the pickup on Tuesday at 08:00, so nothing is planned for it.
it.each([
  { name: "as its customer wishes", scheduledTime: monday("08:30"), planned: [pickup, delivery] },
  {
    name: "on Tuesday once the fleet has moved it there",
    scheduledTime: new Date("2027-03-02T08:00+01:00"),
    planned: [{ start: new Date("2027-03-02T08:00+01:00"), end: new Date("2027-03-02T08:00+01:00") }, {}],
  },
])("plans an order $name", ({ scheduledTime, planned }) => {
  const waypointTimeWindows = [pickup, delivery].map(({ start, end }, index) => ({
    waypoint: { index },
    timeWindow: { start: timestampFromDate(start), end: timestampFromDate(end) },
  }));
  const order = create(OrderSchema, {
    scheduledTime: scheduledTime.toISOString(),
    routeWaypoints: routeWaypoints("order", 0),
    waypointTimeWindows,
  });
  expect([0, 1].map((index) => plannedTime(order, { index }))).toEqual(planned);
});
