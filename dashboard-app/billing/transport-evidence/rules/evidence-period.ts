import { Code, ConnectError } from "@connectrpc/connect";
import { addDaysToDateKey, localDateKey } from "#app/runtime";

/** Days as in 2026-03-31; both belong to the period. */
export type EvidencePeriod = { firstDay: string; lastDay: string };

const DAY = /^\d{4}-\d{2}-\d{2}$/;

/** The month before this one. */
export function defaultEvidencePeriod(now: Date): EvidencePeriod {
  const lastDay = addDaysToDateKey(`${localDateKey(now).slice(0, 7)}-01`, -1);
  return { firstDay: `${lastDay.slice(0, 7)}-01`, lastDay };
}

/** The same as the platform wants it: the second day no longer belongs to the period. */
export function toEvidencePeriod({ firstDay, lastDay }: EvidencePeriod): { periodFrom: string; periodTo: string } {
  if (!DAY.test(firstDay) || !DAY.test(lastDay) || lastDay < firstDay) {
    throw new ConnectError("Choose a period", Code.InvalidArgument);
  }
  return { periodFrom: firstDay, periodTo: addDaysToDateKey(lastDay, 1) };
}
