import { useEffect, useState } from "react";
import { platformNow } from "#app/runtime";

const CLOCK_STEP_MS = 30_000;

/** The time now, as exact as positions, departures and the search for a driver need it. */
export function useClock(restartKey: unknown): number {
  const [nowMs, setNowMs] = useState(platformNow);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is new is judged by the time of its arrival.
  useEffect(() => {
    setNowMs(platformNow());
    const timer = setInterval(() => setNowMs(platformNow()), CLOCK_STEP_MS);
    return () => clearInterval(timer);
  }, [restartKey]);
  return nowMs;
}
