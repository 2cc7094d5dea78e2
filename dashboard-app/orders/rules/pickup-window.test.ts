/*
 * Checks that plannedPickup returns the agreed window until the scheduled time falls on another
 * day, and then a start without an end.
 */
import { create } from "@bufbuild/protobuf";
import { timestampFromDate } from "@bufbuild/protobuf/wkt";
import { expect, it } from "vitest";
import { OrderSchema } from "#sdk/gen/orders/v1/order_pb";
import { plannedPickup } from "./pickup-window";

const wished = { start: new Date("2026-03-02T12:00+01:00"), end: new Date("2026-03-02T14:00+01:00") };

// Both filled times are 2 March in UTC. At +01:00 they become 23:30 on 2 March and 00:30 on 3
// March, so comparing UTC dates would break the second case.
it.each([
  { name: "in the window, also when planned within its day", scheduledTime: "2026-03-02T22:30:00Z", planned: wished },
  {
    name: "on the day to which the fleet has moved the order",
    scheduledTime: "2026-03-02T23:30:00Z",
    planned: { start: new Date("2026-03-03T00:30+01:00") },
  },
  { name: "in the window while nothing else is planned", scheduledTime: "", planned: wished },
])("has the goods picked up $name", ({ scheduledTime, planned }) => {
  const [start, end] = [wished.start, wished.end].map(timestampFromDate);
  const waypointTimeWindows = [{ waypoint: { index: 0 }, timeWindow: { start, end } }];
  expect(plannedPickup(create(OrderSchema, { scheduledTime, waypointTimeWindows }))).toEqual(planned);
});
