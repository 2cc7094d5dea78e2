/*
 * Decides which sections of the administration exist for a member, which are locked, and which one
 * opens for a requested tab. One function judges whether a section is allowed, from the plan's
 * modules and the context; the locked, listed and resolving functions build on it. A tab from an
 * address has to be normalized first, since they take known sections and no free text.
 */
import {
  type Entitlements,
  FLEET_SUBSECTION_MODULES,
  hasMarketplacePlatformAccess,
  modulesEnabled,
} from "#app/session";

/** What a fleet is run with. Where a section is not there for somebody, the first one that is takes its place. */
export const FLEET_ADMIN_SECTIONS = [
  "team",
  "drivers",
  "vehicles",
  "crm",
  "services",
  "invoice-settings",
  "cost-profiles",
  "requests",
  "telematics",
  "company-profile",
  "company-blocks",
  "company-customers",
  "connectors",
  "direct-orders",
  "booking-pages",
  "email-intake",
  "booking-embeds",
  "banner-promotion",
  "missions",
  "referral",
  "operations-internal-orders",
  "operations-proof-of-delivery",
  "pod-destinations",
  "energy-overview",
  "energy-readiness",
  "energy-transformation",
  "energy-reports",
  "analytics",
] as const;
export type FleetAdminSection = (typeof FLEET_ADMIN_SECTIONS)[number];

/**
 * Narrows a free string to the union, so that code behind it can use the id as a section without a
 * cast.
 */
export const isFleetAdminSection = (id: string): id is FleetAdminSection =>
  (FLEET_ADMIN_SECTIONS as readonly string[]).includes(id);

/** They stay in the navigation without their module and then show what it would bring. */
const FLEET_ADMIN_UPSELL_SECTIONS: readonly FleetAdminSection[] = [
  "operations-internal-orders",
  "energy-overview",
  "energy-readiness",
  "energy-transformation",
  "energy-reports",
];

const REWARD_PROGRAM_SECTIONS: readonly FleetAdminSection[] = ["banner-promotion", "referral"];

/** What decides about sections besides the modules of the plan. */
export type FleetAdminSectionContext = {
  telematicsEnabled: boolean;
  assistantConnectorsEnabled: boolean;
  driverJoinRequestsEnabled: boolean;
  /**
   * Just an explicit false hides the reward sections; left out or undefined, it does not.
   */
  rewardProgramsEnabled?: boolean;
};

/** Older links name some sections differently. */
const aliases = new Map<string, FleetAdminSection>([
  ["operations", "operations-internal-orders"],
  ["energy", "energy-overview"],
  ["customer-accounts", "crm"],
  ["booking-prices", "services"],
]);

/**
 * Aliases go first: "energy" becomes "energy-overview". Null ends as an empty string, which is no
 * section, and so gives "team", as any unknown tab does.
 */
export function normalizeFleetAdminTab(tab: string | null | undefined): FleetAdminSection {
  const id = aliases.get(tab ?? "") ?? tab ?? "";
  return isFleetAdminSection(id) ? id : "team";
}

export function isFleetAdminSectionAllowed(
  section: FleetAdminSection,
  entitlements: Entitlements,
  context: FleetAdminSectionContext,
): boolean {
  // These switches come before the modules, so a plan that holds the module cannot bring back what
  // the context turns off.
  if (section === "connectors" && !context.assistantConnectorsEnabled) return false;
  if (section === "telematics" && !context.telematicsEnabled) return false;
  if (REWARD_PROGRAM_SECTIONS.includes(section) && context.rewardProgramsEnabled === false) return false;
  // Returns at once, so the table of modules has no say in this section: it takes both the switch
  // and access to the marketplace.
  if (section === "requests") {
    return context.driverJoinRequestsEnabled && hasMarketplacePlatformAccess(entitlements);
  }
  // The wider type allows a lookup for sections that the table does not name. They get an empty
  // list, that is, no module to ask for.
  const modules: Partial<Record<string, readonly string[]>> = FLEET_SUBSECTION_MODULES;
  return modulesEnabled(entitlements, modules[section] ?? [], { match: "all" });
}

type Gate = Parameters<typeof isFleetAdminSectionAllowed>;

/**
 * Without entitlements nothing is locked, so no upsell shows before a plan is known. An empty list
 * is a plan, though, and locks.
 */
export const isFleetAdminSectionLocked = (...[section, entitlements, context]: Gate): boolean =>
  Boolean(entitlements) &&
  FLEET_ADMIN_UPSELL_SECTIONS.includes(section) &&
  !isFleetAdminSectionAllowed(section, entitlements, context);

/**
 * An upsell section is listed in either case, so whatever is locked is also in view.
 */
export const isFleetAdminSectionListed = (...[section, entitlements, context]: Gate): boolean =>
  FLEET_ADMIN_UPSELL_SECTIONS.includes(section) || isFleetAdminSectionAllowed(section, entitlements, context);

/** The section to show for the one that is asked for. */
export function resolveFleetAdminTab(...[requested, entitlements, context]: Gate): FleetAdminSection {
  if (isFleetAdminSectionListed(requested, entitlements, context)) return requested;
  // The search asks for allowed and not for listed, so nobody lands on an upsell unasked. The
  // order of FLEET_ADMIN_SECTIONS decides who takes over, and moving an entry there changes it.
  // "team" also stands in when nothing at all is allowed.
  return FLEET_ADMIN_SECTIONS.find((id) => isFleetAdminSectionAllowed(id, entitlements, context)) ?? "team";
}
