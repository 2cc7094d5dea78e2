/*
 * Turns the user's roles in the open organization into what the guards of the business and the
 * fleet decide by. The require functions first settle the workspace and its type, then ask for the
 * roles, then derive the rights; without membership they lead to the choice of accounts. The two
 * fleet guards further down build on that result and either return a value or leave through
 * leadTo, which throws, so nothing after it runs.
 */
import { readActiveMember, routeBootstrapKeys, stripLocalePrefix, UnfittingAnswerError } from "#app/runtime";
import {
  canAccessBusinessOrdersFromRoles,
  canAccessFacilityOperationsFromRoles,
  canManageBusinessOperationsFromRoles,
  canManageFleetBillingFromRoles,
  type FleetAccess,
  resolveFleetAccess,
  resolveFleetControlDefaultRoute,
  resolveFleetControlRedirectForPath,
  workspaceKeys,
} from "#app/session";
import { normalizeRoleList } from "#auth-config";
import { type GuardInput, leadTo, leadToAccountSelection } from "./guard-input";
import {
  isExpectedAuthError,
  MEMBERSHIP_FRESH_MS,
  requireWorkspaceType,
  type WorkspaceSession,
} from "./workspace-session";

/** The user's roles in the open organization, or nothing for somebody who is no member of it. */
export async function lookUpRoles(
  { lookup, queryClient }: GuardInput,
  organizationId: string,
  workspace: "business" | "fleet",
): Promise<string[] | null> {
  // Built from workspace and organization alone, so an answer that askAhead has already requested
  // is found here under the same key.
  const key = workspace === "business" ? routeBootstrapKeys.businessMember : routeBootstrapKeys.fleetMember;
  const member = await lookup({
    queryKey: key(organizationId),
    queryFn: async ({ signal }) => {
      const { data, error } = await readActiveMember(signal);
      // A refusal is remembered as the answer null, and the callers lead on from there. Other
      // failures are thrown with their cause, because route-lookups reads the cause chain to tell
      // a refusal from a platform that is away.
      if (error && isExpectedAuthError(error)) return null;
      if (error || !data) throw new Error(`Unable to load ${workspace} membership`, { cause: error });
      // The request names no organization, so the answer is for whichever is active by then. Kept
      // under this key, it would give the user the rights of another organization.
      if (data.organizationId !== organizationId) {
        throw new UnfittingAnswerError(`The active organization changed while loading ${workspace} membership`);
      }
      // Fills a second cache entry with the plain role list. This happens when the platform is
      // really asked, not when the answer is remembered.
      queryClient.setQueryData(workspaceKeys.activeMemberRoles(organizationId), normalizeRoleList(data.role));
      return data;
    },
    staleTime: MEMBERSHIP_FRESH_MS,
  });
  // Null stays null and means no member. An empty list is truthy, so a member without roles passes
  // the callers' check and simply gets what no roles allow.
  return member && normalizeRoleList(member.role);
}

export type BusinessMembership = {
  workspace: WorkspaceSession;
  canAccessBusinessOrders: boolean;
  canAccessFacilityOperations: boolean;
  canManageBusiness: boolean;
};

export async function requireBusinessMembership(input: GuardInput): Promise<BusinessMembership> {
  const workspace = await requireWorkspaceType(input, "business");
  const roles = await lookUpRoles(input, workspace.organizationId, "business");
  if (!roles) return leadToAccountSelection(input);
  return {
    workspace,
    canAccessBusinessOrders: canAccessBusinessOrdersFromRoles(roles),
    canAccessFacilityOperations: canAccessFacilityOperationsFromRoles(roles),
    canManageBusiness: canManageBusinessOperationsFromRoles(roles),
  };
}

export type FleetMembership = { workspace: WorkspaceSession; fleetAccess: FleetAccess; canManageInvoices: boolean };

export async function requireFleetMembership(input: GuardInput): Promise<FleetMembership> {
  const workspace = await requireWorkspaceType(input, "fleet");
  const roles = await lookUpRoles(input, workspace.organizationId, "fleet");
  if (!roles) return leadToAccountSelection(input);
  return {
    workspace,
    fleetAccess: resolveFleetAccess(roles),
    canManageInvoices: canManageFleetBillingFromRoles(roles),
  };
}

/**
 * Matched against the whole path without its locale: "/fleet/orders" is found, "/fleet/orders/12"
 * is not and falls back to the member's default route.
 */
const DRIVER_PAGES = new Map([
  ["/fleet/dispatch", "/fleet/driver/assignments"],
  ["/fleet/inbox", "/fleet/driver/inbox"],
  ["/fleet/orders", "/fleet/driver/assignments"],
  ["/fleet/promotions", "/fleet/driver/promotions"],
]);

/** Opens the control centre's pages to those who run the fleet, as far as the organization has them. */
export async function requireFleetControlCenter(input: GuardInput): Promise<FleetMembership> {
  const membership = await requireFleetMembership(input);
  const { fleetAccess, canManageInvoices, workspace } = membership;
  const { locale, pathname, search } = input;
  // Comes before the question of the control centre, so a driver who opens an invoice is told of
  // the refusal instead of being led to the driver's pages. The prefix covers the pages below it
  // too.
  if (stripLocalePrefix(pathname).startsWith("/fleet/invoices") && !canManageInvoices) {
    leadTo(`/${locale}/fleet/access-denied`);
  }
  if (!fleetAccess.canAccessControlCenter) {
    // Notices and orders name the fleet's own pages; whoever only drives has the same things elsewhere.
    const ownPage = fleetAccess.canAccessFleetDriver && DRIVER_PAGES.get(stripLocalePrefix(pathname));
    if (!ownPage) leadTo(`/${locale}${fleetAccess.defaultFleetRoute}`);
    // The query goes along, so "/en/fleet/inbox?id=5" becomes "/en/fleet/driver/inbox?id=5". The
    // default route above drops it.
    leadTo(`/${locale}${ownPage}${search.size > 0 ? `?${search}` : ""}`);
  }
  const entitlements = workspace.onboardingStatus.organizationEntitlements ?? [];
  const elsewhere = resolveFleetControlRedirectForPath({ pathname, locale, entitlements });
  if (elsewhere) leadTo(`/${locale}${elsewhere}`);
  return membership;
}

/** `driver`: the member only drives. `control`: the member also runs the fleet, and sees the fleet's header. */
export type FleetDriverShell = "driver" | "control";

/** The driver's pages that somebody who also runs the fleet sees in the fleet's frame. */
const SHARED_DRIVER_PAGES = ["/fleet/driver/assignments"];

/**
 * Who only drives gets the driver's shell on every page. Who also runs the fleet gets the control
 * shell on shared pages, and who does not drive is led away.
 */
export async function resolveFleetShell(input: GuardInput): Promise<FleetDriverShell> {
  const { fleetAccess, workspace } = await requireFleetMembership(input);
  const { canAccessControlCenter, canAccessFleetDriver, defaultFleetRoute } = fleetAccess;
  const { locale, pathname } = input;
  if (canAccessFleetDriver && !canAccessControlCenter) return "driver";
  if (canAccessFleetDriver) {
    // The target must itself be in SHARED_DRIVER_PAGES, or this redirect would lead to itself
    // without end.
    if (!SHARED_DRIVER_PAGES.includes(stripLocalePrefix(pathname))) leadTo(`/${locale}/fleet/driver/assignments`);
    return "control";
  }
  const entitlements = workspace.onboardingStatus.organizationEntitlements ?? [];
  return leadTo(
    `/${locale}${canAccessControlCenter ? resolveFleetControlDefaultRoute(entitlements) : defaultFleetRoute}`,
  );
}
