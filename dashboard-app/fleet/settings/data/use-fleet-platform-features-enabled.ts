/*
 * Joins two separately loaded answers to tell whether the open organization is a fleet with
 * marketplace access; the result stays false until both are there and name the same organization.
 */
import { useActiveOrganization, useOnboardingStatus } from "#app/runtime";
import { hasMarketplacePlatformAccess } from "#app/session";

/** Whether the open fleet takes part in the platform's marketplace. */
export function useFleetPlatformFeaturesEnabled(): boolean {
  const { data: organization } = useActiveOrganization();
  const { data: status } = useOnboardingStatus();
  const isFleet = (organization as { type?: unknown } | null)?.type === "fleet";
  return (
    isFleet &&
    status?.activeOrganizationId === organization?.id &&
    hasMarketplacePlatformAccess(status?.organizationEntitlements)
  );
}
