import { useState } from "react";
import { type DisplayedEta, nextDisplayedEta } from "#app/orders";

/** In how many minutes the driver arrives, the same wherever an order says so. */
export function useDisplayedEta(etaMinutes: number | null | undefined, targetKey: string | undefined): number | null {
  const [eta, setEta] = useState<DisplayedEta>({ minutes: null, targetKey: undefined });
  const next = nextDisplayedEta(eta, etaMinutes, targetKey);
  if (next.minutes !== eta.minutes || next.targetKey !== eta.targetKey) setEta(next);
  return next.minutes;
}
