/*
 * Decides which invitations still count, and uses that to number a fleet's dispatchers.
 */
import { normalizeRoleList, primaryFleetRole } from "#auth-config";

/** An invitation that can still be accepted. */
export function isLiveInvitation(
  { status, expiresAt }: { status?: string | null; expiresAt?: string | Date | null },
  nowMs: number,
): boolean {
  // A missing or unreadable expiry becomes NaN, and no comparison with NaN is true, so the negated
  // form keeps such an invitation live. Writing it as `> nowMs` would turn that round.
  return status === "pending" && !(new Date(expiresAt ?? Number.NaN).getTime() <= nowMs);
}

type Invited = { role?: unknown; status?: string | null; expiresAt?: string | Date | null };

/** How many dispatchers a fleet has or has invited. */
export function countDispatchers(
  members: readonly { role?: unknown }[],
  invitations: readonly Invited[],
  nowMs: number,
): number {
  const people = [...members, ...invitations.filter((invitation) => isLiveInvitation(invitation, nowMs))];
  return people.filter(({ role }) => primaryFleetRole(role) === "fleet_dispatcher").length;
}

export const invitesDriver = ({ role }: Pick<Invited, "role">): boolean => normalizeRoleList(role).includes("driver");
