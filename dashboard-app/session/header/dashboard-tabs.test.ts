/*
 * Checks which tab counts as open for a path, which tabs a member gets to see, and who may open
 * the driver's view. The tables run against the real tab records and permission helpers, with
 * nothing mocked. A change to a record's order, modules or role check therefore shows up here.
 */
import { expect, it } from "vitest";
import {
  activeDashboardTab,
  DASHBOARD_INBOX_PATHS,
  type DashboardHeaderRole,
  dashboardTabRoutes,
  visibleDashboardTabs,
} from "./dashboard-tabs";
import { isFleetDriverViewAvailable } from "./fleet-driver-view";

// Covers the cases a plain match on the address would miss: locale prefixes, deeper pages, a
// workspace's root, and sections that belong to a tab with another address. `xx` is not taken for
// a locale, so it is itself the section and matches no tab.
it.each<[DashboardHeaderRole, string, string]>([
  ["fleet", "/en/fleet", "platform"],
  ["fleet", "/de/fleet/billing/plans", "wallet"],
  ["fleet", "/fleet/orders/ord_1", "orders"],
  ["fleet", "/fleet/scheduler", "dispatch"],
  ["fleet", "/fleet/driver/jobs", "my-jobs"],
  ["fleet", "/fleet/settings", ""],
  ["fleet-driver", "/fleet/driver", "assignments"],
  ["fleet-driver", "/fleet/driver/promotions", "promotions"],
  ["business", "/en/business/billing", "wallet"],
  ["business", "/business/favorites", "administration"],
  ["business", "/business/operations", "operations"],
  ["personal", "/en", "order"],
  ["personal", "/favorites", "favorites"],
  ["personal", "/xx/orders", ""],
  ["personal", "", ""],
])("%s on %s has the tab '%s' open", (role, path, tab) => {
  expect(activeDashboardTab(path, role)).toBe(tab);
});

it("leads everybody to one inbox", () => {
  for (const [role, tabs] of Object.entries(dashboardTabRoutes)) {
    const hasTab = tabs.some(({ id }) => id === "inbox");
    // Holds both ways: a role has an entry in `DASHBOARD_INBOX_PATHS` exactly when its tabs lack
    // an inbox. The role is passed as the message, to name the one that fails.
    expect(DASHBOARD_INBOX_PATHS[role as DashboardHeaderRole] === undefined, role).toBe(hasTab);
  }
});

const enabled = (...modules: string[]) => modules.map((module) => ({ module, enabled: true }));

// The modules and the role narrow the tabs separately. The dispatcher's fleet has `payments`, yet
// the role keeps the wallet away; the owner may see everything, but lacks the administration tab
// because `fleet_management` is not enabled.
it.each<[string, DashboardHeaderRole, string[], string, string]>([
  [
    "an owner",
    "fleet",
    ["platform_orders", "marketplace_dispatch", "payments"],
    "owner",
    "my-jobs platform dispatch orders invoices inbox wallet",
  ],
  ["a dispatcher", "fleet", ["internal_orders", "payments"], "fleet_dispatcher", "my-jobs dispatch orders inbox"],
  ["a driver", "fleet", ["internal_orders", "payments"], "driver", "my-jobs"],
  ["an operator", "business", ["platform_orders", "payments"], "operator", "order orders inbox administration"],
  ["a facility operator", "business", ["facility_operations", "payments"], "facility_operator", "operations inbox"],
  ["a business owner", "business", ["payments"], "owner", "(operations) inbox wallet administration"],
])("shows %s of a %s with %o the tabs that fit", (_, role, modules, roles, shown) => {
  const tabs = visibleDashboardTabs(role, { entitlements: enabled(...modules), roles, hidden: ["ai"] });
  // Writes a closed tab in brackets, so one string checks order, presence and state together.
  expect(tabs.map(({ tab, isDisabled }) => (isDisabled ? `(${tab.id})` : tab.id)).join(" ")).toBe(shown);
});

/**
 * The spaces and capitals in the type make sure that it is normalized before the comparison.
 */
const fleet = { id: "f", type: " FLEET ", role: "driver", name: null, slug: null };
const standing = {
  organizations: [fleet],
  activeOrganizationId: "f",
  startupIntent: null,
  driverOperationalState: null,
};

// Each row changes one thing about a driver in good standing. A suspension counts only for the
// fleet it names, and a blocking intent only while the fleet asked about is the active one.
it.each([
  ["a driver", standing, true],
  [
    "a type in the metadata",
    { ...standing, organizations: [{ ...fleet, type: null, metadata: { accountType: "fleet" } }] },
    true,
  ],
  ["a dispatcher", { ...standing, organizations: [{ ...fleet, role: "fleet_dispatcher" }] }, false],
  ["a suspended driver", { ...standing, driverOperationalState: { organizationId: "f", level: "suspended" } }, false],
  [
    "a driver suspended elsewhere",
    { ...standing, driverOperationalState: { organizationId: "x", level: "suspended" } },
    true,
  ],
  ["a deactivated driver", { ...standing, startupIntent: { type: "driver_deactivated" } }, false],
  [
    "one deactivated in another fleet",
    { ...standing, activeOrganizationId: "x", startupIntent: { type: "driver_deactivated" } },
    true,
  ],
])("opens the driver's view to %s: %s", (_, status, isAvailable) => {
  expect(isFleetDriverViewAvailable("f", status)).toBe(isAvailable);
});
