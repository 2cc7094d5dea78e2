/*
 * Tests how a route becomes a request for a better stop order and how the answer is read back. One
 * set of four stops serves all cases: with a fixed end the first and last stay in place and the
 * two between them can move, while an open end frees the last one too. Further tests cover when
 * there is anything to optimise and when two routes count as the same.
 */
import { expect, it } from "vitest";
import { mapRouteOptimizationSchema } from "#sdk/forms";
import { TimeWindowType } from "#sdk/gen/orders/v1/order_pb";
import { hasMovableStops, isRouteLocated, stopOrderOutcome, stopOrderRequest, stopRouteKey } from "./stop-optimization";

/**
 * The end is local time in its zone: 10:00 in Berlin in May is 08:00 UTC, the value expected in
 * the request.
 */
const timeWindow = { end: "2026-05-01T10:00", timeZone: "Europe/Berlin", windowType: TimeWindowType.SOFT };
const stops = ["p", "a", "b", "d"].map((id, index) => ({ id, latitude: 50 + index, longitude: 7, timeWindow }));
/**
 * Only the second pair reaches the request, because "p" is the fixed pickup and not a waypoint.
 */
const dependencies = [
  { before: "p", after: "a" },
  { before: "a", after: "b" },
];
const window = { type: "soft", end: "2026-05-01T08:00:00.000Z" };

it("asks about the stops that can move", () => {
  const request = stopOrderRequest({ stops, dependencies });
  expect(request).toEqual({
    pickup: { lat: 50, lng: 7 },
    dropoff: { lat: 53, lng: 7, timeWindow: window },
    mode: "driving",
    waypoints: [
      { id: "a", lat: 51, lng: 7, timeWindow: window },
      { id: "b", lat: 52, lng: 7, timeWindow: window },
    ],
    dependencies: [{ before: "a", after: "b" }],
  });
  // The form schema must accept the request and give it back unchanged.
  expect(mapRouteOptimizationSchema.parse(request)).toEqual(request);
  const openEnd = stopOrderRequest({ stops, openEnd: true });
  expect([openEnd?.dropoff, openEnd?.waypoints.map(({ id }) => id)]).toEqual([undefined, ["a", "b", "d"]]);
});

it("has nothing to do with one stop or an unknown place", () => {
  // Without "p" the route is a, b, d: start and end are fixed, and "b" alone leaves nothing to
  // reorder.
  expect([hasMovableStops({ stops }), hasMovableStops({ stops: stops.slice(1) })]).toEqual([true, false]);
  expect(isRouteLocated({ stops: [...stops, { id: "x" }] })).toBe(false);
});

/**
 * The numbers are positions among the waypoints, not among all stops. With an open end the
 * waypoints are a, b, d, so [2, 0, 1] means d, a, b behind the pickup.
 */
const ok = (waypoint_order: number[]) => ({ status: "OK" as const, waypoint_order });
/**
 * The end of the route is reported by a flag instead of an id, so the expected outcome names "d"
 * next to "b".
 */
const infeasible = { status: "INFEASIBLE" as const, dropoff_unreachable: true, unreachable_waypoint_ids: ["b"] };

it.each([
  [ok([0, 1]), false, { outcome: "unchanged" }],
  [
    ok([1, 0]),
    false,
    { outcome: "reordered", reorder: { stopIds: ["p", "b", "a", "d"], previousStopIds: ["p", "a", "b", "d"] } },
  ],
  [
    ok([2, 0, 1]),
    true,
    { outcome: "reordered", reorder: { stopIds: ["p", "d", "a", "b"], previousStopIds: ["p", "a", "b", "d"] } },
  ],
  [infeasible, false, { outcome: "unreachable", unreachableStopIds: ["b", "d"] }],
])("understands answer %#", (answer, openEnd, outcome) => {
  expect(stopOrderOutcome({ stops, openEnd }, answer)).toEqual(outcome);
});

it("takes a route for the same only while its stops stand as they did", () => {
  const key = stopRouteKey({ stops, dependencies });
  // Copied stops and dependencies in another order must give the same key, so it cannot rest on
  // object identity or on the order of that list.
  expect(stopRouteKey({ stops: stops.map((stop) => ({ ...stop })), dependencies: dependencies.toReversed() })).toBe(
    key,
  );
  expect(stopRouteKey({ stops: stops.toReversed(), dependencies })).not.toBe(key);
});
