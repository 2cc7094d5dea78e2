import { clockOfMinute } from "#app/runtime";

const CLOCK_TIME = /^(\d{1,2}):(\d{2})$/;
const DAY_MINUTES = 1440;

/** "7:05" as minutes of the day, or null for what no clock shows. */
export function parseClockTime(text: string): number | null {
  const [, hours = 24, minutes = 60] = (CLOCK_TIME.exec(text.trim()) ?? []).map(Number);
  return hours < 24 && minutes < 60 ? hours * 60 + minutes : null;
}

/** Minutes of the day as "07:05"; what lies before or after this day counts for its own. */
export function formatClockTime(minutes: number): string {
  return clockOfMinute(((Math.trunc(minutes) % DAY_MINUTES) + DAY_MINUTES) % DAY_MINUTES);
}

/** "08:00–17:00" */
export const clockRangeText = (start: number, end: number): string =>
  `${formatClockTime(start)}–${formatClockTime(end)}`;
