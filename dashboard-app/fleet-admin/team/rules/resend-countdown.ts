/** How many whole seconds are left until an invitation may be sent again. */
export function resendSecondsLeft(resendAvailableAt: string | null | undefined, nowMs: number): number {
  const leftMs = Date.parse(resendAvailableAt ?? "") - nowMs;
  return leftMs > 0 ? Math.ceil(leftMs / 1000) : 0;
}

/** How long that number stays the same. */
export function untilNextSecondMs(resendAvailableAt: string | null | undefined, nowMs: number): number {
  return (Date.parse(resendAvailableAt ?? "") - nowMs) % 1000 || 1000;
}
