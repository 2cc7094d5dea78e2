/*
 * Checks how failures of tour calls are classified and how a broken stop order is put into words.
 * Errors are built as the server would send them, with the reason in an ErrorInfo detail, so the
 * classifiers run on real ConnectErrors. The cases cover the fallback from reason to status code,
 * the refresh before a changed selection is reported, and the choice of text for a moved stop.
 */
import { create } from "@bufbuild/protobuf";
import { Code, ConnectError } from "@connectrpc/connect";
import { expect, it, vi } from "vitest";
import { ORDERS_ERROR_DOMAIN } from "#sdk/errors";
import { ErrorInfoSchema } from "#sdk/gen/google/rpc/error_details_pb";
import { TourSchema } from "#sdk/gen/orders/v1/tour_pb";
import { formatStopConstraintError } from "./stop-constraint-text";
import { tourErrorFromRpc } from "./tour-error";
import {
  classifyTourPlannerError,
  classifyTourSchedulerError,
  rethrowTourAddStateChanged,
  TourAddStateChangedError,
} from "./tour-scheduler-error";

/**
 * By default this is a failed precondition from the orders domain; a case overrides just what it
 * is about.
 */
function refused(reason: string, { code = Code.FailedPrecondition, domain = ORDERS_ERROR_DOMAIN, metadata = {} } = {}) {
  return new ConnectError("refused", code, undefined, [{ desc: ErrorInfoSchema, value: { reason, domain, metadata } }]);
}

// The reason counts only within the orders domain. With "billing" the same reason is ignored and
// the code FailedPrecondition decides, hence notMutable. A plain Error has no code of its own and
// ends as generic.
it.each([
  { name: "a booked driver", error: refused("TOUR_DRIVER_UNAVAILABLE"), kind: "driverBooked" },
  {
    name: "the same of another service",
    error: refused("TOUR_DRIVER_UNAVAILABLE", { domain: "billing" }),
    kind: "notMutable",
  },
  { name: "an older state", error: new ConnectError("x", Code.Aborted), kind: "stale" },
  { name: "a local mistake", error: new Error("Select at least one order"), kind: "generic" },
])("$name is $kind", ({ error, kind }) => {
  expect(classifyTourSchedulerError(error)).toBe(kind);
  // The planner has one kind more than the scheduler; for these failures both must agree.
  expect(classifyTourPlannerError(error)).toBe(kind);
});

it("reads the tour anew before it says that the picked orders no longer fit", async () => {
  const refresh = vi.fn().mockRejectedValue(new Error("offline"));
  // Aborted is not a failed precondition, so the very same error comes back and nothing is read
  // anew.
  const stale = new ConnectError("x", Code.Aborted);
  await expect(rethrowTourAddStateChanged(stale, refresh)).rejects.toBe(stale);
  expect(refresh).not.toHaveBeenCalled();

  // The refresh fails with "offline" here, yet the refusal must still win over that failure.
  const changed = await rethrowTourAddStateChanged(refused("ANY"), refresh).catch((error) => error);
  expect(refresh).toHaveBeenCalledOnce();
  expect(changed).toBeInstanceOf(TourAddStateChangedError);
  expect(classifyTourPlannerError(changed)).toBe("selectionChanged");
});

it("names the stop that comes first", () => {
  const metadata = { expected_stop_id: "s2", expected_sequence: "x" };
  // The domain plays no part here, unlike in the scheduler's classification. The sequence "x" is
  // no number and becomes 0, and absent ids become empty strings.
  expect(tourErrorFromRpc(refused("TOUR_STOP_OUT_OF_SEQUENCE", { metadata, domain: "any" }))).toEqual({
    kind: "stop_out_of_sequence",
    expected: { stopId: "s2", orderId: "", waypointId: "", sequence: 0 },
  });
  expect(tourErrorFromRpc(refused("SOMETHING_ELSE"))).toBeUndefined();
});

const stop = (stopId: string, address: string) => ({
  stopId,
  orderId: "o",
  waypoint: { waypointId: `w-${stopId}` },
  resolvedLocation: { address },
});
const tour = create(TourSchema, { stops: [stop("a", "Kai 1, Köln"), stop("b", "Ring 2, Bonn")] });
/**
 * The goods of order "o" are handled at stop a first, then at stop b.
 */
const dependency = { orderId: "o", before: "w-a", after: "w-b" };

// The text names the other end of the dependency: moving b points to a, moving a points to b. A
// moved stop that is neither end gets both names and the order's reference. If one end is not on
// the tour, a general text has to do.
it.each([
  { moved: "b", check: { dependency }, text: 'errors.comeAfter {"stop":"Kai 1"}' },
  { moved: "a", check: { dependency }, text: 'errors.comeBefore {"stop":"Ring 2"}' },
  { moved: "c", check: { dependency }, text: 'errors.dependency {"before":"Kai 1","after":"Ring 2","reference":"#o"}' },
  { moved: "a", check: { dependency: { ...dependency, after: "gone" } }, text: "errors.stopOrder" },
  { moved: "a", check: { reason: "locked" as const }, text: "errors.lockedStop" },
])("says why $moved may not stand there: $text", ({ moved, check, text }) => {
  const t = (key: string, values?: object) => (values ? `${key} ${JSON.stringify(values)}` : key);
  const result = { valid: false, reason: "precedence" as const, ...check };
  expect(formatStopConstraintError(tour, result, new Map(), t as never, moved)).toBe(text);
});
