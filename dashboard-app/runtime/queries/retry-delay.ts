/**
 * Doubles the pause with each attempt up to a cap, then spreads it by a fifth either way.
 */
const SECOND_MS = 1_000;

export function queryRetryDelay(attempt: number, capMs: number, random: () => number = Math.random): number {
  // Attempt 1 gives 1600 to 2400 ms. The spread comes after the cap, so a cap of 10 s allows up to
  // 12 s.
  return Math.round(Math.min(SECOND_MS * 2 ** attempt, capMs) * (0.8 + random() * 0.4));
}
