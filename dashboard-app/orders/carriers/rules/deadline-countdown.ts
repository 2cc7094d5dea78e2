/*
 * Turns a deadline and a given current time into a short label, a colour variant and an expired
 * flag, counted in whole minutes.
 */
import type { Timestamp } from "@bufbuild/protobuf/wkt";
import { timestampMs } from "@bufbuild/protobuf/wkt";

export type DeadlineCountdown = { label: string; variant: "default" | "warning" | "danger"; expired: boolean };

const MINUTE_MS = 60_000;

/** The time that is left until a deadline: "1h 30m", "5m". */
export function priorityFeePromptState(deadline: Timestamp | undefined, nowMs: number): DeadlineCountdown | null {
  // Rounding decides the edges: 30 seconds left count as 1 minute, 24 seconds as 0, which is
  // already expired. A missing deadline becomes NaN and so null.
  const minutes = deadline ? Math.round((timestampMs(deadline) - nowMs) / MINUTE_MS) : Number.NaN;
  if (Number.isNaN(minutes)) return null;
  if (minutes <= 0) return { label: "", variant: "danger", expired: true };
  const hours = Math.floor(minutes / 60);
  const rest = minutes % 60;
  const label = [hours > 0 && `${hours}h`, rest > 0 && `${rest}m`].filter(Boolean).join(" ");
  return { label, variant: minutes <= 5 ? "danger" : minutes <= 10 ? "warning" : "default", expired: false };
}
