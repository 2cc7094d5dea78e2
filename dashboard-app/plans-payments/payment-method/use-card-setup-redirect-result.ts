import { useEffect, useEffectEvent, useRef } from "react";
import { useSetTmsPaymentMethod } from "#app/plans-payments/contract";
import { useDashboardRouter, useSearchParams } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

const MAX_ID_LENGTH = 256;

/** Keeps a card that was confirmed on its bank's own page, from which the payer has just come back. */
export function useCardSetupRedirectResult(organizationId: string, path: string): void {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const search = useSearchParams();
  const router = useDashboardRouter();
  const store = useSetTmsPaymentMethod(organizationId);
  const handled = useRef<string>(undefined);
  const setupIntentId = search.get("setup_intent")?.trim().slice(0, MAX_ID_LENGTH);

  const complete = useEffectEvent((id: string) => {
    if (handled.current === id) return;
    handled.current = id;
    const isConfirmed = search.get("redirect_status") === "succeeded";
    void router.replace(path, { scroll: false });
    if (!isConfirmed) {
      toast.error(t("cardFailed"));
      return;
    }
    store
      .mutateAsync(id)
      .then(() => {
        trackEvent("tms_payment_method_added", { method: "card" });
        toast.success(t("cardActive"));
      })
      .catch(() => toast.error(t("cardFailed")));
  });
  useEffect(() => {
    if (setupIntentId) complete(setupIntentId);
  }, [setupIntentId]);
}
