/*
 * Finishes a card setup after a redirect, using the setup intent ID and status found in the URL's
 * search values. A succeeded status stores the card for the organization; any other status ends in
 * an error toast.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { paymentMethodSearch, useSetTmsPaymentMethod } from "#app/plans-payments/contract";
import { useDashboardRouter } from "#app/runtime";
import { trackEvent } from "#app/runtime/analytics";
import { useSearchValues } from "#app/runtime/search";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";

/** Keeps a card that was confirmed on its bank's own page, from which the payer has just come back. */
export function useCardSetupRedirectResult(organizationId: string, path: string): void {
  const t = useTranslations("billingPage.fleetSubscription.tmsContract.payment");
  const { setup_intent: setupIntentId, redirect_status: status } = useSearchValues(paymentMethodSearch);
  const router = useDashboardRouter();
  const store = useSetTmsPaymentMethod(organizationId);
  const handled = useRef<string>(undefined);

  // As an effect event it reads the current status and path, while the effect itself depends on
  // the ID alone.
  const complete = useEffectEvent((id: string) => {
    if (handled.current === id) return;
    // Marked before any work starts, so a repeated effect for the same ID does not store the card
    // twice.
    handled.current = id;
    const isConfirmed = status === "succeeded";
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
