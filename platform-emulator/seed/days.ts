/*
 * Works out dates relative to a given `now`, by calendar days in German time or by plain minutes.
 */
import { TZDate } from "@date-fns/tz";
import type { Date as CalendarDate } from "#sdk/gen/google/type/date_pb";

const ZONE = "Europe/Berlin";

/** A time of day in Germany, so many days from today. */
export function dayAt(now: Date, days: number, hour: number, minute = 0): Date {
  // Shifting the calendar day instead of adding 24 hours keeps 10:00 at 10:00 across a clock
  // change. `setDate` also carries over month ends.
  const day = new TZDate(now, ZONE);
  day.setDate(day.getDate() + days);
  day.setHours(hour, minute, 0, 0);
  return new Date(day.getTime());
}

export function calendarDate(now: Date, days: number): Omit<CalendarDate, "$typeName"> {
  const day = new TZDate(now, ZONE);
  day.setDate(day.getDate() + days);
  // `getMonth` counts from 0, hence the + 1.
  return { year: day.getFullYear(), month: day.getMonth() + 1, day: day.getDate() };
}

/** As in 2026-03-31. */
export function dateText(now: Date, days: number): string {
  const { year, month, day } = calendarDate(now, days);
  return [year, month, day].map((part) => String(part).padStart(2, "0")).join("-");
}

export const addMinutes = (date: Date, minutes: number) => new Date(date.getTime() + minutes * 60_000);

export const earlier = (one: Date, other: Date) => (one < other ? one : other);
