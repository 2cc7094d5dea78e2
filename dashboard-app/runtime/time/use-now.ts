import { useEffect, useState } from "react";
import { platformNow } from "./platform-clock";

const STEP_MS = 30_000;

/** The platform's time, for what changes with it alone: positions that fade, a gate that opens. */
export function useNow(): number {
  const [nowMs, setNowMs] = useState(platformNow);
  useEffect(() => {
    const timer = setInterval(() => setNowMs(platformNow()), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return nowMs;
}
