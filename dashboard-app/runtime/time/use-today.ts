import { useSyncExternalStore } from "react";
import { todayDateKey } from "./zoned-time";

const STEP_MS = 30_000;

function subscribe(onStep: () => void): () => void {
  const timer = setInterval(onStep, STEP_MS);
  return () => clearInterval(timer);
}

/** Today's date there. What shows it is drawn anew when midnight passes. */
export function useToday(timeZone: string): string {
  return useSyncExternalStore(subscribe, () => todayDateKey(timeZone));
}
