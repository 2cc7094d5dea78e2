import { normalizeRoleList } from "./members";
import type { OrganizationRole } from "./roles";

/** What a member of a fleet can be, the highest first. */
export const FLEET_ROLES = [
  "owner",
  "admin",
  "fleet_manager",
  "fleet_dispatcher",
  "driver",
] as const satisfies readonly OrganizationRole[];
export type FleetRole = (typeof FLEET_ROLES)[number];

/** A member's position in a fleet, whether or not he drives as well. */
export function primaryFleetRole(roles: unknown): FleetRole | null {
  const held = normalizeRoleList(roles);
  return FLEET_ROLES.find((role) => held.includes(role)) ?? null;
}

/** The roles of a position, with the right to drive when it is wanted. */
export const withDriverRole = (role: FleetRole, drives: boolean): FleetRole[] =>
  drives && role !== "driver" ? [role, "driver"] : [role];
