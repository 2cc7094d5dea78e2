/*
 * Checks the tour rules on small tours built by `tourOf`, from numbering and progress to
 * reordering, rebasing and what a driver may do next. Stop ids carry the meaning: their first
 * letter names the order and the whole id is also the waypoint, so expected results can be written
 * as short strings of ids. The tables of cases run one body over several rows, and what a row
 * leaves out falls back to the defaults of `tourOf`.
 */
import { create } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { TourSchema, TourStatus, TourStopStatus } from "#sdk/gen/orders/v1/tour_pb";
import { driverStopWorkState } from "./driver-stop-work-state";
import { tourPresentation, tourProgressCounts, tourState } from "./tour-state";
import { rebaseTourStops, withOrdersAgain } from "./tour-stop-order";
import {
  effectiveNextTourStop,
  orderTourPosition,
  reorderMovableStops,
  splitTourStops,
  tourStopNumbers,
} from "./tour-stops";

const { PLANNED, ARRIVED, COMPLETED, SKIPPED, FAILED } = TourStopStatus;

/**
 * Without `order`, the first letter of the id is taken in lower case: "a1" and "a2" both belong to
 * order "a", and the outcome key of the first is "a|a1".
 */
type StopInput = { id: string; order?: string; group?: string; status?: TourStopStatus; locked?: boolean };

/** Stops in their order; each is at a waypoint with its own name. */
function tourOf(stops: StopInput[], more: object = {}) {
  // `more` is spread last, so it replaces fields set here, such as the status. A failed stop also
  // gets a latest attempt.
  return create(TourSchema, {
    status: TourStatus.IN_PROGRESS,
    stops: stops.map(({ id, order = id[0]?.toLowerCase(), group, status = PLANNED, locked }, index) => ({
      stopId: id,
      orderId: order,
      waypoint: { waypointId: id },
      sequence: index + 1,
      groupId: group,
      status,
      locked,
      latestAttempt: status === FAILED ? { id: `attempt-${id}` } : undefined,
    })),
    ...more,
  });
}

it("gives stops of one group one number, and skipped ones none", () => {
  const tour = tourOf([
    { id: "a1", group: "g" },
    { id: "x", status: SKIPPED },
    { id: "a2", group: "g" },
    { id: "b" },
    { id: "a3", group: "g" },
  ]);
  // The skipped "x" does not end the group, so a1 and a2 share 1. "b" does end it: a3 has the same
  // group id but no longer follows directly, and gets 3.
  expect(Object.fromEntries(tourStopNumbers(tour))).toEqual({ a1: 1, a2: 1, b: 2, a3: 3 });
  expect(orderTourPosition({ ...tour, nextStopId: "a1" }, "a")).toEqual({
    first: 1,
    last: 3,
    total: 3,
    next: 1,
    nextOnTour: true,
  });
});

const DISPATCHED = TourStatus.DISPATCHED;
// A failed stop outweighs a revision that is not acknowledged, but not a cancelled tour. Rows
// without a stop status run with a planned stop.
it.each([
  { more: { status: DISPATCHED, releasedRevision: 3n, acknowledgedRevision: 2n }, kind: "change_unacknowledged" },
  { more: { status: DISPATCHED, releasedRevision: 3n }, kind: "sent_unacknowledged" },
  { more: { status: DISPATCHED }, kind: "acknowledged" },
  { more: { status: DISPATCHED }, status: ARRIVED, kind: "in_progress" },
  { more: { status: DISPATCHED, releasedRevision: 3n }, status: FAILED, kind: "decision_needed" },
  { more: { status: TourStatus.UNSPECIFIED }, kind: "draft" },
  { more: { status: TourStatus.CANCELLED }, status: FAILED, kind: "cancelled" },
])("a tour can be $kind", ({ more, status, kind }) => {
  const tour = tourOf([{ id: "a", status }], more);
  expect(tourState(tour).kind).toBe(kind);
  expect(tourPresentation(tour).statusLabelKey).toMatch(/^internal\.status\./);
});

it("leaves skipped stops out of the progress", () => {
  // The tour has no stops, so the counts can only come from its progress: 10 less 2 skipped leaves
  // 8.
  expect(tourProgressCounts(tourOf([], { progress: { completed: 4, total: 10, skipped: 2 } }))).toEqual({
    done: 4,
    total: 8,
  });
});

it("goes past everything that hangs on a stop the driver could not serve", () => {
  const stopDependencies = [
    { orderId: "a", beforeWaypointId: "a2", afterWaypointId: "a3" },
    { orderId: "a", beforeWaypointId: "a1", afterWaypointId: "a2" },
  ];
  const tour = tourOf([{ id: "a1" }, { id: "a2" }, { id: "a3" }, { id: "b" }], { stopDependencies, nextStopId: "a1" });
  expect(effectiveNextTourStop(tour)?.stopId).toBe("a1");
  // The dependencies are listed back to front on purpose of the check: the first pass blocks only
  // a2, and a3 follows in a second pass because a2 is blocked by then. That leaves "b" as the
  // first open stop.
  expect(effectiveNextTourStop(tour, new Set(["a|a1"]))?.stopId).toBe("b");
});

it.each([
  { name: "the first of its order in the group", order: "a", state: { kind: "work", stop: { stopId: "a1" } } },
  { name: "a second one", order: "a", stopId: "a2", state: { kind: "other_stop", stop: { stopId: "a1" } } },
  { name: "a reported one", order: "a", pendingFailedStopKeys: new Set(["a|a1"]), state: { kind: "waiting" } },
  { name: "a cancelled tour", order: "a", more: { status: TourStatus.CANCELLED }, state: { kind: "ended" } },
  { name: "a new tour", order: "a", more: { releasedRevision: 1n }, state: { kind: "takeover", changed: false } },
])("tells a driver what to do at $name", ({ order, more, state, ...options }) => {
  const group = "g";
  const stops = [{ id: "a1", group }, { id: "a2", group }, { id: "b" }];
  // Whatever a row holds besides `order`, `more` and `state` is handed on as options.
  // `toMatchObject` compares just the fields given, so a stop is recognised by its id.
  expect(driverStopWorkState(tourOf(stops, { nextStopId: "a1", ...more }), order, options)).toMatchObject(state);
});

it("moves only stops that may move", () => {
  const { stops } = tourOf([{ id: "a", status: COMPLETED }, { id: "b" }, { id: "c", locked: true }, { id: "d" }]);
  // Only "b" and "d" may move, so they swap the second and fourth places. "a" is completed and "c"
  // is locked, and both stay although the wanted order says otherwise.
  expect(reorderMovableStops(stops, ["d", "c", "b", "a"]).map(({ stopId }) => stopId)).toEqual(["a", "d", "c", "b"]);
});

it.each([
  { edit: "nothing", edited: "a b c", shown: "c:3 a:3 d:1" },
  { edit: "another order of stops", edited: "b a c", shown: "a:3 c:3 d:1" },
  { edit: "an order more and one less", edited: "a b n", shown: "a:3 n:1 d:1" },
])("keeps $edit on top of a tour that has changed meanwhile", ({ edited, shown }) => {
  const stopsOf = (ids: string) => tourOf(ids.split(" ").map((id) => ({ id }))).stops;
  const current = tourOf([{ id: "c", status: COMPLETED }, { id: "a", status: COMPLETED }, { id: "d" }]);
  // The lists before and after the edit hold planned stops only, so a 3 in the result shows that
  // the stop was taken from the current tour. "b" is gone from there and is dropped, while "d" is
  // new and goes to the end.
  const rebased = rebaseTourStops(stopsOf("a b c"), stopsOf(edited), current.stops);
  expect(rebased.map(({ stopId, status }) => `${stopId}:${status}`).join(" ")).toBe(shown);
});

it.each([
  { since: "nothing", now: "a1 c1", shown: "a1 b1 c1 b2" },
  { since: "another order of stops", now: "c1 a1", shown: "c1 a1 b1 b2" },
  { since: "the same order added again", now: "a1 c1 b1 b2", shown: "a1 c1 b1 b2" },
  { since: "another one was taken out too", now: "a1", orders: ["c", "b"], shown: "a1 b1 c1 b2" },
])("puts an order back after $since", ({ now, orders = ["b"], shown }) => {
  const stopsOf = (ids: string) => tourOf(ids.split(" ").map((id) => ({ id }))).stops;
  // Stops return in the sequence of the earlier list, not of `orders`: with "c" and "b" missing,
  // b1 goes behind a1, c1 behind b1 and b2 behind c1.
  const again = withOrdersAgain(stopsOf(now), stopsOf("a1 b1 c1 b2"), orders);
  expect(again.map(({ stopId }) => stopId).join(" ")).toBe(shown);
});

it.each([
  { ahead: 1, shown: 2, later: 3 },
  { ahead: -2, shown: 1, later: 4 },
])("shows $shown open stops for $ahead ahead", ({ ahead, shown, later }) => {
  const tour = tourOf([{ id: "z", status: COMPLETED }, ..."abcde".split("").map((id) => ({ id }))]);
  // One stop is shown besides those ahead, and a negative number counts as zero: -2 shows 1 of the
  // 5 open stops and leaves 4.
  const split = splitTourStops(tour, ahead);
  expect([split.finished.length, split.shown.length, split.later.length]).toEqual([1, shown, later]);
});
