/*
 * Tells whether a fleet has tariffs by counting them, and asks the server only if the answer can
 * matter. The session, the entitlements and the member's roles must all be known and allow it
 * before the query runs.
 */
import { useQuery } from "@tanstack/react-query";
import { hasFleetTariffs } from "#app/order-creation";
import { useOnboardingStatus, useSession } from "#app/runtime";
import { canManageFleetPricingFromRoles, fleetModuleEnabled, useActiveMemberRoles } from "#app/session";
import { fleetTariffsQueryOptions } from "./fleet-tariffs";

/** Whether the fleet has priced anything yet; undefined while that is not known, or not for this member to know. */
export function useFleetTariffsConfigured(enabled: boolean): boolean | undefined {
  const organizationId = useSession().data?.session.activeOrganizationId;
  const { data: status } = useOnboardingStatus();
  const entitlements = status?.organizationEntitlements;
  // Stays undefined until the entitlements have loaded, which keeps "not known" apart from
  // "switched off".
  const moduleEnabled = entitlements ? fleetModuleEnabled(entitlements, "fleet_tariffs") : undefined;
  const { roles, isLoading } = useActiveMemberRoles(enabled);
  const { data, isSuccess } = useQuery({
    ...fleetTariffsQueryOptions(organizationId),
    enabled:
      enabled &&
      Boolean(organizationId) &&
      moduleEnabled === true &&
      !isLoading &&
      canManageFleetPricingFromRoles(roles),
  });
  // A disabled query can still return cached data, so the flag is checked here once more.
  if (!enabled) return undefined;
  return hasFleetTariffs({ moduleEnabled, tariffCount: isSuccess ? data.tariffs.length : undefined });
}
