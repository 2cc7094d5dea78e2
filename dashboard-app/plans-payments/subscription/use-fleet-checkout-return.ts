/*
 * Handles the return from the payment page: reads the outcome from the search, cleans the address,
 * then has the server finalize a paid checkout and reports each stage as a toast. The effect may
 * run several times, and the ref lets only one run get through.
 */
import { useEffect, useEffectEvent, useRef } from "react";
import { planChangeSearch } from "#app/plans-payments/contract";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { useSearchValues } from "#app/runtime/search";
import { useTranslations } from "#ui/environment";
import { toast } from "#ui/toast";
import { isActiveSubscription, useFinalizeFleetCheckout } from "./fleet-subscription-hooks";
import { searchAfterReturn } from "./plans-return-url";

type FleetCheckoutReturn = { organizationId: string | null; onSuccess?: () => void };

/** Takes over what was paid on the provider's page, once for each visit. */
export function useFleetCheckoutReturn({ organizationId, onSuccess }: FleetCheckoutReturn): void {
  const t = useTranslations("billingPage.fleetSubscription");
  const { pathname, searchParams } = useDashboardLocation();
  const router = useDashboardRouter();
  const finalize = useFinalizeFleetCheckout();
  const isHandled = useRef(false);
  const { subscription: state, checkout_session_id: checkoutSessionId } = useSearchValues(planChangeSearch);

  const handle = useEffectEvent(async () => {
    if (isHandled.current || !state) return;
    // Returns before the ref is set, so a paid return waits, and the effect tries again once
    // organizationId is there. A cancelled one needs no organization.
    if (state === "success" && !organizationId) return;
    // Set before the first await, or a second run of the effect could finalize the same session
    // again.
    isHandled.current = true;
    const rest = searchAfterReturn(searchParams);
    // Replaces the history entry, so neither a reload nor the back button meets the session id
    // again. checkoutSessionId was read before and stays usable below.
    void router.replace(rest.size > 0 ? `${pathname}?${rest}` : pathname, { scroll: false });
    if (state === "cancel" || !organizationId) return;
    if (!checkoutSessionId) {
      toast.error(t("toast.checkoutFinalizeFailed"));
      return;
    }
    toast.info(t("toast.checkoutFinalizing"));
    try {
      const { subscription } = await finalize.mutateAsync({ organizationId, checkoutSessionId });
      // A call that succeeds may still bring a subscription that isn't active yet; onSuccess is
      // then not called.
      if (!isActiveSubscription(subscription)) {
        toast.info(t("toast.checkoutPending"));
        return;
      }
      toast.success(t("toast.checkoutFinalized"));
      onSuccess?.();
    } catch {
      toast.error(t("toast.checkoutFinalizeFailed"));
    }
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: a return waits for the organization.
  useEffect(() => {
    void handle();
  }, [state, organizationId]);
}
