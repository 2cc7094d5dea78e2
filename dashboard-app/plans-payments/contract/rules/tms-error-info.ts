/*
 * Turns a thrown error into the reason, the missing items and a cent limit of a refusal, or
 * undefined when the error carries no quote reason.
 */
import { quoteErrorReason } from "#app/runtime";
import type { RefusalReason } from "#sdk/errors";

export type TmsErrorInfo = { reason: RefusalReason; missing: string[]; maxCents: number | undefined };

/** Why the platform refused a change of the contract. */
export function readTmsErrorInfo(error: unknown): TmsErrorInfo | undefined {
  const info = quoteErrorReason(error);
  if (!info) return undefined;
  // Both values are text: "a,,b" gives two missing items and "" gives none, while a limit of "0"
  // stays 0 and "abc" becomes undefined.
  const { missing = "", max_cents: maxCents } = info.metadata;
  return {
    reason: info.reason,
    missing: missing.split(",").filter(Boolean),
    maxCents: maxCents && Number.isSafeInteger(Number(maxCents)) ? Number(maxCents) : undefined,
  };
}
