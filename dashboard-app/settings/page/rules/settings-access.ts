import {
  canAccessBusinessOrdersFromRoles,
  canAccessFleetControlCenter,
  canManageBusinessOperationsFromRoles,
  canManageFleetBillingFromRoles,
  canUseAssistantConnectorsFromRoles,
  type DashboardHeaderRole,
  type Roles,
} from "#app/session";
import type { SettingsMenuSwitches, SettingsSection } from "./settings-menu-items";

/** Which sections a member finds in the settings of a workspace. */
export function settingsAccess(workspace: DashboardHeaderRole, roles: Roles, isOnMarketplace = false) {
  const isFleet = workspace === "fleet";
  const isBusiness = workspace === "business";
  const managesBusiness = isBusiness && canManageBusinessOperationsFromRoles(roles);
  return {
    showOrganizationSection: isFleet || isBusiness,
    // Drivers need not know who else works for their fleet.
    showMembersSection: isBusiness || (isFleet && canAccessFleetControlCenter(roles)),
    showReferralsSection: isBusiness || (isFleet && isOnMarketplace),
    showComplianceSection: isFleet && isOnMarketplace,
    showCommerceOperationsSection: isBusiness && canAccessBusinessOrdersFromRoles(roles),
    showShopifySection: managesBusiness,
    showWooCommerceSection: managesBusiness,
    showShopwareSection: managesBusiness,
    showInvoiceSection: isFleet && canManageFleetBillingFromRoles(roles),
    showConnectorsSection: isFleet && canUseAssistantConnectorsFromRoles(roles),
    showApiKeysSection: (isFleet || isBusiness) && canManageFleetBillingFromRoles(roles),
  } satisfies SettingsMenuSwitches;
}

/** Sections that only some members find; whoever may not look sees the organization's own instead. */
const GUARDED = {
  "organization-members": "showMembersSection",
  "organization-compliance": "showComplianceSection",
  "commerce-operations": "showCommerceOperationsSection",
  shopify: "showShopifySection",
  woocommerce: "showWooCommerceSection",
  shopware: "showShopwareSection",
  "api-keys": "showApiKeysSection",
} as const satisfies Partial<Record<SettingsSection, keyof SettingsMenuSwitches>>;

const isGuarded = (section: SettingsSection): section is keyof typeof GUARDED => Object.hasOwn(GUARDED, section);

/** Sections whose content depends on what the member may do. */
export const needsRoles = (section: SettingsSection): boolean =>
  section === "invoices" || section === "connectors" || isGuarded(section);

/** What an address leads to; null where the member may not look. */
export function permittedSection(
  section: SettingsSection,
  access: ReturnType<typeof settingsAccess>,
): SettingsSection | null {
  if (section === "invoices" && !access.showInvoiceSection) return null;
  if (section === "connectors" && !access.showConnectorsSection) return null;
  return isGuarded(section) && !access[GUARDED[section]] ? "organization-overview" : section;
}
