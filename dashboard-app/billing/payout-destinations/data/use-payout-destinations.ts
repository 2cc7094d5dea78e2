import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { paymentsTransport } from "#app/runtime";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { createPayoutDestinationClient, type PayoutDestinationClient } from "./payout-destination-client";

const rpc = {
  ...createClient(OnboardingService, paymentsTransport),
  ...createClient(PayoutService, paymentsTransport),
};

export const payoutDestinationsQueryKey = (organizationId: string) => ["payout-destinations", organizationId] as const;

export const usePayoutDestinationsClient = (
  organizationId: string | null | undefined,
): PayoutDestinationClient | null =>
  useMemo(() => (organizationId ? createPayoutDestinationClient(rpc, organizationId) : null), [organizationId]);

/** The bank accounts of an organization, and where it stands with the payout terms. */
export function usePayoutDestinations(organizationId: string | null | undefined, enabled = true) {
  const client = usePayoutDestinationsClient(organizationId);
  const query = useQuery({
    queryKey: payoutDestinationsQueryKey(organizationId ?? ""),
    queryFn: ({ signal }) => {
      if (!client) throw new Error("A payout Workspace is required");
      return client.get(signal);
    },
    enabled: enabled && client !== null,
    retry: 1,
    meta: { silent: true },
  });
  return { ...query, client };
}
