/*
 * Calculates with dates of the calendar and writes dates, times, numbers and file sizes for a
 * locale. A calendar date has no time zone, so it is turned into a count of days and formatted in
 * UTC, while real moments are formatted in the dashboard's own time zone. Mixing the two ways can
 * shift a date by a day. Formatters are made once per locale and kept.
 */
import { type Timestamp, timestampDate } from "@bufbuild/protobuf/wkt";
import { clockOfMinute, DISPLAY_TIME_ZONE, formatZonedDateKey, fromProtoDate, toProtoDate } from "#app/runtime";

/**
 * Months count from 1, unlike those of Date, so the conversions below take one off and add it
 * again.
 */
export type CalendarDate = { year: number; month: number; day: number };

const DAY_MS = 86_400_000;

/** Days since 1970; dates of the calendar have no time zone. */
export function dayNumber({ year, month, day }: CalendarDate): number {
  // Midnight in UTC divides evenly, because no day there is longer or shorter through a clock
  // change. 2 January 1970 gives 1. A day that doesn't exist rolls over, which isValidDate makes
  // use of.
  return Date.UTC(year, month - 1, day) / DAY_MS;
}

export function dateOfDayNumber(number: number): CalendarDate {
  const date = new Date(number * DAY_MS);
  return { year: date.getUTCFullYear(), month: date.getUTCMonth() + 1, day: date.getUTCDate() };
}

/** There is no 31 April. */
export function isValidDate(date: CalendarDate | undefined): date is CalendarDate {
  // Parts left at 0 count as not given. The last day of the month is not checked here but by the
  // way there and back below.
  if (!date || date.year <= 0 || date.month < 1 || date.month > 12 || date.day < 1) return false;
  // 31 April 2026 rolls over and comes back as 1 May, so the month differs and the date is
  // refused. Years 1 to 99 fail too, since Date.UTC reads them as 1901 to 1999.
  const back = dateOfDayNumber(dayNumber(date));
  return back.year === date.year && back.month === date.month && back.day === date.day;
}

/**
 * Two missing dates count as the same. Nothing here checks that the dates exist.
 */
export const isSameDate = (a: CalendarDate | undefined, b: CalendarDate | undefined): boolean =>
  a?.year === b?.year && a?.month === b?.month && a?.day === b?.day;

/** The day on which a moment falls, as the dashboard shows it. */
export const dateOfTimestamp = (moment: Timestamp): CalendarDate =>
  toProtoDate(formatZonedDateKey(timestampDate(moment), DISPLAY_TIME_ZONE));

export const isoDate = (date: CalendarDate | undefined): string => (isValidDate(date) ? fromProtoDate(date) : "");

/** Only a day that exists, written as 2026-03-31. */
export function parseIsoDate(text: string): CalendarDate | undefined {
  // The pattern looks only at the shape; whether the day exists is decided by isValidDate.
  const date = /^\d{4}-\d{2}-\d{2}$/.test(text) ? toProtoDate(text) : undefined;
  return isValidDate(date) ? date : undefined;
}

/** Formatters are slow to make; lists with many dates share them. */
function formatterPerLocale<Formatter>(make: (locale: string) => Formatter): (locale: string) => Formatter {
  // Each kind of format has a map of its own, which lives as long as the module and holds one
  // formatter per locale.
  const made = new Map<string, Formatter>();
  return (locale) => {
    const formatter = made.get(locale) ?? make(locale);
    made.set(locale, formatter);
    return formatter;
  };
}

/**
 * Must stay in UTC to match dayNumber: midnight there is still the day before in zones further
 * west.
 */
const calendarFormat = formatterPerLocale(
  (locale) => new Intl.DateTimeFormat(locale, { dateStyle: "medium", timeZone: "UTC" }),
);
const momentDayFormat = formatterPerLocale(
  (locale) => new Intl.DateTimeFormat(locale, { dateStyle: "medium", timeZone: DISPLAY_TIME_ZONE }),
);
const momentFormat = formatterPerLocale(
  (locale) =>
    new Intl.DateTimeFormat(locale, {
      weekday: "short",
      day: "numeric",
      month: "short",
      hour: "2-digit",
      minute: "2-digit",
      timeZone: DISPLAY_TIME_ZONE,
    }),
);
const decimalFormat = formatterPerLocale(
  (locale) => new Intl.NumberFormat(locale, { minimumFractionDigits: 2, maximumFractionDigits: 2, useGrouping: false }),
);
const shortNumberFormat = formatterPerLocale((locale) => new Intl.NumberFormat(locale, { maximumFractionDigits: 1 }));

export const formatCalendarDate = (date: CalendarDate, locale: string): string =>
  calendarFormat(locale).format(dayNumber(date) * DAY_MS);

export const formatTimestampDay = (moment: Timestamp, locale: string): string =>
  momentDayFormat(locale).format(timestampDate(moment));

/** Such as "Fri 3 Apr, 12:00". */
export const formatMoment = (moment: Date, locale: string): string => momentFormat(locale).format(moment);

/** An amount as it is typed: "1280.00", without a currency. */
export const formatCentsDecimal = (cents: number | bigint, locale: string): string =>
  decimalFormat(locale).format(Number(cents) / 100);

export const formatShortNumber = (value: number, locale: string): string => shortNumberFormat(locale).format(value);

const MEGABYTE = 1_048_576;

/**
 * From 1,048,576 bytes on the size is in MB with at most one decimal: 1,572,864 gives 1.5 in
 * English. Smaller files are rounded to whole KB and never show less than 1, so 300 bytes give "1
 * KB".
 */
export function formatTenderFileSize(bytes: number | bigint, locale: string): string {
  const size = Number(bytes);
  if (size >= MEGABYTE) return `${formatShortNumber(size / MEGABYTE, locale)} MB`;
  return `${Math.max(1, Math.round(size / 1024))} KB`;
}

/** Minutes after midnight as a time of day. */
export const formatMinuteOfDay = (minute: number): string => clockOfMinute(minute % 1440);
