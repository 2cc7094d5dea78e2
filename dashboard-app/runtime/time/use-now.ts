import { useEffect, useState } from "react";

const STEP_MS = 30_000;

/** The time, for what fades with it: positions, and the word of drivers who have fallen silent. */
export function useNow(): number {
  const [nowMs, setNowMs] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNowMs(Date.now()), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return nowMs;
}
