/*
 * Derives month keys from receipt dates in the display time zone, without undated receipts or
 * duplicates, and steps from one key to the next.
 */
import { DISPLAY_TIME_ZONE, formatZonedDateKey } from "#app/runtime";
import type { EnergyReport } from "./energy-report";

/** The months of some receipts, as in 2026-03, the latest first. */
export const exportMonths = (reports: readonly Pick<EnergyReport, "occurredAt">[]): string[] => {
  const months = reports.flatMap(({ occurredAt }) =>
    occurredAt ? formatZonedDateKey(occurredAt, DISPLAY_TIME_ZONE).slice(0, 7) : [],
  );
  return [...new Set(months)].sort().reverse();
};

export function monthAfter(month: string): string {
  const [year = 0, number = 0] = month.split("-").map(Number);
  // The key counts months from 1 and Date.UTC from 0, so the unchanged number already means the
  // next month: 2026-12 gives 2027-01.
  return new Date(Date.UTC(year, number, 1)).toISOString().slice(0, 7);
}
