/*
 * Settles a payment whose payer comes back from the bank's page. The client secret is taken from
 * the URL on the first render, the URL is cleaned, and the provider is asked for the payment's
 * status. The caller sees "checking" until the answer is in, then either onConfirmed runs or
 * "failed" is returned.
 */
import { useEffect, useEffectEvent, useRef, useState } from "react";
import { loadCardProvider } from "#app/plans-payments/cards";
import { useDashboardLocation, useDashboardRouter } from "#app/runtime";
import { searchScheme, useSearchValues } from "#app/runtime/search";
import { paymentReturn } from "#app/session";

const paymentReturnSearch = searchScheme(paymentReturn);

/** The provider's words for a payment that needs nothing more from the payer. */
export const TMS_ACCEPTED_INTENT_STATUSES: readonly string[] = ["succeeded", "processing"];

/** Asks the provider what became of a payment that was confirmed on the bank's own page. */
export function useTmsPaymentReturnCheck(onConfirmed: () => void): "checking" | "failed" | undefined {
  const { pathname } = useDashboardLocation();
  const returned = useSearchValues(paymentReturnSearch);
  const router = useDashboardRouter();
  // Kept in state because the replace below removes it from the URL.
  const [clientSecret] = useState(returned.payment_intent_client_secret);
  const [check, setCheck] = useState<"checking" | "failed" | undefined>(clientSecret ? "checking" : undefined);
  const isHandled = useRef(false);

  const ask = useEffectEvent(async (secret: string) => {
    // A second run of the effect, as in React's Strict Mode, must not ask or report twice.
    if (isHandled.current) return;
    isHandled.current = true;
    void router.replace(pathname, { scroll: false });
    try {
      const provider = await loadCardProvider();
      const { paymentIntent } = (await provider?.retrievePaymentIntent(secret)) ?? {};
      // Without a provider or payment intent the status becomes "", which is not accepted either.
      if (!TMS_ACCEPTED_INTENT_STATUSES.includes(paymentIntent?.status ?? "")) throw new Error("Not confirmed");
      setCheck(undefined);
      onConfirmed();
    } catch {
      setCheck("failed");
    }
  });
  useEffect(() => {
    if (clientSecret) void ask(clientSecret);
  }, [clientSecret]);
  return check;
}
