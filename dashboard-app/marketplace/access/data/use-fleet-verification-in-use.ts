import { useQuery } from "@tanstack/react-query";
import { fleetBookingPageQueryOptions } from "#app/customers/booking-pages";
import { useActiveFleetOrganizationId } from "#app/marketplace/readiness";
import { useOnboardingStatus } from "#app/runtime";
import { fleetModuleEnabled, hasMarketplacePlatformAccess } from "#app/session";

/**
 * Whether the open fleet has to be verified by the platform: it takes orders of the marketplace, or its customers pay online.
 * Null while that is not known.
 */
export function useFleetVerificationInUse(): boolean | null {
  const { data: status, isSuccess } = useOnboardingStatus();
  const organizationId = useActiveFleetOrganizationId();
  const entitlements = status?.organizationEntitlements;
  const isOnMarketplace = hasMarketplacePlatformAccess(entitlements);
  const hasPortal =
    fleetModuleEnabled(entitlements, "internal_orders") && fleetModuleEnabled(entitlements, "customer_portal");
  const asksPage = isSuccess && organizationId !== null && !isOnMarketplace && hasPortal;
  const page = useQuery({ ...fleetBookingPageQueryOptions(organizationId ?? ""), retry: false, enabled: asksPage });

  if (!isSuccess) return null;
  if (!organizationId) return false;
  if (isOnMarketplace) return true;
  if (!hasPortal) return false;
  return page.isPending ? null : page.data?.customerPaymentPolicy === "trovela_online_checkout";
}
