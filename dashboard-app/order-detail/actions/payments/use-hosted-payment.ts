import { useEffect, useRef } from "react";
import { useDashboardPlatform } from "#app/runtime";

/** Sends a payer to the provider's own page, and asks once more how it went when he comes back. */
export function useHostedPayment(askAgain: () => Promise<unknown>) {
  const platform = useDashboardPlatform();
  const payer = useRef({ isAway: false, isReturning: false });
  const ask = useRef(askAgain);
  ask.current = askAgain;

  useEffect(
    () =>
      platform.lifecycle.onForeground(async () => {
        const { current } = payer;
        if (!current.isAway || current.isReturning) return;
        current.isReturning = true;
        // What is still open is asked for at the next return.
        await ask.current().catch(() => {});
        current.isReturning = false;
      }),
    [platform],
  );

  return {
    async send(checkoutUrl: string) {
      payer.current.isAway = true;
      if (!payer.current.isReturning) await platform.openExternal(new URL(checkoutUrl));
      return "redirected" as const;
    },
    end() {
      payer.current.isAway = false;
    },
  };
}
