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
