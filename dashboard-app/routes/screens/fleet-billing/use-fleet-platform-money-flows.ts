/*
 * Settles one question with three possible answers from up to three requests. The onboarding
 * status comes first; only for a fleet outside the marketplace does the ledger follow, and only
 * with both portal modules the booking page. A single sign is enough for true, while false needs
 * every request that applies to have succeeded.
 */
import { useQuery } from "@tanstack/react-query";
import { useLedgerTransactions } from "#app/billing/wallet";
import { fleetBookingPageQueryOptions } from "#app/customers/booking-pages";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { useOnboardingStatus } from "#app/runtime";
import { fleetModuleEnabled, hasMarketplacePlatformAccess } from "#app/session";
import { PartyType } from "#sdk/gen/payments/v1/payments_common_pb";

/**
 * Whether money of a fleet goes through the platform: from the marketplace, from online payments of its own customers, or
 * from before. Null while that is not known. What cannot be found out hides nothing.
 */
export function useFleetPlatformMoneyFlows(): boolean | null {
  const { organizationId, organizationType, isResolvingOrganization, rolesLoading, canManageBilling } =
    useResolvedFleetBillingOrganization();
  const isEligible = !isResolvingOrganization && organizationType === "fleet" && !rolesLoading && canManageBilling;

  const status = useOnboardingStatus({ enabled: isEligible });
  const modules = status.data?.organizationEntitlements;
  const isMarketplace = status.isSuccess && hasMarketplacePlatformAccess(modules);
  const isOther = isEligible && status.isSuccess && !isMarketplace;
  const hasPortal =
    isOther && fleetModuleEnabled(modules, "internal_orders") && fleetModuleEnabled(modules, "customer_portal");
  const page = useQuery({ ...fleetBookingPageQueryOptions(organizationId), enabled: hasPortal, retry: false });
  // One entry is enough, as only the existence of any is asked.
  const ledger = useLedgerTransactions({
    ownerType: PartyType.FLEET,
    ownerId: organizationId ?? "",
    limit: 1,
    startingAfter: "",
    enabled: isOther,
  });

  if (!isEligible) return null;
  const takesOnlinePayments = hasPortal && page.data?.customerPaymentPolicy === "trovela_online_checkout";
  const hasEntries = isOther && (ledger.data?.entries.length ?? 0) > 0;
  // A failed request counts as true, so an outage does not hide sections from a fleet that is paid
  // here.
  const isUnknown = status.isError || (hasPortal && page.isError) || (isOther && ledger.isError);
  if (isMarketplace || takesOnlinePayments || hasEntries || isUnknown) return true;
  // An empty ledger with the booking page still loading gives null; once the page arrives without
  // online checkout, it gives false. Without the portal that request never runs, so it must not be
  // waited for.
  return isOther && ledger.isSuccess && (!hasPortal || page.isSuccess) ? false : null;
}
