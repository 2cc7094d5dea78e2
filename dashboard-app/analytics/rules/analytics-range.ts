import { addDaysToDateKey, DEFAULT_TIME_ZONE, dateFormats, formatZonedDateKey, platformDate } from "#app/runtime";

/** How many days a report can look back. */
export const ANALYTICS_RANGE_DAYS = [7, 14, 30, 90, 365] as const;
const DEFAULT_RANGE_DAYS = 30;

export type AnalyticsRangeDays = (typeof ANALYTICS_RANGE_DAYS)[number];

/** Calendar dates in a zone; `toDate` is no longer part of the period. */
export type AnalyticsRange = { fromDate: string; toDate: string; timezone: string };

/** The period that an address names. */
export const parseAnalyticsRangeDays = (named: string | number | null | undefined): AnalyticsRangeDays =>
  ANALYTICS_RANGE_DAYS.find((days) => String(days) === String(named)) ?? DEFAULT_RANGE_DAYS;

/** So many days, of which today is the last. */
export function analyticsDateRange(days: number, now = platformDate(), timezone = DEFAULT_TIME_ZONE): AnalyticsRange {
  const today = formatZonedDateKey(now, timezone);
  return { fromDate: addDaysToDateKey(today, 1 - days), toDate: addDaysToDateKey(today, 1), timezone };
}

/** A day below a chart: "3 Mar". */
export function formatAnalyticsDayLabel(date: string, locale: string): string {
  return dateFormats(locale, "UTC").day(new Date(`${date}T00:00:00Z`));
}
