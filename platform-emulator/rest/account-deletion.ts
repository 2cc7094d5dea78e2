/*
 * Works out what deleting a user's account would do to each workspace that the user belongs to,
 * without changing anything. Each membership gets one action, chosen by the number of owners, the
 * number of members and the holds on the workspace. The actions that forbid deletion are then
 * gathered as blockers, and the plan allows deletion when there are none.
 */
import { normalizeRoleList } from "#auth-config";
import type { Backend } from "../backend";
import { deletionHolds } from "./deletion-holds";
import { type RestRoute, route } from "./rest-route";

/**
 * The keys are actions and the values are the codes reported for them. An action blocks the
 * deletion by being a key here, as the filter below tests with `in`.
 */
const BLOCKERS = {
  blocked_last_owner: "last_owner_shared_organization",
  blocked_manual_closure: "manual_closure_required",
};

/** What would become of each workspace if the signed-in user deleted the account. */
export const accountDeletionRoutes = (backend: Backend): RestRoute[] => [
  route("GET", "/api/users/me/account-deletion-plan", ({ person }) => accountDeletionPlan(backend, person.userId)),
];

/** What the deletion of an account does to each of its workspaces, and what forbids it. */
export function accountDeletionPlan({ accounts, store }: Pick<Backend, "accounts" | "store">, userId: string) {
  /** What becomes of a workspace that nobody else belongs to. */
  function endOf(organizationId: string, type: string) {
    // The order decides. Manual closure blocks even a personal workspace; after that, a personal
    // one is deleted whatever other hold is reported. For the remaining types any other hold keeps
    // the workspace but doesn't block the account's deletion.
    const { code, holdCodes } = deletionHolds({ store }, organizationId, type);
    if (code === "manual_closure_required") return { action: "blocked_manual_closure", holdCodes };
    if (type === "personal") return { action: "delete_personal_workspace", holdCodes: [] };
    return code ? { action: "retain_workspace", holdCodes } : { action: "delete_workspace", holdCodes: [] };
  }

  const organizations = accounts.member
    .filter((member) => member.userId === userId)
    .map(({ organizationId, role }) => {
      const organization = accounts.organization.find(({ id }) => id === organizationId);
      const members = accounts.member.filter((member) => member.organizationId === organizationId);
      const owners = members.filter((member) => normalizeRoleList(String(member.role)).includes("owner"));
      const roles = normalizeRoleList(String(role));
      const isLastOwner = roles.includes("owner") && owners.length === 1;
      const type = String(organization?.type);
      // With two owners, the one who leaves just loses the membership. A sole owner among three
      // members is blocked, since the others would be left without an owner. A sole owner without
      // other members takes the workspace along, and `endOf` decides its fate.
      const end = !isLastOwner
        ? { action: "remove_membership", holdCodes: [] }
        : members.length > 1
          ? { action: "blocked_last_owner", holdCodes: [] }
          : endOf(String(organizationId), type);
      return {
        ...end,
        organizationId: String(organizationId),
        organizationName: String(organization?.name),
        organizationSlug: String(organization?.slug),
        organizationType: type,
        ownerCount: owners.length,
        roles,
      };
    });
  const blocked = organizations.filter(({ action }) => action in BLOCKERS);
  // `deleteOrganizationIds` is filled even if `canDelete` is false, because one blocked workspace
  // doesn't alter the actions of the others. Read the two together.
  return {
    blockers: blocked.map(({ action, holdCodes, organizationId, organizationName, organizationType }) => ({
      code: BLOCKERS[action as keyof typeof BLOCKERS],
      holdCodes,
      organizationId,
      organizationName,
      organizationType,
    })),
    canDelete: blocked.length === 0,
    deleteOrganizationIds: organizations
      .filter(({ action }) => action === "delete_personal_workspace" || action === "delete_workspace")
      .map(({ organizationId }) => organizationId),
    organizations,
  };
}
