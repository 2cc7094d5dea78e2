/*
 * Checks the way from raw status and stage values to what a reader sees. The first tests read
 * single values, the later ones run whole presentations and the phases of a fleet's order. The
 * draw helper turns a bar into four signs, so that a table row can state the expected bar as text.
 */
import { expect, it } from "vitest";
import { DriverTourState } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { type OrderPhaseInput, resolveOrderLifecyclePhase } from "./order-phase";
import { type OrderProgress, orderTrackingProgress, progressSegments } from "./order-progress";
import { orderStatusKey, trackingStageKey } from "./order-status";
import { orderStatusPresentation } from "./order-status-presentation";

// Prefixes, case, hyphens and synonyms are accepted, but a space is not. "constructor" makes sure
// that a name which plain objects inherit is not taken for a status.
it.each([
  ["orders.v1.ORDER_STATUS_IN_TRANSIT", "in_transit"],
  ["In-Transit", "in_transit"],
  ["intransit", "in_transit"],
  ["delivered", "completed"],
  ["assigned", "accepted"],
  ["canceled", "cancelled"],
  [0, "pending"],
  [9, undefined],
  ["unspecified", undefined],
  ["in transit", undefined],
  ["constructor", undefined],
])("reads the status %j as %s", (value, key) => {
  expect(orderStatusKey(value)).toBe(key);
});

// Unlike with a status, where 0 reads as pending, a stage of 0 gives undefined.
it("reads tracking stages, and 0 as none", () => {
  expect(["order.v1.order-tracking-stage-at-pickup", "canceled", 3, 0].map(trackingStageKey)).toEqual([
    "at_pickup",
    "cancelled",
    "driver_en_route_to_pickup",
    undefined,
  ]);
});

/** The bar as a reader sees it: full, moving, paused and empty segments. */
function draw(progress: OrderProgress): string {
  // Only the active segment has two signs, since a pause concerns nothing else in the bar.
  const signs = { complete: "#", active: progress.activeSegmentPaused ? "=" : ">", pending: "." };
  return progressSegments(progress)
    .map((segment) => signs[segment])
    .join("");
}

// The columns are status, stage, label, bar and colour. In the first two rows the status overrules
// the stage, and the third has no tracking at all. The fourth and fifth share stage and label but
// differ in bar and colour, because only the accepted order has a driver.
it.each([
  ["completed", "finding_driver", "tracking.delivered.label", "####", "green"],
  ["cancelled", "en_route", "tracking.cancelled.label", "#...", "red"],
  ["accepted", undefined, "status.accepted", "....", "blue"],
  ["accepted", "finding_driver", "tracking.finding_driver.label", "#...", "blue"],
  ["pending", "finding_driver", "tracking.finding_driver.label", ">...", "amber"],
  ["accepted", "driver_en_route_to_pickup", "tracking.driver_en_route_to_pickup.label", "#>..", "violet"],
  ["in_transit", "at_waypoint", "tracking.at_waypoint.label", "##=.", "violet"],
] as const)("shows %s, %s as %s %s", (status, trackingStage, label, bar, colour) => {
  const presentation = orderStatusPresentation({ status, trackingStage });
  expect(presentation.statusLabelKey).toBe(label);
  expect(draw(presentation)).toBe(bar);
  expect(presentation.badgeClass).toContain(`bg-${colour}-bg`);
});

it("says how a completed order ended, and only then", () => {
  // No stage is needed, as a completed order counts as delivered; the outcome changes its texts
  // and colour but leaves the four segments.
  const returned = orderStatusPresentation({ status: "completed", outcome: "returned" });
  expect(returned).toMatchObject({ headlineKey: "outcome.returned.headline", segmentCount: 4 });
  expect(returned.toneClass).toContain("amber");
  // Without a stage the order is untracked, so the label comes from the status and the outcome is
  // ignored.
  expect(orderStatusPresentation({ status: "in_transit", outcome: "returned" }).statusLabelKey).toBe(
    "status.in_transit",
  );
  expect(orderTrackingProgress({ status: "accepted" })).toBeUndefined();
});

const { UNASSIGNED, ASSIGNED_ACKNOWLEDGED, EXCEPTION } = DriverTourState;

// An assigned driver outranks a partner's pending offer, and so does an acknowledged tour, but an
// UNASSIGNED one does not. A claim that awaits its driver takes an accepted order back to
// needsAssignment with a moving first segment. An exception changes the phase but keeps the bar of
// the state beneath it.
it.each<[string, Partial<OrderPhaseInput>, string]>([
  ["needsAssignment", {}, ">..."],
  ["assigned", { status: "accepted" }, "#..."],
  ["assignedUnacknowledged", { hasAssignedDriver: true, partnerWait: "offered" }, ">..."],
  ["partnerOffered", { partnerWait: "offered", fleetClaimAwaitingDriver: true }, ">..."],
  ["partnerOffered", { internalOpsState: UNASSIGNED, partnerWait: "offered" }, ">..."],
  ["assigned", { internalOpsState: ASSIGNED_ACKNOWLEDGED, partnerWait: "offered" }, "#..."],
  ["needsAssignment", { status: "accepted", fleetClaimAwaitingDriver: true }, ">..."],
  ["inTransit", { status: "in_transit", trackingStage: "at_waypoint" }, "##=."],
  ["exception", { status: "in_transit", internalOpsState: EXCEPTION }, "##=."],
  ["exception", { status: "accepted", internalOpsState: EXCEPTION }, "#..."],
])("a fleet's order is %s with %j", (phase, input, bar) => {
  // A row names only what differs from a pending order, as its own status overwrites the default.
  const resolved = resolveOrderLifecyclePhase({ status: "pending", ...input });
  expect(resolved.key).toBe(phase);
  expect(draw(resolved)).toBe(bar);
});
