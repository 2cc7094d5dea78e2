import {
  accountTypeAlias,
  isAccountSelectPath,
  isOnboardingPath,
  type OnboardingStatus,
  sanitizeAccountReturnTo,
  sanitizeReturnTo,
} from "#app/runtime";
import { workspaceEntryPath } from "#app/session";
import { normalizeRoleList, type OrganizationType } from "#auth-config";

/** The order in which account types are offered. */
export const ACCOUNT_TYPES: readonly OrganizationType[] = ["personal", "driver", "business", "fleet"];

export type AccountOrganization = { id: string; type: OrganizationType; role: string; name: string };

/** The user's organizations that can be opened. */
export const accountOrganizations = ({ organizations }: Pick<OnboardingStatus, "organizations">) =>
  organizations.flatMap(({ id, type, role, name, slug, metadata }): AccountOrganization[] => {
    const { accountType } = (metadata ?? {}) as { accountType?: string };
    const known = accountTypeAlias(type ?? accountType);
    return known ? [{ id, type: known, role: role ?? "", name: name?.trim() || slug?.trim() || "" }] : [];
  });

/** The account types that a user has; a fleet that somebody only works for does not count. */
export const selectableAccountTypes = (organizations: readonly AccountOrganization[]): Set<OrganizationType> =>
  new Set(
    organizations
      .filter(({ type, role }) => type !== "fleet" || normalizeRoleList(role).includes("owner"))
      .map(({ type }) => type),
  );

export const missingWorkspaceTypes = (status: Pick<OnboardingStatus, "missingOrgTypes"> | undefined) =>
  ACCOUNT_TYPES.filter((type) => status?.missingOrgTypes.includes(type));

export type AccountSelectDecision =
  | { kind: "none" }
  | { kind: "activate"; organization: AccountOrganization }
  | { kind: "onboarding"; accountType: OrganizationType };

type AutoSelection = {
  manualSelect: boolean;
  requestedType: OrganizationType | null;
  requestedTypeOrganizations: readonly AccountOrganization[];
  profileOrganizations: readonly AccountOrganization[];
  missingTypes: readonly OrganizationType[];
  returnToBasePath: string | null;
  /** Undefined when the address names none; null when what it names cannot be one. */
  requestedOrganizationId: string | null | undefined;
};

const NONE: AccountSelectDecision = { kind: "none" };

const onlyOne = <Entry>(entries: readonly Entry[]) => (entries.length === 1 ? entries[0] : undefined);

/** What opens without asking the user, if that is clear. */
export function resolveAccountAutoSelection(selection: AutoSelection): AccountSelectDecision {
  const { manualSelect, returnToBasePath, requestedOrganizationId, requestedType, missingTypes } = selection;
  const { profileOrganizations, requestedTypeOrganizations } = selection;
  if (manualSelect) return NONE;
  if (returnToBasePath && (isOnboardingPath(returnToBasePath) || isAccountSelectPath(returnToBasePath))) return NONE;
  const activate = (organization: AccountOrganization | undefined): AccountSelectDecision =>
    organization ? { kind: "activate", organization } : NONE;
  // Who asks for one organization never lands in another.
  if (requestedOrganizationId !== undefined) {
    return activate(profileOrganizations.find(({ id }) => id === requestedOrganizationId));
  }
  if (requestedType && profileOrganizations.length === 0 && missingTypes.includes(requestedType)) {
    return { kind: "onboarding", accountType: requestedType };
  }
  if (requestedType && requestedTypeOrganizations.length > 0) return activate(onlyOne(requestedTypeOrganizations));
  return activate(onlyOne(profileOrganizations));
}

type OpenedAccount = { locale: string; organization: Pick<AccountOrganization, "type">; returnTo: unknown };

/** Where a user goes on in a workspace that has just been opened. */
export function accountSelectDestination({ locale, organization: { type }, returnTo }: OpenedAccount): string {
  const wished = sanitizeAccountReturnTo(returnTo);
  const isDriverOnboarding = wished?.split(/[?#]/)[0] === `/${locale}/onboarding/driver`;
  if (wished && type === "driver" && isDriverOnboarding) return wished;
  const fallbackPath = workspaceEntryPath(locale, type);
  return sanitizeReturnTo({ returnTo: wished, locale, accountType: type, fallbackPath });
}
