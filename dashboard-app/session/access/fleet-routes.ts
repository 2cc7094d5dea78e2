/*
 * Decides where fleet members begin and which control centre pages they are led away from. Module
 * lists say what opens each route and section; `resolveFleetControlRedirectForPath` tests a page's
 * section and, if it is closed, falls back on the first route that the organization's modules
 * open. `resolveFleetAccess` goes by roles alone.
 */
import { type Entitlements, modulesEnabled } from "./entitlements";
import { canAccessFleetControlCenter, canAccessFleetDriver, type Roles } from "./permissions";

/**
 * Without `moduleMatch`, one of the modules is enough; an empty list needs none.
 */
type FleetControlRoute = { href: string; modules: readonly string[]; moduleMatch?: "all" | "any" };

/** Where the control centre begins: with the first of these that the organization has. */
export const FLEET_CONTROL_ROUTES: readonly FleetControlRoute[] = [
  { href: "/fleet/platform", modules: ["platform_orders", "marketplace_dispatch"], moduleMatch: "all" },
  { href: "/fleet/dispatch", modules: ["marketplace_dispatch", "internal_orders"] },
  { href: "/fleet/orders", modules: ["platform_orders", "marketplace_dispatch", "internal_orders"] },
  { href: "/fleet/inbox", modules: [] },
  { href: "/fleet/fleet", modules: ["fleet_management"] },
  { href: "/fleet/billing", modules: ["payments"] },
];

/** The modules of which one opens a section of the control centre. */
export const FLEET_SECTION_MODULES: Readonly<Record<string, readonly string[]>> = {
  ai: ["ai_agent"],
  billing: ["payments"],
  calendar: ["internal_orders"],
  customers: ["customer_accounts"],
  dispatch: ["marketplace_dispatch", "internal_orders"],
  fleet: ["fleet_management"],
  inbox: [],
  orders: ["platform_orders", "marketplace_dispatch", "internal_orders"],
  platform: ["platform_orders"],
  scheduler: ["internal_orders"],
};

/** The modules that open an area inside a section; all of them are needed. */
export const FLEET_SUBSECTION_MODULES = {
  "booking-pages": ["customer_portal"],
  "booking-prices": ["customer_portal", "fleet_tariffs"],
  "booking-embeds": ["customer_portal"],
  "email-intake": ["customer_portal"],
  "operations-internal-orders": ["internal_orders"],
  "operations-proof-of-delivery": ["native_pod"],
  "pod-destinations": ["internal_orders"],
  "energy-overview": ["fleet_operations"],
  "energy-readiness": ["fleet_operations"],
  "energy-transformation": ["fleet_operations"],
  "energy-reports": ["fleet_operations"],
} as const satisfies Record<string, readonly string[]>;

const ACCESS_DENIED_ROUTE = "/fleet/access-denied";

/**
 * The order of the list decides. The inbox needs no module, so the search goes no further than
 * that, even with no entitlements at all.
 */
export function resolveFleetControlDefaultRoute(entitlements?: Entitlements): string {
  const allowed = FLEET_CONTROL_ROUTES.find(({ modules, moduleMatch }) =>
    modulesEnabled(entitlements, modules, { match: moduleMatch }),
  );
  return allowed?.href ?? ACCESS_DENIED_ROUTE;
}

type FleetPath = { pathname: string; locale: string; entitlements: Entitlements };

/** Where a page of the control centre leads instead, if the organization lacks its section. */
export function resolveFleetControlRedirectForPath({ pathname, locale, entitlements }: FleetPath): string | null {
  // "/de/fleet/customers?x=1" loses its query and becomes "de", "fleet", "customers"; the next
  // line drops "de" if that is the locale. Empty parts from leading, doubled or trailing slashes
  // fall out.
  const segments = (pathname.trim().split(/[?#]/)[0] ?? "").split("/").filter(Boolean);
  if (segments[0] === locale) segments.shift();
  const [workspace, section = ""] = segments;
  // `Object.hasOwn` keeps inherited names such as "toString" from counting as sections. "/fleet"
  // itself gives an empty section and is not redirected.
  if (workspace !== "fleet" || !Object.hasOwn(FLEET_SECTION_MODULES, section)) return null;
  // Unknown entitlements count as lacking, so before they are loaded a section that needs a module
  // already leads to the inbox.
  if (modulesEnabled(entitlements, FLEET_SECTION_MODULES[section] ?? [])) return null;
  // The target's own section is open to the same entitlements, so one redirect does not set off
  // another. It carries no locale.
  return resolveFleetControlDefaultRoute(entitlements);
}

export type FleetAccess = {
  canAccessControlCenter: boolean;
  canAccessFleetDriver: boolean;
  defaultFleetRoute: string;
  isUnsupportedFleetUser: boolean;
};

/** What a member of a fleet may open, and where the member begins. */
export function resolveFleetAccess(roles: Roles): FleetAccess {
  const controls = canAccessFleetControlCenter(roles);
  const drives = canAccessFleetDriver(roles);
  // Used only for members without control; with both rights the control centre wins. Its route is
  // resolved without entitlements, which makes it the inbox.
  const driverRoute = drives ? "/fleet/driver/assignments" : ACCESS_DENIED_ROUTE;
  return {
    canAccessControlCenter: controls,
    canAccessFleetDriver: drives,
    defaultFleetRoute: controls ? resolveFleetControlDefaultRoute() : driverRoute,
    isUnsupportedFleetUser: !controls && !drives,
  };
}
