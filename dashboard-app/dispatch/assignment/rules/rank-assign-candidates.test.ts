/*
 * Checks the order of the candidates, who is recommended, and that a later presence update leaves
 * that order alone. The rows start from one helper driver and change only what their case is
 * about, with a fixed clock and no active jobs, so the differences in score come from status,
 * distance, location and vehicle.
 */
import { expect, it } from "vitest";
import type { FleetDriver } from "#app/fleet/drivers";
import { type AssignRanking, rankAssignCandidates, withLivePresence } from "./rank-assign-candidates";

const nowMs = Date.parse("2026-05-04T10:00:00Z");
const pickup = { latitude: 50.94, longitude: 6.96 };

/**
 * The three ids differ on purpose, so a rule that is asked with the wrong one finds nobody. The
 * default place is about 1.1 km from the pickup, which earns roughly 39 of the 40 points for
 * nearness.
 */
const driver = (id: string, fields: Partial<FleetDriver> = {}): FleetDriver => ({
  id,
  memberId: `m-${id}`,
  userId: `u-${id}`,
  name: id,
  email: null,
  phone: null,
  status: "online",
  lastSeenAt: new Date(nowMs - 30_000).toISOString(),
  location: { latitude: 50.95, longitude: 6.96 },
  ...fields,
});
const far = { location: { latitude: 51.9, longitude: 6.96 } };
const nowhere = { location: null };

type Case = { name: string; drivers: FleetDriver[]; order: string[]; best?: string; ranking?: Partial<AssignRanking> };

// The top place alone does not earn a recommendation. The blocked driver outscores the busy one,
// about 99 to 69, yet comes last, and the busy one who moves up is not recommended either. "small"
// still leads after losing 30 points for the vehicle, and "lost" is below zero with 10 for offline
// less 20 for no location.
it.each<Case>([
  { name: "the nearest", drivers: [driver("far", far), driver("near")], order: ["near", "far"], best: "near" },
  {
    name: "the nearer one of two who score alike",
    // Beyond 50 km nobody gets points for being near.
    drivers: [driver("farther", { location: { latitude: 53, longitude: 7 } }), driver("far", far)],
    order: ["far", "farther"],
    best: "far",
  },
  {
    name: "nobody in the place of a blocked one",
    drivers: [driver("blocked"), driver("busy", { status: "busy" })],
    order: ["busy", "blocked"],
    ranking: { companyRules: { driver: (id) => (id === "blocked" ? "No licence" : null) } },
  },
  {
    name: "nobody whose vehicle does not suit",
    drivers: [driver("offline", { ...nowhere, status: "offline" }), driver("small")],
    order: ["small", "offline"],
    ranking: { driverVehiclesFit: ([memberId]) => (memberId === "m-small" ? false : undefined) },
  },
  {
    name: "nobody who has no points",
    drivers: [driver("lost", { ...nowhere, status: "offline", lastSeenAt: null })],
    order: ["lost"],
  },
])("recommends $name", ({ drivers, order, best, ranking }) => {
  const candidates = rankAssignCandidates(drivers, { pickup, activeJobsOf: () => 0, nowMs, ...ranking });
  expect(candidates.map((candidate) => candidate.driver.id)).toEqual(order);
  const recommended = candidates.filter((candidate) => candidate.recommended);
  expect(recommended.map((candidate) => candidate.driver.id)).toEqual(best ? [best] : []);
});

it("tells who can be reached now without moving the list", () => {
  // Ranked as near, back, away: about 99, 69 and 10 points.
  const begun = [driver("near"), driver("back", { status: "busy" }), driver("away", { ...far, status: "offline" })];
  const ranked = rankAssignCandidates(begun, { pickup, activeJobsOf: () => 0, nowMs });
  // Comes in another order and with changed states; ranked afresh, "near" would fall behind the
  // other two.
  const now = [driver("away"), driver("back"), driver("near", { status: "busy" })];
  const shown = withLivePresence(ranked, now, nowMs).map((entry) => [entry.driver.id, entry.operationalPresence]);
  expect(shown).toEqual([
    ["near", "busy"],
    ["back", "available_now"],
    ["away", "available_now"],
  ]);
});
