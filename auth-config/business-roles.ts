import { normalizeRoleList } from "./members";
import type { OrganizationRole } from "./roles";

/** What a member of a business can be, the highest first. */
export const BUSINESS_ROLES = [
  "owner",
  "admin",
  "business_manager",
  "operator",
  "facility_operator",
  "member",
] as const satisfies readonly OrganizationRole[];
export type BusinessRole = (typeof BUSINESS_ROLES)[number];

/** The roles that a member of a business may give. The auth service lets owners and administrators do that. */
export function grantableBusinessRoles(actorRoles: unknown): BusinessRole[] {
  const held = normalizeRoleList(actorRoles);
  return held.includes("owner") || held.includes("admin") ? BUSINESS_ROLES.filter((role) => role !== "owner") : [];
}
