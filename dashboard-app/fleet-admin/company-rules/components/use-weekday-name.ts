/*
 * Names weekdays in the user's language by formatting a known date for each.
 */
import type { Weekday } from "#app/fleet/company-rules";
import { useLocale } from "#ui/environment";

/** The first of June 2026 was a Monday. */
const DAYS: Record<Weekday, number> = { mon: 1, tue: 2, wed: 3, thu: 4, fri: 5, sat: 6, sun: 7 };

export function useWeekdayName(style: "short" | "long") {
  const format = new Intl.DateTimeFormat(useLocale(), { weekday: style, timeZone: "UTC" });
  // Months count from zero, so `wed` gives 3 June 2026. Date and formatter both use UTC; a local
  // zone could shift the day.
  return (day: Weekday) => format.format(Date.UTC(2026, 5, DAYS[day]));
}
