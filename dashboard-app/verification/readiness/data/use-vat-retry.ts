import { useMutation } from "@tanstack/react-query";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { requestFleetVatValidationRetry, VersionConflictError } from "./readiness-client";
import { useFleetVerificationCase, useInvalidateFleetMarketplaceReadiness } from "./use-fleet-marketplace-readiness";

/** Has a VAT ID checked once more that the European register did not answer for. */
export function useVatRetry({ enabled, onSettled }: { enabled: boolean; onSettled?: () => unknown }) {
  const t = useTranslations("documentCase");
  const verification = useFleetVerificationCase({ enabled });
  const refreshReadiness = useInvalidateFleetMarketplaceReadiness();
  const { mutate, isPending } = useMutation({
    mutationFn: () => requestFleetVatValidationRetry(verification.data?.version ?? 0),
    onError: (error) => toast.error(t(error instanceof VersionConflictError ? "conflict" : "failed")),
    onSettled: () => Promise.all([refreshReadiness(), onSettled?.()]),
    meta: { silent: true },
  });
  return {
    vatCheck: verification.data?.vatCheck,
    isKnown: verification.data !== undefined,
    isPending,
    run: () => mutate(),
  };
}
