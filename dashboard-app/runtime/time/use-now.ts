import { useEffect, useState } from "react";

const STEP_MS = 30_000;

/** The time, for what changes with it alone: positions that fade, a gate that opens. */
export function useNow(): number {
  const [nowMs, setNowMs] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNowMs(Date.now()), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return nowMs;
}
