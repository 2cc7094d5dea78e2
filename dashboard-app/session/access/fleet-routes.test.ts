/*
 * Checks where a fleet's members begin and are led, from their modules and roles, and when a
 * missing module is offered.
 */
import { expect, it } from "vitest";
import { fleetModuleUpsell } from "./entitlements";
import {
  resolveFleetAccess,
  resolveFleetControlDefaultRoute,
  resolveFleetControlRedirectForPath,
} from "./fleet-routes";

const having = (...modules: string[]) => modules.map((module) => ({ module, enabled: true }));

// "platform_orders" alone fails the first route, which needs both modules, and the second, so it
// lands on orders. "payments" lands on the inbox, which needs no module and stands before billing
// in the list.
it.each([
  [["platform_orders", "marketplace_dispatch"], "/fleet/platform"],
  [["platform_orders"], "/fleet/orders"],
  [["internal_orders"], "/fleet/dispatch"],
  [["payments"], "/fleet/inbox"],
])("begins the control centre with %j at %s", (modules, route) => {
  expect(resolveFleetControlDefaultRoute(having(...modules))).toBe(route);
});

// Customers is a section whose module is lacking here. Settings and driver pages are no listed
// sections, so they are left alone.
it.each([
  ["/de/fleet/customers?x=1", "/fleet/dispatch"],
  ["/de/fleet/dispatch/", null],
  ["/de/fleet/inbox", null],
  ["/de/fleet/settings", null],
  ["/de/fleet/driver/jobs", null],
  ["/de/fleet", null],
  ["/de/business/billing", null],
])("leads a fleet with nothing but its own orders from %s to %s", (pathname, route) => {
  const entitlements = having("internal_orders");
  expect(resolveFleetControlRedirectForPath({ pathname, locale: "de", entitlements })).toBe(route);
});

// Whoever may both control and drive begins in the control centre. No modules are passed here,
// hence the inbox.
it.each([
  ["fleet_dispatcher", true, false, "/fleet/inbox"],
  ["driver", false, true, "/fleet/driver/assignments"],
  ["owner, driver", true, true, "/fleet/inbox"],
  ["member", false, false, "/fleet/access-denied"],
])("lets %s control: %s, drive: %s, begin at %s", (roles, controls, drives, route) => {
  expect(resolveFleetAccess(roles)).toEqual({
    canAccessControlCenter: controls,
    canAccessFleetDriver: drives,
    defaultFleetRoute: route,
    isUnsupportedFleetUser: !controls && !drives,
  });
});

// Null means that the modules are not known; an empty list means that there are none.
it("offers a module only to an organization that is known to lack it", () => {
  expect(fleetModuleUpsell(null, "ai_agent")).toBe(false);
  expect(fleetModuleUpsell([], "ai_agent")).toBe(true);
  expect(fleetModuleUpsell(having("ai_agent"), "ai_agent")).toBe(false);
});
