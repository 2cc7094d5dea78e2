/*
 * Checks which addresses let a page fill the window for drivers, and how a fleet's address and the
 * marker together describe its page.
 */
import { expect, it } from "vitest";
import { isDriverFullBleedPath, isFleetDriverFullBleedPath } from "./driver-pages";
import { describeFleetPage } from "./fleet-page";

// A language in front and a query behind do not disturb the match, but the last segment must match
// whole: "assignmentsx" is not "assignments".
it.each([
  ["/driver/wallet", true, false],
  ["/en/driver/jobs/123", true, false],
  ["/driver/orders", false, false],
  ["/fleet/driver/jobs", false, true],
  ["/fleet/driver/assignments?orderId=o1", false, true],
  ["/fleet/driver/inbox", false, true],
  ["/fleet/driver/assignmentsx", false, false],
  ["/orders", false, false],
])("%s fills the window for a driver: %s, for a fleet's driver: %s", (path, forDriver, forFleetDriver) => {
  expect([isDriverFullBleedPath(path), isFleetDriverFullBleedPath(path)]).toEqual([forDriver, forFleetDriver]);
});

// Each row names only the fields it is about, since toMatchObject ignores the others. Billing
// plans fill the window, but only their checkout is bare.
it.each([
  ["/fleet/dispatch", undefined, { section: "dispatch", isFullBleed: true, isBare: false }],
  ["/fleet/customers", undefined, { isFullBleed: false }],
  ["/fleet/settings", undefined, { isSettings: true, isFullBleed: false }],
  ["/fleet/driver/assignments", "driver", { isDriverOnly: true, isFullBleed: false }],
  ["/fleet/driver/assignments", "control", { isDriverOnly: false, isFullBleed: true }],
  ["/fleet/billing/plans/checkout", undefined, { isBare: true }],
  ["/fleet/billing/plans", undefined, { isBare: false, isFullBleed: true }],
  ["/fleet/platform-access", undefined, { isBare: true }],
] as const)("%s with the marker %s", (path, shell, page) => {
  expect(describeFleetPage(path, shell)).toMatchObject(page);
});
