import { useListOrganizations, useOnboardingStatus, useSession } from "#app/runtime";
import type { OrganizationType } from "#auth-config";
import {
  ACCOUNT_TYPES,
  type AccountOrganization,
  accountOrganizations,
  missingWorkspaceTypes,
} from "../rules/account-auto-selection";

export type AccountStanding = { organizations: AccountOrganization[]; missingTypes: OrganizationType[] };

/**
 * The user's organizations, and the account types that can be added. Somebody without an open organization can ask only the
 * auth service: one who has just signed up, or has left the last one.
 */
export function useAccountStanding() {
  const session = useSession();
  const isInOrganization = Boolean(session.data?.session.activeOrganizationId);
  const status = useOnboardingStatus({ enabled: isInOrganization });
  const list = useListOrganizations();

  let standing: AccountStanding | undefined;
  if (status.data) {
    standing = { organizations: accountOrganizations(status.data), missingTypes: missingWorkspaceTypes(status.data) };
  } else if (session.data && !isInOrganization && list.data) {
    const organizations = accountOrganizations({ organizations: list.data });
    const isMissing = (type: OrganizationType) => organizations.every((organization) => organization.type !== type);
    standing = { organizations, missingTypes: ACCOUNT_TYPES.filter(isMissing) };
  }
  return {
    standing,
    hasFailed: !standing && (isInOrganization ? status.isError : Boolean(list.error)),
    retry: () => (isInOrganization ? status.refetch() : list.refetch()),
  };
}
