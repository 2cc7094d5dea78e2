/*
 * Checks how stops are put into a new order and which stops must come before others. The cases
 * share one route of pickup, loading stop, unloading stop and drop-off, and write dependencies as
 * short text such as "p<U".
 */
import { expect, it } from "vitest";
import type { OrderStop } from "./order-stop";
import { firstViolatedStopDependency, mergeDefinedStopOrder, stopDependenciesFor } from "./stop-dependencies";
import { applyStopOrder, isPureStopReorder } from "./stop-order";

const stop = (id: string, type: OrderStop["type"], activity?: OrderStop["activity"]): OrderStop => ({
  id,
  type,
  address: "",
  ...(activity && { activity }),
});
const route = [stop("p", "pickup"), stop("L", "stop", "load"), stop("U", "stop", "unload"), stop("d", "dropoff")];
const pairs = (dependencies: { before: string; after: string }[]) =>
  dependencies.map(({ before, after }) => `${before}<${after}`).join(" ");

it("makes whoever stands first the pickup and last the drop-off", () => {
  // A stop whose role changes loses its activity, so L is no longer marked as loading once it is
  // last. U keeps both.
  expect(applyStopOrder(route, ["p", "d", "U", "L"])).toEqual([
    route[0],
    stop("d", "stop"),
    route[2],
    stop("L", "dropoff"),
  ]);
});

// The unchanged order can be applied but is no move. A repeated, absent or unknown id makes the
// order unusable.
it.each([
  { ids: ["p", "U", "L", "d"], moves: true, applies: true },
  { ids: ["p", "L", "U", "d"], moves: false, applies: true },
  { ids: ["p", "L", "L", "d"], moves: false, applies: false },
  { ids: ["p", "L", "d"], moves: false, applies: false },
  { ids: ["p", "L", "U", "x", "d"], moves: false, applies: false },
])("takes $ids for a new order of the same stops: $moves", ({ ids, moves, applies }) => {
  expect(
    isPureStopReorder(
      route,
      ids.map((id) => ({ id })),
    ),
  ).toBe(moves);
  expect(applyStopOrder(route, ids) !== null).toBe(applies);
});

// A stop that the defined order lacks keeps its place, even in front, and one that has left the
// list does not come back.
it.each([
  { defined: "p b d", current: "p x b d", merged: "p x b d" },
  { defined: "p c b d", current: "p b c d", merged: "p c b d" },
  { defined: "p c b d", current: "x p b d", merged: "x p b d" },
])("keeps the arrangement $defined when the list is $current", ({ defined, current, merged }) => {
  expect(mergeDefinedStopOrder(defined.split(" "), current.split(" ")).join(" ")).toBe(merged);
});

// With activities, each loading stop precedes each unloading one, so p and L need no order between
// them. A defined order with U ahead of L drops L<U.
it.each([
  { activities: false, defined: undefined, needs: "p<L p<U p<d" },
  { activities: true, defined: undefined, needs: "p<U p<d L<U L<d" },
  { activities: true, defined: ["p", "U", "L", "d"], needs: "p<U p<d L<d" },
])("loads before it unloads: $needs", ({ activities, defined, needs }) => {
  expect(pairs(stopDependenciesFor(route, defined, { activities }))).toBe(needs);
});

it("names the dependency that is broken first on the way", () => {
  const dependencies = [
    { before: "p", after: "c" },
    { before: "p", after: "b" },
  ];
  // The order of the stops decides, not that of the dependencies: b is met before c, so p<b is
  // named.
  expect(firstViolatedStopDependency(["b", "c", "p"], dependencies)).toEqual({ before: "p", after: "b" });
  expect(firstViolatedStopDependency(["p", "b", "c"], dependencies)).toBeUndefined();
});
