/*
 * Checks both halves of address handling: that the schemes keep usable values and drop the rest,
 * and that an address which is parsed and written again comes out unchanged.
 */
import { expect, it } from "vitest";
import { fleetOnboardingSearch } from "#app/onboarding/fleet/setup";
import { parseSearch, stringifySearch } from "./address-text";
import { bookingPageSearch, ordersSearch, returnSearch, workspaceHomeSearch } from "./index";

// The long values lie just past a limit: 129 characters for a record id, and 1025 for an invite
// that may have 1024.
it.each([
  [ordersSearch, "rows=50", { rows: 50 }],
  [ordersSearch, "rows=51&status=done", {}],
  [ordersSearch, "from=2024-02-29&to=2024-02-30", { from: "2024-02-29" }],
  [workspaceHomeSearch, "confirm=1&carrier=+org_1+", { confirm: 1, carrier: "org_1" }],
  [workspaceHomeSearch, "confirm=true&facilityDirection=up", {}],
  [ordersSearch, `orderId=${"a".repeat(129)}&status=active`, { status: "active" }],
  [returnSearch, "returnTo=/\\evil.example", {}],
  [fleetOnboardingSearch, "fleet=org.1&resume=1&returnTo=/de/fleet", { resume: 1, returnTo: "/de/fleet" }],
  [bookingPageSearch, `connect=1&layout=full&invite=${"a".repeat(1025)}`, { connect: true }],
])("reads what it can use of an address", (scheme, address, values) => {
  // toEqual ignores keys whose value is undefined, so a dropped parameter may be absent or
  // undefined.
  expect(scheme(new URLSearchParams(address))).toEqual(values);
});

// Rewriting alone would turn "%20" into "+" and "empty" into "empty=". The spread makes a new
// object, so the remembered text has to be found by content and not by identity.
it.each(["", "?a=1&a=2&note=a%20b&empty&plus=+", "?id=007&connect=1"])("leaves the address %j as it is", (address) => {
  expect(stringifySearch({ ...parseSearch(address) })).toBe(address);
});
