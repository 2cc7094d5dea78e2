/*
 * Defines the header's tabs for each role and answers two questions about them: which tab the
 * current address belongs to, and which tabs a member may see. Both answers come from the same
 * records, so a new tab is added in one place and its position there is its position on screen.
 * The open tab is found from the path alone, without regard to permissions. Visibility is decided
 * from roles first and from the organization's modules second.
 */
import { stripLocalePrefix } from "#app/runtime";
import { type Entitlements, modulesEnabled } from "../access/entitlements";
import {
  canAccessBusinessOrdersFromRoles,
  canAccessFacilityOperationsFromRoles,
  canAccessFleetControlCenter,
  canManageBusinessOperationsFromRoles,
  canManageFleetBillingFromRoles,
  type Roles,
} from "../access/permissions";
import { WORKSPACE_ENTRY_PATHS } from "../scope/workspace-entry";

/** Whom a header serves. `fleet-driver` is a member who only drives for the fleet. */
export type DashboardHeaderRole = "personal" | "business" | "driver" | "fleet" | "fleet-driver";

/**
 * `id` is what other code refers to, such as the `hidden` list and the special cases in
 * `activeDashboardTab`. The last segment of `href` also serves to match addresses, so changing it
 * changes which pages light up the tab.
 */
type TabRecord<Label extends string> = {
  id: string;
  href: string;
  label: Label;
  /** What the organization needs for the page: one of these, or with `moduleMatch` all of them. */
  modules?: readonly string[];
  /**
   * With `platform` set to `all`, a fleet that has only `internal_orders` sees the orders tab but
   * not the platform one.
   */
  moduleMatch?: "all";
  /** Shows the tab even so, but closed. */
  missingEntitlement?: "disable";
  /** Pages that only some members may open. */
  isFor?: (roles: Roles) => boolean;
};

/**
 * Returns its argument unchanged and exists for the types: the `const` parameter keeps each label
 * as a literal, so `DashboardTab` carries the exact translation keys instead of plain strings.
 */
const defineTabs = <const Label extends string>(tabs: Record<DashboardHeaderRole, readonly TabRecord<Label>[]>) => tabs;

/** The header's tabs in their order. */
export const dashboardTabRoutes = defineTabs({
  personal: [
    { id: "order", href: "/", modules: ["platform_orders"], label: "dashboardHeader.tabs.placeOrder" },
    { id: "orders", href: "/orders", modules: ["platform_orders"], label: "dashboardHeader.tabs.orders" },
    { id: "inbox", href: "/inbox", label: "dashboardHeader.tabs.inbox" },
    { id: "wallet", href: "/wallet", modules: ["payments"], label: "dashboardHeader.tabs.wallet" },
    { id: "favorites", href: "/favorites", modules: ["platform_orders"], label: "dashboardHeader.tabs.favorites" },
    { id: "promotions", href: "/promotions", label: "dashboardHeader.tabs.rewards" },
  ],
  business: [
    {
      id: "order",
      href: "/business",
      modules: ["platform_orders"],
      isFor: canAccessBusinessOrdersFromRoles,
      label: "businessDashboardHeader.tabs.placeOrder",
    },
    {
      id: "orders",
      href: "/business/orders",
      modules: ["platform_orders"],
      isFor: canAccessBusinessOrdersFromRoles,
      label: "businessDashboardHeader.tabs.orders",
    },
    {
      id: "operations",
      href: "/business/operations",
      modules: ["facility_operations"],
      missingEntitlement: "disable",
      isFor: canAccessFacilityOperationsFromRoles,
      label: "businessDashboardHeader.tabs.operations",
    },
    { id: "inbox", href: "/business/inbox", label: "businessDashboardHeader.tabs.inbox" },
    {
      id: "wallet",
      href: "/business/billing",
      modules: ["payments"],
      isFor: canManageBusinessOperationsFromRoles,
      label: "businessDashboardHeader.tabs.billing",
    },
    {
      id: "administration",
      href: "/business/analytics",
      isFor: canAccessBusinessOrdersFromRoles,
      label: "businessDashboardHeader.tabs.administration",
    },
  ],
  driver: [
    { id: "jobs", href: "/driver/jobs", label: "driverHeader.tabs.jobs" },
    { id: "orders", href: "/driver/orders", label: "driverHeader.tabs.orders" },
    { id: "inbox", href: "/driver/inbox", label: "driverHeader.tabs.inbox" },
    { id: "wallet", href: "/driver/wallet", label: "driverHeader.tabs.wallet" },
    { id: "promotions", href: "/driver/promotions", label: "driverHeader.tabs.promotions" },
  ],
  fleet: [
    { id: "my-jobs", href: "/fleet/driver/assignments", label: "fleetHeader.tabs.myJobs" },
    {
      id: "platform",
      href: "/fleet/platform",
      modules: ["platform_orders", "marketplace_dispatch"],
      moduleMatch: "all",
      label: "fleetHeader.tabs.platform",
    },
    { id: "dispatch", href: "/fleet/dispatch", label: "fleetHeader.tabs.dispatch" },
    { id: "ai", href: "/fleet/ai", modules: ["ai_agent"], label: "fleetHeader.tabs.trovelaAi" },
    {
      id: "orders",
      href: "/fleet/orders",
      modules: ["platform_orders", "marketplace_dispatch", "internal_orders"],
      label: "fleetHeader.tabs.orders",
    },
    {
      id: "invoices",
      href: "/fleet/invoices",
      isFor: canManageFleetBillingFromRoles,
      label: "fleetHeader.tabs.invoices",
    },
    { id: "inbox", href: "/fleet/inbox", label: "fleetHeader.tabs.inbox" },
    { id: "fleet", href: "/fleet/fleet", modules: ["fleet_management"], label: "fleetHeader.tabs.administration" },
    {
      id: "wallet",
      href: "/fleet/billing",
      modules: ["payments"],
      isFor: canManageFleetBillingFromRoles,
      label: "fleetHeader.tabs.wallet",
    },
  ],
  "fleet-driver": [
    { id: "assignments", href: "/fleet/driver/assignments", label: "fleetHeader.driverTabs.assignments" },
    { id: "jobs", href: "/fleet/driver/jobs", label: "fleetHeader.driverTabs.jobs" },
    { id: "profile", href: "/fleet/driver/profile", label: "fleetHeader.driverTabs.profile" },
    { id: "promotions", href: "/fleet/driver/promotions", label: "fleetHeader.driverTabs.promotions" },
  ],
});

export type DashboardTab = (typeof dashboardTabRoutes)[DashboardHeaderRole][number];

/**
 * The workspace entries know nothing of `fleet-driver`, so its home is added here; the `Record`
 * type makes a role without a home a compile error.
 */
export const DASHBOARD_HOME_PATHS: Readonly<Record<DashboardHeaderRole, string>> = {
  ...WORKSPACE_ENTRY_PATHS,
  "fleet-driver": "/fleet/driver/assignments",
};

export const DASHBOARD_SETTINGS_PATHS: Readonly<Record<DashboardHeaderRole, string>> = {
  personal: "/settings",
  business: "/business/settings",
  driver: "/driver/settings",
  fleet: "/fleet/settings",
  "fleet-driver": "/fleet/driver/settings",
};

/** The inbox of those whose tabs have none. The header leads there beside the settings. */
export const DASHBOARD_INBOX_PATHS: Readonly<Partial<Record<DashboardHeaderRole, string>>> = {
  "fleet-driver": "/fleet/driver/inbox",
};

/** The pages that share the side navigation of a business's administration. */
export const BUSINESS_ADMINISTRATION_PATHS = ["/business/analytics", "/business/favorites", "/business/promotions"];

/**
 * Gives undefined for `/`, so the personal home tab never matches by segment and is found through
 * the empty path instead.
 */
const lastSegment = (path: string) => path.split("/").filter(Boolean).at(-1);

/** The tab that an open page belongs to, or an empty text. */
export function activeDashboardTab(pathname: string, role: DashboardHeaderRole): string {
  if (!pathname) return "";
  // Dropping empty parts makes leading, trailing and doubled slashes irrelevant.
  const segments = stripLocalePrefix(pathname).split("/").filter(Boolean);
  // Must come before the general case, which would take off `fleet` alone and leave `driver` as
  // the section. For this role `/fleet/driver/promotions` is cut down to `promotions`.
  if (role === "fleet-driver" && segments[0] === "fleet" && segments[1] === "driver") segments.splice(0, 2);
  else if (["business", "driver", "fleet"].includes(segments[0] ?? "")) segments.shift();
  const [section] = segments;
  const tabs: readonly DashboardTab[] = dashboardTabRoutes[role] ?? [];
  // Nothing is left at a workspace's root. A fleet's root belongs to `platform`, although
  // `my-jobs` is first in its list; for the other roles the first tab is the home, so `/business`
  // gives `order`.
  if (!section) return role === "fleet" ? "platform" : (tabs[0]?.id ?? "");
  // The tab's address ends in `assignments`, so without this line `/fleet/driver/jobs` would match
  // no tab.
  if (role === "fleet" && section === "driver") return "my-jobs";
  if (role === "fleet" && (section === "calendar" || section === "scheduler")) return "dispatch";
  // Favorites and promotions have no business tab of their own; `/business/favorites` lights up
  // `administration`.
  if (role === "business" && BUSINESS_ADMINISTRATION_PATHS.some((path) => lastSegment(path) === section)) {
    return "administration";
  }
  // Compares only the first remaining segment, so deeper pages keep their tab:
  // `/de/fleet/billing/plans` becomes `billing`, the end of the wallet's address. Pages without a
  // tab, such as the settings, give an empty text.
  return tabs.find(({ href }) => lastSegment(href) === section)?.id ?? "";
}

type TabConditions = {
  entitlements: Entitlements;
  roles: Roles;
  /** Tabs that are left out for other reasons, such as a feature that is switched off. */
  hidden: readonly string[];
};

/** The tabs that a member sees; one that the plan lacks may stay in view, closed. */
export function visibleDashboardTabs(role: DashboardHeaderRole, { entitlements, roles, hidden }: TabConditions) {
  // A fleet member without access to the control center keeps `my-jobs` and nothing else, whatever
  // the organization's modules allow.
  const onlyDrives = role === "fleet" && !canAccessFleetControlCenter(roles);
  return dashboardTabRoutes[role].flatMap((tab) => {
    // The comparison with `false` matters: a tab without `isFor` yields undefined and stays. Since
    // this runs before the modules are looked at, a tab barred by role disappears completely, even
    // one that would otherwise be shown closed.
    if (hidden.includes(tab.id) || tab.isFor?.(roles) === false || (onlyDrives && tab.id !== "my-jobs")) return [];
    // An empty list has to count as enabled, or tabs that name no modules, such as the inbox,
    // would vanish.
    const isOpen = modulesEnabled(entitlements, tab.modules ?? [], { match: tab.moduleMatch });
    // A business owner without `facility_operations` gets `operations` with `isDisabled` true,
    // while a missing module on a tab without that setting removes it.
    return isOpen || tab.missingEntitlement === "disable" ? [{ tab, isDisabled: !isOpen }] : [];
  });
}
