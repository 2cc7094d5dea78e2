import { normalizeRoleList } from "#auth-config";
import type { Backend } from "../backend";
import { type RestRoute, route } from "./rest-route";

/** What would become of each workspace if the signed-in user deleted the account. */
export function accountDeletionRoutes({ accounts }: Backend): RestRoute[] {
  return [
    route("GET", "/api/users/me/account-deletion-plan", ({ person }) => {
      const organizations = accounts.member
        .filter(({ userId }) => userId === person.userId)
        .map(({ organizationId, role }) => {
          const organization = accounts.organization.find(({ id }) => id === organizationId);
          const members = accounts.member.filter((member) => member.organizationId === organizationId);
          const owners = members.filter((member) => normalizeRoleList(String(member.role)).includes("owner"));
          const roles = normalizeRoleList(String(role));
          const isLastOwner = roles.includes("owner") && owners.length === 1;
          const isPersonal = organization?.type === "personal";
          const ownAction = isPersonal ? "delete_personal_workspace" : "retain_workspace";
          const action = !isLastOwner ? "remove_membership" : members.length > 1 ? "blocked_last_owner" : ownAction;
          return {
            action,
            holdCodes: action === "retain_workspace" ? ["order_history", "ledger_account"] : [],
            organizationId: String(organizationId),
            organizationName: String(organization?.name),
            organizationSlug: String(organization?.slug),
            organizationType: String(organization?.type),
            ownerCount: owners.length,
            roles,
          };
        });
      const blocked = organizations.filter(({ action }) => action === "blocked_last_owner");
      return {
        blockers: blocked.map(({ organizationId, organizationName, organizationType }) => ({
          code: "last_owner_shared_organization",
          holdCodes: [],
          organizationId,
          organizationName,
          organizationType,
        })),
        canDelete: blocked.length === 0,
        deleteOrganizationIds: organizations
          .filter(({ action }) => action === "delete_personal_workspace")
          .map(({ organizationId }) => organizationId),
        organizations,
      };
    }),
  ];
}
