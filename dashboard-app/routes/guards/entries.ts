import { isFacilityOperationsEnabled } from "#app/runtime";
import { resolveFleetControlDefaultRoute } from "#app/session";
import { type GuardInput, leadTo } from "./guard-input";
import {
  type BusinessMembership,
  type FleetMembership,
  requireBusinessMembership,
  requireFleetMembership,
} from "./membership";
import { requireWorkspaceSession } from "./workspace-session";

/** Asks a member to another page of the business that the member may open. */
const requireBusiness =
  (mayOpen: (membership: BusinessMembership) => boolean) =>
  async (input: GuardInput): Promise<BusinessMembership> => {
    const membership = await requireBusinessMembership(input);
    return mayOpen(membership) ? membership : leadTo(`/${input.locale}${businessStart(membership)}`);
  };

const mayOperateFacilities = ({ canAccessFacilityOperations }: BusinessMembership) =>
  canAccessFacilityOperations && isFacilityOperationsEnabled();

function businessStart(membership: BusinessMembership): string {
  if (membership.canAccessBusinessOrders) return "/business";
  return mayOperateFacilities(membership) ? "/business/operations" : "/business/help";
}

export const requireBusinessOrders = requireBusiness(({ canAccessBusinessOrders }) => canAccessBusinessOrders);
export const requireBusinessBilling = requireBusiness(({ canManageBusiness }) => canManageBusiness);
export const requireFacilityOperations = requireBusiness(mayOperateFacilities);

/** The page on which a member of the fleet begins. */
function fleetStart({ fleetAccess, workspace }: FleetMembership): string {
  if (!fleetAccess.canAccessControlCenter) return fleetAccess.defaultFleetRoute;
  return resolveFleetControlDefaultRoute(workspace.onboardingStatus.organizationEntitlements);
}

export async function leadToFleetStart(input: GuardInput): Promise<never> {
  return leadTo(`/${input.locale}${fleetStart(await requireFleetMembership(input))}`);
}

/** The page that refuses somebody is only for those whom something is refused. */
export async function requireRefusal(input: GuardInput): Promise<void> {
  const { canManageInvoices } = await requireFleetMembership(input);
  if (canManageInvoices) await leadToFleetStart(input);
}

/** For pages of the control centre that not every installation has. */
export const requireSwitchedOn = (isOn: () => boolean) => async (input: GuardInput) => {
  if (!isOn()) await leadToFleetStart(input);
};

/** An order has its page in the list of orders; without one, a new order is meant. */
export const leadToOrder =
  (workspace: "" | "/business") =>
  async ({ locale, search }: GuardInput) => {
    const orderId = search.get("orderId");
    const query = new URLSearchParams(orderId ? { orderId } : {});
    return leadTo(`/${locale}${workspace}${orderId ? `/orders?${query}` : ""}`);
  };

const WORKSPACE_PATHS: Partial<Record<string, string>> = { business: "/business", fleet: "/fleet", driver: "/driver" };

/** An order that a paper names, among the orders of whichever workspace is open. */
export async function leadToOrderOfWorkspace(input: GuardInput): Promise<never> {
  const { organizationId, onboardingStatus } = await requireWorkspaceSession(input);
  const type = onboardingStatus.organizations.find(({ id }) => id === organizationId)?.type ?? "";
  const orderId = decodeURIComponent(input.pathname.split("/").at(-1) ?? "");
  return leadTo(`/${input.locale}${WORKSPACE_PATHS[type] ?? ""}/orders?${new URLSearchParams({ orderId })}`);
}
