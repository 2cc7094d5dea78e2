/*
 * Offers a button's worth of state for repeating a VAT check: the last result, whether the case is
 * loaded, whether a retry is running, and run. A retry sends the case version held when run was
 * called, then has readiness and review read anew, whatever the outcome.
 */
import { useChange } from "#app/runtime/changes";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { fetchFleetVerificationCase, requestFleetVatValidationRetry, VersionConflictError } from "./readiness-client";
import { useFleetVerificationCase, useInvalidateFleetMarketplaceReadiness } from "./use-fleet-marketplace-readiness";

/** Has a VAT ID checked once more that the European register did not answer for. */
export function useVatRetry({ enabled, onSettled }: { enabled: boolean; onSettled?: () => unknown }) {
  const t = useTranslations("documentCase");
  const verification = useFleetVerificationCase({ enabled });
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  const { version = 0, vatCheck } = verification.data ?? {};
  const { mutate, isPending } = useChange({
    send: (held: { version: number; status: string | undefined }) => requestFleetVatValidationRetry(held.version),
    // Compares the case's present VAT status with the one held at the start. A different status
    // counts as proof that the retry arrived; the same one proves nothing and gives undefined.
    async ifUnanswered({ status }) {
      const now = await fetchFleetVerificationCase();
      return now.vatCheck?.status === status ? undefined : now;
    },
    onError: (error) => toast.error(t(error instanceof VersionConflictError ? "conflict" : "failed")),
    onSettled: () => Promise.all([refreshReadiness(), onSettled?.()]),
  });
  return {
    vatCheck,
    isKnown: verification.data !== undefined,
    isPending,
    run: () => mutate({ version, status: vatCheck?.status }),
  };
}
