import {
  type BusinessRole,
  type FleetRole,
  grantableBusinessRoles,
  grantableFleetRoles,
  normalizeRoleList,
  primaryFleetRole,
} from "#auth-config";

export type MemberRole = FleetRole | BusinessRole;

/** What somebody becomes whose role is none that can be given. */
const DEFAULT_ROLES = { fleet: "driver", business: "member" } as const;

/** A member's roles as they are chosen: what he is, and whether he drives as well. */
export function memberRoleValues(memberRoles: unknown): { role: MemberRole | null; drives: boolean } {
  const roles = normalizeRoleList(memberRoles);
  const role = primaryFleetRole(roles) ?? roles[0] ?? null;
  return { role: role as MemberRole | null, drives: roles.includes("driver") };
}

/** The roles that a member may be given, and the one that stands there when somebody begins to choose. */
export function memberRoleChoice(
  organizationType: "fleet" | "business",
  memberRoles: unknown,
  viewerRoles: unknown,
): { roles: MemberRole[]; role: MemberRole } {
  const isFleet = organizationType === "fleet";
  const stored = isFleet ? primaryFleetRole(memberRoles) : (normalizeRoleList(memberRoles)[0] ?? null);
  // An owner stays one.
  if (stored === "owner") return { roles: [stored], role: stored };
  const granted: MemberRole[] = isFleet ? grantableFleetRoles(viewerRoles) : grantableBusinessRoles(viewerRoles);
  // Owners hand the company on.
  const isOwner = normalizeRoleList(viewerRoles).includes("owner");
  const roles: MemberRole[] = isOwner && !granted.includes("owner") ? ["owner", ...granted] : granted;
  const role = roles.find((option) => option === stored) ?? DEFAULT_ROLES[organizationType];
  return { roles, role };
}
