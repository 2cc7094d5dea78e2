import { useMutation, useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import {
  classifyPayoutDestinationError,
  mergeSavedPayoutDestination,
  type PayoutDestinationClient,
  type PayoutDestinationDraft,
  payoutDestinationsQueryKey,
  saveDestinationWithTerms,
} from "#app/billing/payout-destinations";
import { useInvalidateFleetMarketplaceReadiness } from "#app/verification/readiness";
import {
  type GetPayoutDestinationsResponse,
  type PayoutDestination,
  PayoutDestinationStatus,
} from "#sdk/gen/payments/v1/payout_destination_pb";

type BankDetails = {
  draft: PayoutDestinationDraft;
  /** The latest account when the form was opened. */
  expectedLatestDestinationId: string;
  termsVersion: string | null;
};

/** Confirms an account that was saved earlier, while the confirmation failed. */
export function useBankAccountConfirmation(organizationId: string, client: PayoutDestinationClient) {
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  return useMutation({
    mutationFn: (destination: PayoutDestination) => client.confirm(destination, true),
    onSettled: () =>
      Promise.all([
        queryClient.invalidateQueries({ queryKey: payoutDestinationsQueryKey(organizationId) }),
        refreshReadiness(),
      ]),
    meta: { silent: true },
  });
}

/** Saves bank details and confirms that the account is the company's own. */
export function useBankDetailsSaving(organizationId: string, client: PayoutDestinationClient) {
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  const queryKey = payoutDestinationsQueryKey(organizationId);
  /** The same details sent again make no second account, also when the first answer was lost. */
  const attempt = useRef<{ details: string; idempotencyKey: string; expectedLatestDestinationId: string } | null>(null);
  /** Stored by an attempt that failed after that, so nobody else's. */
  const storedHalfway = useRef<string | null>(null);

  return useMutation({
    mutationFn: async ({ draft, expectedLatestDestinationId, termsVersion }: BankDetails) => {
      const details = JSON.stringify(draft);
      if (attempt.current?.details !== details) {
        const latest = storedHalfway.current ?? expectedLatestDestinationId;
        attempt.current = { details, idempotencyKey: crypto.randomUUID(), expectedLatestDestinationId: latest };
      }
      const { idempotencyKey, expectedLatestDestinationId: expected } = attempt.current;
      const saved = await saveDestinationWithTerms(client, {
        draft,
        idempotencyKey,
        expectedLatestDestinationId: expected,
        termsVersion,
      });
      storedHalfway.current = saved.destination.id;
      const isDraft = saved.destination.status === PayoutDestinationStatus.DRAFT;
      return isDraft ? { ...saved, destination: await client.confirm(saved.destination, true) } : saved;
    },
    onSuccess: async (saved) => {
      attempt.current = null;
      storedHalfway.current = null;
      queryClient.setQueryData<GetPayoutDestinationsResponse>(queryKey, (state) =>
        mergeSavedPayoutDestination(state, saved),
      );
      await refreshReadiness();
    },
    onError: (failure) => {
      // The next attempt has to name the account that is the latest by then.
      if (classifyPayoutDestinationError(failure) === "conflict") {
        attempt.current = null;
        storedHalfway.current = null;
      }
      return queryClient.invalidateQueries({ queryKey });
    },
    meta: { silent: true },
  });
}
