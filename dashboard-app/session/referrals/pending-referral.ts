import * as z from "zod/mini";
import { platformNow, safeLocalStorage } from "#app/runtime";

const KEY = "trovela.pending-referral";

const filledText = z.string().check(z.minLength(1));

const pendingReferralSchema = z.object({
  code: z.string().check(z.trim(), z.minLength(1)),
  programKey: z.optional(filledText),
  /** What kind of account the visitor signed up for. */
  accountType: z.optional(filledText),
  capturedAt: z.number(),
});

/** Somebody's recommendation that brought the user here and does not count yet. */
export type PendingReferral = z.output<typeof pendingReferralSchema>;

export function readPendingReferral(): PendingReferral | null {
  try {
    return pendingReferralSchema.parse(JSON.parse(safeLocalStorage()?.getItem(KEY) ?? ""));
  } catch {
    return null;
  }
}

/** Keeps a recommendation until its visitor has a workspace. The latest one counts. */
export function capturePendingReferral(referral: Omit<PendingReferral, "capturedAt">, now = platformNow()): void {
  safeLocalStorage()?.setItem(KEY, JSON.stringify({ ...referral, capturedAt: now }));
}

export function clearPendingReferral(): void {
  safeLocalStorage()?.removeItem(KEY);
}

export const isSameReferral = (one: PendingReferral | null, other: PendingReferral | null): boolean =>
  one?.code === other?.code &&
  one?.programKey === other?.programKey &&
  one?.accountType === other?.accountType &&
  one?.capturedAt === other?.capturedAt;
