import { normalizeRoleList, PERMISSION_ROLES } from "#auth-config";

/** Whether somebody plans a fleet's work, and does not only drive. */
export function hasDispatchRole(roles: unknown): boolean {
  const planners: readonly string[] = PERMISSION_ROLES.fleetControl;
  return normalizeRoleList(roles).some((role) => planners.includes(role.toLowerCase()));
}

/** Whether somebody may see what the customer pays. A fleet decides for its drivers. */
export function canViewCustomerFare(
  viewer: { organizationType?: string; roles?: unknown },
  { driverCustomerFareVisible = false }: { driverCustomerFareVisible?: boolean },
): boolean {
  const worksInFleet = viewer.organizationType?.trim().toLowerCase() === "fleet";
  return !worksInFleet || driverCustomerFareVisible || hasDispatchRole(viewer.roles);
}
