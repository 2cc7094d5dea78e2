import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import {
  mergeSavedPayoutDestination,
  type PayoutDestinationClient,
  type PayoutDestinationDraft,
  payoutDestinationsQueryKey,
  saveDestinationWithTerms,
} from "#app/billing/payout-destinations";
import { useInvalidateFleetMarketplaceReadiness } from "#app/marketplace/readiness";
import {
  type GetPayoutDestinationsResponse,
  PayoutDestinationStatus,
} from "#sdk/gen/payments/v1/payout_destination_pb";

type BankDetails = {
  draft: PayoutDestinationDraft;
  expectedLatestDestinationId: string;
  termsVersion: string | null;
};

/** Saves bank details and confirms that the account is the company's own. */
export function useBankDetailsSaving(organizationId: string, client: PayoutDestinationClient) {
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  const queryKey = payoutDestinationsQueryKey(organizationId);
  /** The same details sent again make no second account. */
  const attempt = useRef({ details: "", key: "" });

  return useMutation({
    mutationFn: async (details: BankDetails) => {
      const described = JSON.stringify(details);
      if (attempt.current.details !== described) {
        attempt.current = { details: described, key: crypto.randomUUID() };
      }
      const saved = await saveDestinationWithTerms(client, { ...details, idempotencyKey: attempt.current.key });
      const isDraft = saved.destination.status === PayoutDestinationStatus.DRAFT;
      return isDraft ? { ...saved, destination: await client.confirm(saved.destination, true) } : saved;
    },
    onSuccess: async (saved) => {
      queryClient.setQueryData<GetPayoutDestinationsResponse>(queryKey, (state) =>
        mergeSavedPayoutDestination(state, saved),
      );
      await refreshReadiness();
    },
    // The next attempt has to name the account that is the latest by then.
    onError: () => queryClient.invalidateQueries({ queryKey }),
    meta: { silent: true },
  });
}
