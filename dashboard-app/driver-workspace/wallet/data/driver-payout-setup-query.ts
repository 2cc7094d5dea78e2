import { queryOptions } from "@tanstack/react-query";
import { driverOnboardingClient, driverPayoutRequirementsQueryKey } from "#app/onboarding/driver";

/** How a driver's own company is paid, as far as it has said. */
export const driverPayoutSetupQuery = (organizationId: string) =>
  queryOptions({
    queryKey: ["driver-payout-setup", organizationId],
    queryFn: ({ signal }) => driverOnboardingClient.getPayoutSetup(organizationId, signal),
    enabled: organizationId !== "",
    meta: { silent: true },
  });

/** What the payment provider still wants to know. */
export const driverPayoutRequirementsQuery = (userId: string, organizationId: string) =>
  queryOptions({
    queryKey: driverPayoutRequirementsQueryKey(userId, organizationId),
    queryFn: ({ signal }) => driverOnboardingClient.getPayoutRequirements(signal),
    refetchOnWindowFocus: true,
    refetchOnReconnect: true,
    meta: { silent: true },
  });
