import { DISPLAY_TIME_ZONE, formatZonedDateKey, zonedDateAndTimeToUtc } from "#app/runtime";

/** A day of a date field such as "2026-03-01" as a moment; papers are valid until the end of theirs. */
export const dayToDate = (day: string, time: "12:00" | "23:59" = "12:00"): Date | null =>
  day ? zonedDateAndTimeToUtc(day, time, DISPLAY_TIME_ZONE) : null;

export const dateToDay = (date: Date | null | undefined): string =>
  date ? formatZonedDateKey(date, DISPLAY_TIME_ZONE) : "";
