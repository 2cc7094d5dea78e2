/** How much a position is worth: stale ones are shown with a word, expired ones not at all. */
export type LocationFreshness = "live" | "stale" | "expired";

const LIVE_MS = 2 * 60_000;
const STALE_MS = 15 * 60_000;

export function locationFreshness(recordedAt: string | null | undefined, nowMs: number): LocationFreshness {
  const ageMs = nowMs - Date.parse(recordedAt ?? "");
  if (ageMs <= LIVE_MS) return "live";
  return ageMs <= STALE_MS ? "stale" : "expired";
}
