import {
  canAccessFleetControlCenter,
  canManageBusinessOperationsFromRoles,
  canManageFleetBillingFromRoles,
  canManageFleetSettingsFromRoles,
  canUseAssistantConnectorsFromRoles,
  type DashboardHeaderRole,
  type Roles,
} from "#app/session";
import type { SettingsMenuSwitches, SettingsSection } from "./settings-menu-items";

/** Which sections a member finds in the settings of a workspace. */
export function settingsAccess(workspace: DashboardHeaderRole, roles: Roles, isOnMarketplace = false) {
  const isFleet = workspace === "fleet";
  const isBusiness = workspace === "business";
  return {
    showOrganizationSection: isFleet || isBusiness,
    // Drivers need not know who else works for their fleet.
    showMembersSection: isBusiness || (isFleet && canAccessFleetControlCenter(roles)),
    showReferralsSection: isBusiness || (isFleet && isOnMarketplace),
    showComplianceSection: isFleet && isOnMarketplace,
    showCommerceOperationsSection: isBusiness,
    showShopifySection: isBusiness,
    showWooCommerceSection: isBusiness,
    showShopwareSection: isBusiness,
    showInvoiceSection: isFleet && canManageFleetBillingFromRoles(roles),
    showConnectorsSection: isFleet && canUseAssistantConnectorsFromRoles(roles),
    showApiKeysSection: isFleet
      ? canManageFleetSettingsFromRoles(roles)
      : isBusiness && canManageBusinessOperationsFromRoles(roles),
  } satisfies SettingsMenuSwitches;
}

/** Sections whose content depends on what the member may do. */
export const needsRoles = (section: SettingsSection): boolean =>
  ["invoices", "api-keys", "connectors", "organization-members"].includes(section);

/** What an address leads to; null where the member may not look. */
export function permittedSection(
  section: SettingsSection,
  access: ReturnType<typeof settingsAccess>,
): SettingsSection | null {
  if (section === "invoices" && !access.showInvoiceSection) return null;
  if (section === "connectors" && !access.showConnectorsSection) return null;
  if (section === "api-keys" && !access.showApiKeysSection) return "organization-overview";
  if (section === "organization-compliance" && !access.showComplianceSection) return "organization-overview";
  if (section === "organization-members" && !access.showMembersSection) return "organization-overview";
  return section;
}
