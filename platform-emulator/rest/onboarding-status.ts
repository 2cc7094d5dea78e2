/*
 * Answers one GET route with a user's workspaces, the kinds he could still open and the screen the
 * dashboard starts on. Membership rows are joined to their organizations first, and the active
 * workspace is then looked up in that list. Two deciders follow in a fixed order:
 * applicationIntent speaks for somebody who applies to drive, and startupIntent decides when the
 * first returns undefined. The result is worked out anew for each request, and the joined list
 * also serves the user's profile.
 */
import { normalizeRoleList, ORGANIZATION_TYPES, type OrganizationType, PERMISSION_ROLES } from "#auth-config";
import type { AuthTables, Row } from "../auth/auth-tables";
import type { Backend } from "../backend";
import { isDriverAccountChecked } from "../drivers/driver-account";
import { driverApplications } from "../drivers/driver-application";
import { entitlementsOf } from "./entitlements";
import { type RestRequest, type RestRoute, route } from "./rest-route";

type Workspace = {
  id: string;
  type: OrganizationType;
  name: string;
  slug: string;
  logo: string | null;
  role: string;
  metadata: Record<string, unknown>;
};

/** Tells where a user stands: his workspaces, what he could still open, and what the dashboard shows first. */
export function onboardingRoutes(backend: Backend): RestRoute[] {
  return [route("GET", "/api/users/me/onboarding", (request) => onboardingStatus(backend, request))];
}

function onboardingStatus(backend: Backend, { person, caller }: RestRequest) {
  const organizations = workspacesOf(backend.accounts, person.userId);
  // Without a caller, or when his organization is not in the list, this finds nothing, and the
  // answer carries null for the active id.
  const active = organizations.find(({ id }) => id === caller?.organizationId);
  // Everybody may own one workspace of each kind; a fleet that somebody only works for is not his own.
  const held = organizations.filter(({ type, role }) => type !== "fleet" || normalizeRoleList(role).includes("owner"));
  return {
    organizations,
    activeOrganizationId: active?.id ?? null,
    missingOrgTypes: ORGANIZATION_TYPES.filter((type) => !held.some((organization) => organization.type === type)),
    startupIntent:
      applicationIntent(backend, person.userId, organizations, active) ?? startupIntent(organizations, active),
    driverOperationalState: null,
    organizationEntitlements: caller ? entitlementsOf(backend, caller) : [],
  };
}

/** The organizations of a user, in the order in which he joined them. */
export function workspacesOf({ member, organization }: AuthTables, userId: string): Workspace[] {
  return member
    .filter((row) => row.userId === userId)
    .flatMap(({ organizationId, role }) => {
      // A membership whose organization row is gone yields an empty array, which flatMap drops, so
      // later steps can rely on each entry having a name and type.
      const found = organization.find((row) => row.id === organizationId);
      return found ? { ...describeOrganization(found), role: String(role) } : [];
    });
}

/**
 * Absent metadata becomes an empty object, so startupIntent can read fleetProfile from it without
 * a check. Text that is not valid JSON throws here.
 */
export function describeOrganization({ id, type, name, slug, logo, metadata }: Row) {
  return {
    id: String(id),
    type: type as OrganizationType,
    name: String(name),
    slug: String(slug),
    logo: logo ? String(logo) : null,
    // The auth service keeps it as text.
    metadata: (typeof metadata === "string" ? JSON.parse(metadata) : (metadata ?? {})) as Record<string, unknown>,
  };
}

/** Who applies to drive goes on with that: in his own new workspace, or while he has none at all. */
function applicationIntent(
  backend: Backend,
  userId: string,
  organizations: readonly Workspace[],
  active: Workspace | undefined,
) {
  const applications = driverApplications(backend);
  const application = applications.find(userId);
  const { status, draft } = application ?? {};
  // Undefined hands the decision to startupIntent. With a customer workspace and none active, the
  // length is 1, so the application stays in the background.
  if (!status || (active ? active.type !== "driver" : organizations.length > 0)) return undefined;
  if (status === "draft" || status === "changes_requested") return { type: "onboarding", onboardingType: "driver" };
  if (draft?.accountType === "fleet") {
    // No request at all counts like an unconfirmed one: both lead to fleet matching.
    const request = applications.joinRequest(userId);
    if (request?.status !== "confirmed") return { type: "fleet_matching" };
    // He may have left it since.
    if (!organizations.some(({ id }) => id === request.fleetId)) return undefined;
    return { type: "workspace", organizationId: request.fleetId, workspaceType: "fleet-driver" };
  }
  // An approved applicant without a workspace is ready at once; one with an active driver
  // workspace also has to pass the account check. Statuses left over here, other than approved,
  // give pending_review.
  const isReady = status === "approved" && (!active || isDriverAccountChecked(backend, active.id, application));
  return isReady ? undefined : { type: "pending_review" };
}

/**
 * The default applies when nothing is active: a single workspace opens by itself, while none or
 * two lead to the selection.
 */
function startupIntent(organizations: readonly Workspace[], active = onlyOne(organizations)) {
  if (!active) return { type: "workspace-select" };
  const { type, role, metadata } = active;
  const roles = normalizeRoleList(role);
  const profile = metadata.fleetProfile as { setupStatus?: string } | undefined;
  // Only an owner is sent to finish the setup; other members go straight into the fleet.
  if (type === "fleet" && roles.includes("owner") && profile?.setupStatus === "pending_owner_setup") {
    return { type: "onboarding", onboardingType: "fleet" };
  }
  return { type: "workspace", organizationId: active.id, workspaceType: workspaceType(type, roles) };
}

const onlyOne = <Entry>(entries: readonly Entry[]) => (entries.length === 1 ? entries[0] : undefined);

function workspaceType(type: OrganizationType, roles: readonly string[]) {
  const controlRoles: readonly string[] = PERMISSION_ROLES.fleetControl;
  // One control role is enough, whatever other roles the member holds beside it.
  if (type === "fleet") return roles.some((role) => controlRoles.includes(role)) ? "fleet-control" : "fleet-driver";
  return type === "driver" ? "driver:independent" : `customer:${type}`;
}
