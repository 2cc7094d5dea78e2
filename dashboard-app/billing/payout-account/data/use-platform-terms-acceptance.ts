/*
 * Sends the acceptance of one terms version and then brings the cached data in line with it. On
 * success the cached payout data is marked first, then read again, and only then are the readiness
 * and tax data that build on it refreshed. On failure the error is sorted into an `issue` for the
 * form, which the next attempt clears.
 */
import { useQueryClient } from "@tanstack/react-query";
import { useState } from "react";
import {
  classifyPlatformTermsError,
  markPlatformTermsAccepted,
  type PayoutDestinationClient,
  type PlatformTermsIssue,
  payoutDestinationsQueryKey,
  taxEvidenceQueryKey,
} from "#app/billing/payout-destinations";
import { taxProfileCaseQueryKey } from "#app/billing/tax";
import { useChange } from "#app/runtime/changes";
import { useInvalidateFleetMarketplaceReadiness } from "#app/verification/readiness";
import type { GetPayoutDestinationsResponse } from "#sdk/gen/payments/v1/payout_destination_pb";

type Acceptance = { version: string; onAccepted?: (() => void) | undefined };

/** Accepts the platform's terms for an organization and reads anew what depends on them. */
export function usePlatformTermsAcceptance(
  organizationId: string,
  client: Pick<PayoutDestinationClient, "acceptTerms" | "get"> | null | undefined,
) {
  const queryClient = useQueryClient();
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  const [issue, setIssue] = useState<PlatformTermsIssue | null>(null);
  const queryKey = payoutDestinationsQueryKey(organizationId);

  const { mutate, isPending } = useChange({
    send: async ({ version }: Acceptance) => {
      // `client` may be absent while the hook is already in use; accepting then fails like a
      // refused request and sets an issue.
      if (!client) throw new Error("payout destinations are unavailable");
      await client.acceptTerms(version);
    },
    async ifUnanswered({ version }) {
      const now = await client?.get();
      // Both facts must hold: if "2" was sent and the terms now stand accepted at "3", this gives
      // undefined, as that acceptance is not the one sent here.
      return now?.platformTermsAccepted && now.platformTermsVersion === version ? now : undefined;
    },
    onMutate: () => setIssue(null),
    onSuccess: async (_answer, { version, onAccepted }) => {
      // Marks the cache before the refetch, so the screen need not wait for the second answer.
      queryClient.setQueryData<GetPayoutDestinationsResponse>(queryKey, (state) =>
        markPlatformTermsAccepted(state, version),
      );
      await queryClient.refetchQueries({ queryKey });
      await Promise.all([
        refreshReadiness(),
        queryClient.invalidateQueries({ queryKey: taxProfileCaseQueryKey(organizationId) }),
        queryClient.invalidateQueries({ queryKey: taxEvidenceQueryKey(organizationId) }),
      ]);
      // Comes last, so the caller's next step starts after the refetch and the refreshes have
      // ended.
      onAccepted?.();
    },
    onError: (error) => {
      const reason = classifyPlatformTermsError(error);
      setIssue(reason);
      // The new version has to be read before it can be accepted.
      if (reason === "changed") queryClient.refetchQueries({ queryKey });
    },
  });

  return {
    accept: (version: string, onAccepted?: () => void) => mutate({ version, onAccepted }),
    pending: isPending,
    issue,
    setIssue,
  };
}
