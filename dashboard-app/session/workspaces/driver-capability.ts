import { authClient, readActiveMember } from "#app/runtime";
import { normalizeRoleList, primaryFleetRole, withDriverRole } from "#auth-config";
import { switchActiveOrganization } from "../scope/switch-active-organization";

/** Lets the signed-in member of the open fleet drive for it as well. */
export async function addDriverCapability(organizationId: string): Promise<void> {
  const { data: member, error } = await readActiveMember();
  if (error || member?.organizationId !== organizationId) throw new Error("The active fleet member is unavailable.");
  if (normalizeRoleList(member.role).includes("driver")) return;
  const role = primaryFleetRole(member.role);
  if (!role) throw new Error("A fleet role is required.");
  const update = await authClient.organization.updateMemberRole({
    memberId: member.id,
    organizationId,
    role: withDriverRole(role, true),
  });
  if (!update.error) return;
  // Perhaps only the answer was lost.
  const now = await readActiveMember();
  if (!normalizeRoleList(now.data?.role).includes("driver")) {
    throw new Error(update.error.message || "Failed to add driver capability.");
  }
}

/** Opens a fleet and makes its member a driver there. */
export async function driveInOwnFleet({ organizationId }: { organizationId: string }): Promise<void> {
  await switchActiveOrganization({ organizationId, expectedType: "fleet" });
  await addDriverCapability(organizationId);
}
