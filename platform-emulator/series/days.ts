import { TZDate } from "@date-fns/tz";
import type { Date as CalendarDate } from "#sdk/gen/google/type/date_pb";

const DAY_MS = 86_400_000;

/** A calendar day such as "2026-03-31": texts that sort as their days do. */
export function dayKey(date: Pick<CalendarDate, "year" | "month" | "day"> | undefined): string {
  if (!date?.year) return "";
  return new Date(Date.UTC(date.year, date.month - 1, date.day)).toISOString().slice(0, 10);
}

export function toCalendarDate(key: string): { year: number; month: number; day: number } {
  const [year = 0, month = 0, day = 0] = key.split("-").map(Number);
  return { year, month, day };
}

export const addDays = (key: string, days: number): string =>
  new Date(Date.parse(key) + days * DAY_MS).toISOString().slice(0, 10);

export const daysBetween = (from: string, to: string): number =>
  Math.round((Date.parse(to) - Date.parse(from)) / DAY_MS);

/** 1 for Monday to 7 for Sunday. */
export const weekdayOf = (key: string): number => new Date(key).getUTCDay() || 7;

export const dayIn = (timeZone: string, instant: Date): string =>
  new Intl.DateTimeFormat("en-CA", { timeZone }).format(instant);

/** The day that it is in Germany. */
export const dayInGermany = (instant: Date): string => dayIn("Europe/Berlin", instant);

/** The moment at which a clock on the wall shows this day and time. */
export function momentOf(date: string, time: string, timeZone = "Europe/Berlin"): Date {
  const [year = 0, month = 1, day = 1] = date.split("-").map(Number);
  const [hour = 0, minute = 0] = time.split(":").map(Number);
  return new Date(+new TZDate(year, month - 1, day, hour, minute, timeZone));
}
