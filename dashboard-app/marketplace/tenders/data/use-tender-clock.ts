import { useEffect, useState } from "react";

const STEP_MS = 30_000;

/** The time, by which deadlines run and offers close. */
export function useTenderClock(): number {
  const [nowMs, setNowMs] = useState(Date.now);
  useEffect(() => {
    const timer = setInterval(() => setNowMs(Date.now()), STEP_MS);
    return () => clearInterval(timer);
  }, []);
  return nowMs;
}
