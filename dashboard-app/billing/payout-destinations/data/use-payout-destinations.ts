import { createClient } from "@connectrpc/connect";
import { useQuery } from "@tanstack/react-query";
import { useMemo } from "react";
import { paymentsTransport } from "#app/runtime";
import { OnboardingService } from "#sdk/gen/payments/v1/onboarding_pb";
import type { GetPayoutDestinationsResponse } from "#sdk/gen/payments/v1/payout_destination_pb";
import { PayoutService } from "#sdk/gen/payments/v1/payout_pb";
import { DocumentReadingStatus } from "#sdk/gen/payments/v1/verification_document_reading_pb";
import { anyBankProofScanPending } from "../rules/payout-destination-view";
import { createPayoutDestinationClient, type PayoutDestinationClient } from "./payout-destination-client";

const rpc = {
  ...createClient(OnboardingService, paymentsTransport),
  ...createClient(PayoutService, paymentsTransport),
};

const READING_INTERVAL_MS = 2_000;
const SCAN_INTERVAL_MS = 3_000;

/** When to look again: soon, while a bank proof is being read or scanned. */
function refetchInterval(state: GetPayoutDestinationsResponse | undefined): number | false {
  const destinations = state?.destinations ?? [];
  const isReading = destinations.some(({ proof }) => proof?.reading?.status === DocumentReadingStatus.PENDING);
  if (isReading) return READING_INTERVAL_MS;
  return anyBankProofScanPending(destinations) ? SCAN_INTERVAL_MS : false;
}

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
    refetchInterval: ({ state }) => refetchInterval(state.data),
    meta: { silent: true },
  });
  return { ...query, client };
}
