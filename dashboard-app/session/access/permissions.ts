/*
 * Turns the table of permissions and their roles into one yes-or-no function per permission. Each
 * accepts roles in either form, normalizes them and says yes if at least one of them grants the
 * permission; with no roles the answer is no.
 */
import { normalizeRoleList, PERMISSION_ROLES, type Permission } from "#auth-config";

/** A member's roles, as a list or as one text with commas. */
export type Roles = readonly string[] | string | null | undefined;

const hasPermission = (permission: Permission) => {
  // Widened to plain strings, since `includes` on a list of literal roles would not accept any
  // string as a role.
  const granting: readonly string[] = PERMISSION_ROLES[permission];
  return (roles: Roles): boolean => normalizeRoleList(roles).some((role) => granting.includes(role));
};

export const canAccessFleetControlCenter = hasPermission("fleetControl");
export const canAccessFleetDriver = hasPermission("fleetDriving");
export const canAccessBusinessOrdersFromRoles = hasPermission("businessOrders");
export const canAccessFacilityOperationsFromRoles = hasPermission("facilityOperations");
export const canManageBusinessOperationsFromRoles = hasPermission("businessManagement");
/** Also opens the fleet's invoices. */
export const canManageFleetBillingFromRoles = hasPermission("fleetBilling");

/**
 * One function under all the names below, so a change to "fleetAdministration" moves them
 * together. A right that needs other roles has to get its own permission.
 */
const administersFleet = hasPermission("fleetAdministration");
export const canManageFleetCompanyDetailsFromRoles = administersFleet;
export const canManageFleetCompanyRulesFromRoles = administersFleet;
export const canManageFleetJoinRequestsFromRoles = administersFleet;
export const canManageFleetPlatformAccessFromRoles = administersFleet;
export const canManageFleetPromotionsFromRoles = administersFleet;
export const canManageFleetSubcontractTermsFromRoles = administersFleet;
export const canManageFleetSettingsFromRoles = administersFleet;
export const canManageFleetPricingFromRoles = administersFleet;
export const canManagePodDestinationsFromRoles = administersFleet;
export const canUseAssistantConnectorsFromRoles = administersFleet;
