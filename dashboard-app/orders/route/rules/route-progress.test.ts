/*
 * Checks how a stop's state follows from the order's status with either waypoint records or bare
 * indexes, and when the driver's visits may replace the counted order.
 */
import { expect, it } from "vitest";
import { OrderStatus } from "#sdk/gen/common/v1/types_pb";
import { WaypointStatus } from "#sdk/gen/orders/v1/order_pb";
import { type OrderRouteProgress, routeStopProgressState, waypointDisplayOrder } from "./route-progress";

const { OPEN, COMPLETED, CANCELLED, FAILED } = WaypointStatus;
/**
 * Each record's index is its place in the arguments, so records(COMPLETED, CANCELLED) reports stop
 * 0 as completed and stop 1 as cancelled.
 */
const records = (...statuses: WaypointStatus[]) => statuses.map((status, index) => ({ waypoint: { index }, status }));
const { ACCEPTED, IN_TRANSIT } = OrderStatus;

it.each<[string, OrderRouteProgress, (string | undefined)[]]>([
  ["done", { status: OrderStatus.COMPLETED, waypoints: records(COMPLETED, CANCELLED) }, ["completed", "skipped"]],
  ["done without records", { status: "completed" }, ["completed", "completed"]],
  [
    "under way",
    { status: IN_TRANSIT, waypoints: records(COMPLETED, FAILED, OPEN, OPEN) },
    ["completed", "pending", "next", "pending"],
  ],
  ["cancelled", { status: "cancelled", waypoints: records(COMPLETED, OPEN) }, ["completed", "inactive"]],
  [
    "known by numbers",
    { status: IN_TRANSIT, lastCompletedWaypointIndex: 1, nextWaypointIndex: 2 },
    ["completed", "completed", "next", "pending"],
  ],
  ["cancelled by numbers", { status: OrderStatus.CANCELLED, lastCompletedWaypointIndex: 0 }, ["completed", "inactive"]],
  ["of which nothing is known", { status: ACCEPTED }, [undefined, undefined]],
])("an order %s", (_, order, states) => {
  // The length of the expected list decides how many stops are asked about.
  expect(states.map((_state, index) => routeStopProgressState(index, order))).toEqual(states);
});

// A repeated index, as in [0, 0, 1], or too few records, as in [0, 1] for three stops, falls back
// to counting from 0. A count of -1 gives an empty list.
it.each([
  [3, [2, 0, 1], [2, 0, 1]],
  [3, [0, 0, 1], [0, 1, 2]],
  [3, [0, 1], [0, 1, 2]],
  [-1, [], []],
])("shows %i stops, visited as %j, as %j", (count, visits, shown) => {
  const waypoints = visits.map((index) => ({ waypoint: { index }, status: OPEN }));
  expect(waypointDisplayOrder(count, waypoints)).toEqual(shown);
});
