import {
  accountTypeAlias,
  type DashboardPlatform,
  fetchOnboardingStatus,
  ONBOARDING_STATUS_QUERY_KEY,
  type OnboardingStatus,
  readAuthOrganization,
  readAuthSession,
  routeBootstrapKeys,
} from "#app/runtime";
import { buildSignInRoute, type SessionUser, toSessionUser } from "#app/session";
import type { OrganizationType } from "#auth-config";
import { type GuardInput, leadTo, leadToAccountSelection } from "./guard-input";
import { ownedFleetsInOnboarding } from "./owned-fleets";

const IDENTITY_FRESH_MS = 3_000;
const STATUS_FRESH_MS = 5_000;
export const MEMBERSHIP_FRESH_MS = 30_000;

export type SignedIn = { user: SessionUser; organizationId: string | null };

export type WorkspaceSession = { user: SessionUser; organizationId: string; onboardingStatus: OnboardingStatus };

export const lookUpSession = ({ lookup, platform }: GuardInput): Promise<SignedIn | null> =>
  lookup({
    queryKey: routeBootstrapKeys.session,
    queryFn: () => readSession(platform),
    staleTime: IDENTITY_FRESH_MS,
  });

async function readSession({ auth }: DashboardPlatform): Promise<SignedIn | null> {
  try {
    const [identity, account] = await Promise.all([auth.getSessionIdentity(), auth.getUser()]);
    const user = toSessionUser(account);
    return user && { user, organizationId: identity?.organizationId ?? null };
  } catch (error) {
    // Without an active organization there are no credentials to read an identity from.
    const session = await readAuthSession().catch(() => null);
    const user = toSessionUser(session?.data?.user);
    if (user && !session?.data?.session.activeOrganizationId) return { user, organizationId: null };
    throw error;
  }
}

export const lookUpOnboardingStatus = (
  { lookup, queryClient }: GuardInput,
  { user, organizationId }: SignedIn,
): Promise<OnboardingStatus> =>
  lookup({
    queryKey: routeBootstrapKeys.onboardingStatus(user.id, organizationId),
    async queryFn({ signal }) {
      const status = await fetchOnboardingStatus(signal);
      // The page that opens next reads it there and is complete at once.
      queryClient.setQueryData(ONBOARDING_STATUS_QUERY_KEY, status);
      return status;
    },
    staleTime: STATUS_FRESH_MS,
  });

/** Somebody is signed in, whether or not a workspace is open. */
export async function requireSession(input: GuardInput): Promise<SignedIn> {
  return (await lookUpSession(input)) ?? leadTo(buildSignInRoute(input.locale, input.href));
}

/** Asks the auth service itself which organization is active. */
export const lookUpActiveOrganization = ({ lookup }: GuardInput): Promise<string | null> =>
  lookup({
    queryKey: routeBootstrapKeys.activeOrganization,
    async queryFn() {
      const { data, error } = await readAuthSession();
      if (error && error.status !== 401 && !isExpectedAuthError(error)) {
        throw new Error("Unable to load the active organization", { cause: error });
      }
      return data?.session.activeOrganizationId || null;
    },
    // It may have changed a moment ago.
    staleTime: 0,
  });

/** Somebody is signed in and has an organization open; a fleet that is still being set up comes first. */
export async function requireWorkspaceSession(input: GuardInput): Promise<WorkspaceSession> {
  const signedIn = await requireSession(input);
  const organizationId = signedIn.organizationId ?? (await lookUpActiveOrganization(input));
  // Without an organization there are no credentials to ask the platform anything.
  if (!organizationId) return leadToAccountSelection(input);
  const onboardingStatus = await lookUpOnboardingStatus(input, { ...signedIn, organizationId });
  if (isFleetOnboardingIntended(onboardingStatus)) {
    const isResumed = ownedFleetsInOnboarding(onboardingStatus).length > 0;
    leadTo(`/${input.locale}/onboarding/fleet${isResumed ? "?resume=1" : ""}`);
  }
  return { user: signedIn.user, organizationId, onboardingStatus };
}

export const isFleetOnboardingIntended = ({ startupIntent }: OnboardingStatus): boolean =>
  startupIntent?.type === "onboarding" && startupIntent.onboardingType === "fleet";

export const lookUpOrganizationType = async ({ lookup }: GuardInput, organizationId: string) => {
  const organization = await lookup({
    queryKey: routeBootstrapKeys.organization(organizationId),
    queryFn: async ({ signal }) => {
      const { data, error } = await readAuthOrganization({ organizationId, signal });
      if (error && !isExpectedAuthError(error)) {
        throw new Error("Unable to load active organization", { cause: error });
      }
      return data ?? null;
    },
    staleTime: MEMBERSHIP_FRESH_MS,
  });
  return accountTypeAlias(organization?.type);
};

/** The auth service says that there is nothing, or nothing for this user. */
export const isExpectedAuthError = ({ status }: { status: number }): boolean => [400, 403, 404].includes(status);

/** The open organization has the kind that the page is made for. */
export async function requireWorkspaceType(input: GuardInput, type: OrganizationType): Promise<WorkspaceSession> {
  const workspace = await requireWorkspaceSession(input);
  if ((await lookUpOrganizationType(input, workspace.organizationId)) === type) return workspace;
  // The credentials may still name the organization before a switch.
  const organizationId = await lookUpActiveOrganization(input);
  if (organizationId && organizationId !== workspace.organizationId) {
    if ((await lookUpOrganizationType(input, organizationId)) === type) return { ...workspace, organizationId };
  }
  return leadToAccountSelection(input);
}

/** A driver's own workspace. Whoever still applies to drive goes on with that. */
export async function requireDriverWorkspace(input: GuardInput): Promise<WorkspaceSession> {
  const workspace = await requireWorkspaceType(input, "driver");
  const { type, onboardingType } = workspace.onboardingStatus.startupIntent ?? {};
  const isApplying = type === "onboarding" && onboardingType === "driver";
  if (isApplying || type === "pending_review" || type === "fleet_matching")
    leadTo(`/${input.locale}/onboarding/driver`);
  return workspace;
}
