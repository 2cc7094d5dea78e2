/*
 * Follows driver reports through the three rules that handle them: reducing status words, checking
 * a message and laying the result over listed drivers. Messages are built with the generated
 * schema, so fields left out have the defaults that real messages would have. The merge test uses
 * the output of the check as its input and so covers both together.
 */
import { create, type MessageInitShape } from "@bufbuild/protobuf";
import { expect, it } from "vitest";
import { DataFreshness, DriverRestrictionCause, DriverStateSchema } from "#sdk/gen/dispatch/v1/dispatch_pb";
import { toLiveDriverState } from "./live-driver-state";
import { type LiveDriverFields, mergeLiveDriverStates } from "./merge-live-driver-states";
import { toRosterStatus } from "./roster-status";

/**
 * A valid report of driver u1 in "org", in which each test replaces what it is about. The result
 * is null when the report is refused.
 */
const report = (fields: MessageInitShape<typeof DriverStateSchema>) =>
  toLiveDriverState(create(DriverStateSchema, { driverId: "u1", organizationId: "org", status: "busy", ...fields }), {
    organizationId: "org",
  });

// Case, surrounding blanks and hyphens do not matter: "In-Transit" is looked up as `in_transit`.
// Words that are not known, like `on_break`, count as offline.
it.each([
  ["In-Transit", "busy"],
  [" READY", "online"],
  ["invited", "pending"],
  ["on_break", "offline"],
  ["", "offline"],
])("a driver who is %s is %s", (word, status) => expect(toRosterStatus(word)).toBe(status));

// Both ends of the ranges: the pole and a heading of 0 are kept, 90.5 and 360 are not. The last
// case has valid values that must vanish because the location is redacted.
it.each([
  [{ location: { latitude: 90, longitude: -180 }, headingDegrees: 0 }, { latitude: 90, longitude: -180 }, 0],
  [{ location: { latitude: 90.5, longitude: 7 }, headingDegrees: 10 }, null, undefined],
  [{ location: { latitude: 50, longitude: 7 }, headingDegrees: 360 }, { latitude: 50, longitude: 7 }, undefined],
  [{ location: { latitude: 50, longitude: 7 }, headingDegrees: 10, locationRedacted: true }, null, undefined],
])("%o lies at %o, heading %s", (fields, location, headingDegrees) => {
  expect(report(fields)).toMatchObject({ location });
  expect(report(fields)?.headingDegrees).toBe(headingDegrees);
});

it("ignores reports of nobody and of other fleets", () => {
  expect([report({ driverId: " " }), report({ status: "" }), report({ organizationId: "other" })]).toEqual([
    null,
    null,
    null,
  ]);
});

it("lays reports over the drivers they are about", () => {
  const driver = (userId: string): LiveDriverFields => ({
    userId,
    status: "online",
    location: { latitude: 50, longitude: 7 },
    lastSeenAt: "2026-05-04T10:00:00.000Z",
  });
  const drivers = [driver("u1"), driver("u2")];
  // This report has no location, so the merge has to clear the one the driver had and not keep it.
  const state = report({
    lastSeenAt: { seconds: 0n },
    presenceHealth: DataFreshness.FRESH,
    offlineReason: DriverRestrictionCause.MISSED_OFFERS,
  });
  // The second report is about somebody who is not listed; he must neither be added nor be
  // announced as matched.
  const states = state ? [state, { ...state, driverId: "unknown" }] : [];
  const matched: string[] = [];
  const merged = mergeLiveDriverStates(drivers, states, ({ driverId }) => matched.push(driverId));
  expect(matched).toEqual(["u1"]);
  expect(merged[0]).toMatchObject({
    status: "busy",
    location: null,
    lastSeenAt: "1970-01-01T00:00:00.000Z",
    presenceHealth: "fresh",
    offlineReason: "missed_offers",
  });
  // The very same object, not just an equal one, so that whoever compares by identity sees no
  // change.
  expect(merged[1]).toBe(drivers[1]);
  expect(mergeLiveDriverStates(drivers, [])).toEqual(drivers);
  // With a complete set of reports, the silence about u2 means that he is offline.
  const reset = mergeLiveDriverStates(drivers, states, undefined, { resetUnmatched: true });
  expect(reset[1]).toMatchObject({ userId: "u2", status: "offline", location: null, lastSeenAt: null });
});
