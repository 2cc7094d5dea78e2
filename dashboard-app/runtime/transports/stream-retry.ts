const BASE_MS = 1_000;
const CAP_MS = 30_000;
const MAX_EXPONENT = 8;

/** How long to wait before a broken stream is opened again. */
export function streamRetryDelay(attempt: number, random: () => number = Math.random): number {
  const base = Math.min(BASE_MS * 2 ** Math.min(Math.max(attempt, 0), MAX_EXPONENT), CAP_MS);
  return base / 2 + (random() * base) / 2;
}

/** Waits, or ends early when the signal fires. */
export function abortableSleep(ms: number, signal: AbortSignal): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer);
      signal.removeEventListener("abort", end);
      resolve();
    };
    const timer = setTimeout(end, ms);
    signal.addEventListener("abort", end);
    if (signal.aborted) end();
  });
}
