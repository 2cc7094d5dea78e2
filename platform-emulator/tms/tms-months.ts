import { TZDate } from "@date-fns/tz";

const ZONE = "Europe/Berlin";

/** The first moment of a calendar month in Germany, counted from the one that holds a time. */
export function monthStart(at: Date, months = 0): Date {
  const day = new TZDate(at, ZONE);
  return new Date(new TZDate(day.getFullYear(), day.getMonth() + months, 1, ZONE).getTime());
}

export const addDays = (at: Date, days: number): Date => {
  const day = new TZDate(at, ZONE);
  day.setDate(day.getDate() + days);
  return new Date(day.getTime());
};

/** Whole days between two times; the change of the clocks in spring and autumn does not count. */
export const daysBetween = (from: Date, to: Date): number =>
  Math.max(0, Math.round((to.getTime() - from.getTime()) / 86_400_000));
