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
export const withDriverRole = <Role extends string>(role: Role, drives: boolean): (Role | "driver")[] =>
  drives && role !== "driver" ? [role, "driver"] : [role];

/** Whether a member may invite somebody as `role`, or make him one. Nobody gives away more than he has. */
export function canGrantFleetRole(actorRoles: unknown, role: FleetRole): boolean {
  const actor = primaryFleetRole(actorRoles);
  if (!actor || actor === "driver" || role === "owner") return false;
  return FLEET_ROLES.indexOf(actor) <= FLEET_ROLES.indexOf(role);
}

/** The roles that a member may give, the highest first. */
export const grantableFleetRoles = (actorRoles: unknown): FleetRole[] =>
  FLEET_ROLES.filter((role) => canGrantFleetRole(actorRoles, role));
