/*
 * Gathers the organization, its onboarding status, the member's roles, the platform features and
 * the fleet settings into the context by which the section rules decide. While one of these has
 * not answered, a switch that hangs on it can read as off. So isUncertain goes along with the
 * context, for a caller that must not act on a refusal too early.
 */
import { useMemo } from "react";
import {
  parseFleetProfile,
  usageIncludesMarketplace,
  useFleetPlatformFeaturesEnabled,
  useFleetSettings,
} from "#app/fleet/settings";
import { isFleetTelematicsEnabled, useActiveOrganization, useOnboardingStatus } from "#app/runtime";
import {
  canManageFleetJoinRequestsFromRoles,
  canUseAssistantConnectorsFromRoles,
  type Entitlements,
  useActiveMemberRoles,
} from "#app/session";
import type { FleetAdminSection, FleetAdminSectionContext } from "../rules/fleet-admin-sections";

/** Until the platform has said what the plan holds, it holds nothing. */
const NOTHING_KNOWN: Entitlements = ["customer_portal", "fleet_tariffs", "internal_orders", "native_pod"].map(
  (module) => ({ module, enabled: false }),
);

/** What decides which sections there are, and for which of them that is not certain yet. */
export function useFleetAdminGate() {
  const { data: organization } = useActiveOrganization();
  const { data: status, isPending: isStatusPending } = useOnboardingStatus();
  const isFleet = (organization as { type?: unknown } | null)?.type === "fleet";
  const { roles, isLoading: isRolesLoading } = useActiveMemberRoles(isFleet);
  const platformEnabled = useFleetPlatformFeaturesEnabled();
  const settings = useFleetSettings(platformEnabled ? organization?.id : undefined);

  // Joined to one string, the roles are compared by their content in useMemo. A new array with the
  // same roles then leaves the context as it is, and with it whatever is memoized on the context.
  const rolesKey = roles.join();
  const joinRequestsAreOn = platformEnabled && settings.data?.driverJoinRequestsEnabled === true;
  const metadata = organization?.metadata;
  const hasOrganization = Boolean(organization);
  const context = useMemo<FleetAdminSectionContext>(
    () => ({
      telematicsEnabled: isFleetTelematicsEnabled(),
      assistantConnectorsEnabled: canUseAssistantConnectorsFromRoles(rolesKey),
      driverJoinRequestsEnabled: joinRequestsAreOn && canManageFleetJoinRequestsFromRoles(rolesKey),
      rewardProgramsEnabled: hasOrganization && usageIncludesMarketplace(parseFleetProfile(metadata)?.usageMode),
    }),
    [rolesKey, joinRequestsAreOn, hasOrganization, metadata],
  );

  function isUncertain(section: FleetAdminSection): boolean {
    if (section === "connectors") return !organization || isRolesLoading;
    if (section === "banner-promotion" || section === "referral") return !organization;
    // This section hangs on the most answers: organization, roles, entitlements and settings. The
    // settings count only with the platform features on, because without them joinRequestsAreOn is
    // false whatever they say.
    if (section === "requests") {
      return !organization || isRolesLoading || isStatusPending || (platformEnabled && settings.isLoading);
    }
    return false;
  }

  return { entitlements: status?.organizationEntitlements ?? NOTHING_KNOWN, context, isUncertain };
}
