/*
 * Works out the address at which a workspace begins, from its type and the language. After a
 * switch elsewhere it uses the organization that is already known, and falls back to the account
 * selection when that one does not fit.
 */
import type { QueryClient } from "@tanstack/react-query";
import {
  ACCOUNT_SELECT_MANUAL_MODE,
  accountTypeAlias,
  buildAccountSelectPath,
  readDashboardActiveOrganization,
  routeBootstrapKeys,
} from "#app/runtime";
import type { OrganizationType } from "#auth-config";

/** Where each kind of workspace begins, below the language. */
export const WORKSPACE_ENTRY_PATHS: Readonly<Record<OrganizationType, string>> = {
  personal: "/",
  business: "/business",
  driver: "/driver",
  fleet: "/fleet",
};

export const workspaceEntryRoute = (type: OrganizationType): string => WORKSPACE_ENTRY_PATHS[type];

/**
 * The personal entry is "/" and would leave a trailing slash: "de" gives "/de" for personal, but
 * "/de/business" for business.
 */
export const workspaceEntryPath = (locale: string, type: OrganizationType): string =>
  type === "personal" ? `/${locale}` : `/${locale}${WORKSPACE_ENTRY_PATHS[type]}`;

type FollowedWorkspace = { locale: string; organizationId: string | null | undefined; queryClient: QueryClient };

/** What to open after the active organization changed elsewhere. */
export function resolveFollowedWorkspaceEntryPath({ locale, organizationId, queryClient }: FollowedWorkspace): string {
  const organization = readDashboardActiveOrganization();
  // The organization read here may still be another one; its type counts only if the ids agree.
  const type = organization?.id === organizationId ? accountTypeAlias(organization?.type) : null;
  if (!organizationId || !type) return buildAccountSelectPath({ locale, mode: ACCOUNT_SELECT_MANUAL_MODE });
  // Puts the organization into the query cache under its own key, so that readers of that key find
  // it there.
  queryClient.setQueryData(routeBootstrapKeys.organization(organizationId), organization);
  return workspaceEntryPath(locale, type);
}
