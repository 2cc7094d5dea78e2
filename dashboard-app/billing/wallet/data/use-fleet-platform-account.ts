/*
 * Reads a fleet's platform account for the billing organization and arranges the totals of one
 * currency as labelled rows. Access is resolved first, and the query waits until there is an
 * organization, the roles have loaded and billing may be managed. In the rows, "remaining" is
 * collected minus refunded, with tips kept apart: 10000 and 1500 cents leave 8500.
 */
import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useResolvedFleetBillingOrganization } from "#app/plans-payments/organization";
import { paymentsTransport } from "#app/runtime";
import type { FleetPlatformAccountTotals } from "#sdk/gen/payments/v1/fleet_platform_account_pb";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";

const onboarding = createClient(OnboardingService, paymentsTransport);

/** Whether a fleet's customers pay the platform for it, and what came together. */
export function useFleetPlatformAccount() {
  const organization = useResolvedFleetBillingOrganization();
  const { organizationId, canManageBilling, rolesLoading, isResolvingOrganization } = organization;
  const query = useQuery({
    queryKey: ["fleet-platform-account", organizationId],
    // The empty id satisfies the type; enabled keeps automatic fetches off until a real one
    // exists.
    queryFn: ({ signal }) => onboarding.getFleetPlatformAccount({ organizationId: organizationId ?? "" }, { signal }),
    enabled: Boolean(organizationId) && canManageBilling && !rolesLoading,
    staleTime: 0,
    refetchOnWindowFocus: true,
    refetchOnReconnect: true,
    meta: { silent: true },
  });
  // A disabled query also looks pending, so these two flags let callers tell unresolved or refused
  // access from loading.
  return { ...query, accessPending: isResolvingOrganization || rolesLoading, canReadBilling: canManageBilling };
}

/** The figures of one currency, with their texts in `fleetPlatformAccount`. */
export const platformAccountMoneyRows = ({ collectedCents, refundedCents, tipCents }: FleetPlatformAccountTotals) =>
  [
    { label: "collected", cents: collectedCents },
    { label: "refunded", cents: refundedCents },
    { label: "remaining", cents: collectedCents - refundedCents },
    { label: "tips", cents: tipCents },
  ] as const;
