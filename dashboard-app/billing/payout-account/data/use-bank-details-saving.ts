import { useQueryClient } from "@tanstack/react-query";
import { useRef } from "react";
import {
  classifyPayoutDestinationError,
  mergeSavedPayoutDestination,
  type PayoutDestinationClient,
  type PayoutDestinationDraft,
  payoutDestinationsQueryKey,
  type SavedPayoutDestination,
  saveDestinationWithTerms,
} from "#app/billing/payout-destinations";
import { normalizeIban } from "#app/plans-payments/iban";
import { useChange } from "#app/runtime/changes";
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

const { DRAFT, PENDING_REVIEW, VERIFIED } = PayoutDestinationStatus;
/** An account that was refused or replaced was not confirmed by this form. */
const isConfirmed = ({ status }: PayoutDestination) => status === PENDING_REVIEW || status === VERIFIED;

/** Confirms an account that was saved earlier, while the confirmation failed. */
export function useBankAccountConfirmation(organizationId: string, client: PayoutDestinationClient) {
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  return useChange({
    send: (destination: PayoutDestination) => client.confirm(destination, true),
    async ifUnanswered({ id }) {
      const now = (await client.get()).destinations.find((destination) => destination.id === id);
      return now && isConfirmed(now) ? now : undefined;
    },
    onSettled: () =>
      Promise.all([
        queryClient.invalidateQueries({ queryKey: payoutDestinationsQueryKey(organizationId) }),
        refreshReadiness(),
      ]),
  });
}

/** Saves bank details and confirms that the account is the company's own. */
export function useBankDetailsSaving(organizationId: string, client: PayoutDestinationClient) {
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  const queryKey = payoutDestinationsQueryKey(organizationId);
  /** Which account each draft was sent after: the same details sent again make no second account. */
  const attempt = useRef<{ details: string; expectedLatestDestinationId: string } | null>(null);
  /** Stored by an attempt that failed after that, so nobody else's. */
  const storedHalfway = useRef<string | null>(null);

  return useChange({
    send: async ({ draft, expectedLatestDestinationId, termsVersion }: BankDetails, idempotencyKey) => {
      const details = JSON.stringify(draft);
      if (attempt.current?.details !== details) {
        const latest = storedHalfway.current ?? expectedLatestDestinationId;
        attempt.current = { details, expectedLatestDestinationId: latest };
      }
      const saved = await saveDestinationWithTerms(client, {
        draft,
        idempotencyKey,
        expectedLatestDestinationId: attempt.current.expectedLatestDestinationId,
        termsVersion,
      });
      storedHalfway.current = saved.destination.id;
      const isDraft = saved.destination.status === DRAFT;
      return isDraft ? { ...saved, destination: await client.confirm(saved.destination, true) } : saved;
    },
    async ifUnanswered({
      draft,
      expectedLatestDestinationId,
      termsVersion,
    }): Promise<SavedPayoutDestination | undefined> {
      const now = await client.get();
      const [destination] = now.destinations;
      if (!destination || destination.id === expectedLatestDestinationId) return undefined;
      const isSent =
        destination.accountHolderName === draft.accountHolderName.trim() &&
        destination.ibanLast4 === normalizeIban(draft.iban).slice(-4) &&
        (termsVersion === null || now.platformTermsAccepted);
      if (!isSent) return undefined;
      if (isConfirmed(destination)) return { destination, termsVersion, termsIssue: null };
      // It was stored, but nothing has asked for its confirmation yet.
      if (destination.status !== DRAFT || storedHalfway.current === destination.id) return undefined;
      storedHalfway.current = destination.id;
      return { destination: await client.confirm(destination, true), termsVersion, termsIssue: null };
    },
    // Whatever else is refused, what is stored by then goes on under the same key.
    goesOnAfter: (failure) => classifyPayoutDestinationError(failure) !== "conflict",
    onSuccess: async (saved) => {
      attempt.current = null;
      storedHalfway.current = null;
      queryClient.setQueryData<GetPayoutDestinationsResponse>(queryKey, (state) =>
        mergeSavedPayoutDestination(state, saved),
      );
      // Perhaps only the answer to the terms got lost.
      if (saved.termsIssue) await queryClient.invalidateQueries({ queryKey });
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
  });
}
