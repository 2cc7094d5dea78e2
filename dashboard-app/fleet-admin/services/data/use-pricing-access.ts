/*
 * Derives from the organization's entitlements and the member's roles whether prices may be
 * edited, checking the plan first, then failures, then loading, and the role last.
 */
import { hasFailedToLoad, useOnboardingStatus } from "#app/runtime";
import { canManageFleetPricingFromRoles, fleetModuleEnabled, useActiveMemberRoles } from "#app/session";

/** Whether the member may set prices, or why not: the plan (`upgrade`) or his role. */
export type PricingAccess = "loading" | "editable" | "error" | "upgrade" | "role";

export function usePricingAccess(): { access: PricingAccess; retry: () => void } {
  const status = useOnboardingStatus();
  const roles = useActiveMemberRoles();
  const entitlements = status.data?.organizationEntitlements;
  const retry = () => {
    status.refetch();
    roles.refetch();
  };
  const access = (): PricingAccess => {
    if (entitlements && !fleetModuleEnabled(entitlements, "fleet_tariffs")) return "upgrade";
    // A roles error counts only while no roles are known. This comes before the loading check,
    // because a failed status without data has no entitlements either and would look like loading.
    if (hasFailedToLoad(status) || (roles.error && roles.roles.length === 0)) return "error";
    if (!entitlements || roles.isLoading) return "loading";
    return canManageFleetPricingFromRoles(roles.roles) ? "editable" : "role";
  };
  return { access: access(), retry };
}
